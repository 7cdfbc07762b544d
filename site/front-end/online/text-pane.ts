/** A scrolling box of wrapped text: the terms, the news, the help and the chat log. */
import { type Measure, wrapSpaces } from "../../drawing/wrap-text.ts";
import type { Box } from "../../lib/scene.ts";
import type { ChatLine } from "../../online/chat/chat-events.ts";
import { list, rowWidth, type Scroll } from "./scrolling.ts";
import type { ListWidget, Row } from "./widgets.ts";

export const MAX_LOG_LINES = 500;

export function createTextPane(id: string, box: Box, measure: Measure, scroll: Scroll = { first: 0 }) {
  let lines: ChatLine[] = [];
  let rows: Row[] = [];

  function wrap({ text, colour }: ChatLine): Row[] {
    const wrapped = wrapSpaces(text, rowWidth(box), measure);
    return (wrapped.length > 0 ? wrapped : [""]).map((part) => ({ cells: [part], colour }));
  }

  return {
    /** As they were given, before wrapping. */
    get lines(): readonly ChatLine[] {
      return lines;
    },
    set(given: readonly ChatLine[]): void {
      lines = [...given];
      rows = lines.flatMap(wrap);
    },
    /** Beyond `MAX_LOG_LINES`, the oldest line is dropped. */
    append(line: ChatLine): void {
      lines.push(line);
      rows.push(...wrap(line));
      if (lines.length <= MAX_LOG_LINES) return;
      const dropped = rows.splice(0, wrap(lines.shift()!).length);
      scroll.first = Math.max(0, scroll.first - dropped.length);
    },
    widget: (): ListWidget => list({ id, box, scroll }, rows, (row) => row),
  };
}
