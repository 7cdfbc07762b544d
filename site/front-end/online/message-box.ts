/** The box that shows a message over an online screen, with up to two buttons. */
import { type Measure, wrapSpaces } from "../../drawing/wrap-text.ts";
import { SCENE } from "../../lib/scene.ts";
import type { StringTable } from "./online-screen.ts";
import { BUTTON, box, button, heading, type Layer, LINE_HEIGHT, line, text, type Widget } from "./widgets.ts";

export interface Message {
  readonly title: string;
  readonly body: string;
  readonly detail?: string;
}

export interface Choices {
  readonly ok?: () => void;
  readonly cancel?: () => void;
}

const BOX = { width: 380, minLines: 4, maxLines: 16, inset: 32, titleTop: 34, bodyTop: 68, belowBody: 66 } as const;
const BUTTONS = { fromBottom: 45, gap: 24 } as const;

export const okLabel = (string: StringTable): string => string(5102) || "OK";
export const cancelLabel = (string: StringTable): string => string(5103) || "CANCEL";

/** Returns a function that lays a message out. The box grows with its text; Enter is OK, and Escape CANCEL or OK. */
export const messageBoxes =
  (string: StringTable, measure: Measure) =>
  ({ title, body, detail }: Message, { ok, cancel }: Choices): Layer => {
    const textWidth = BOX.width - 2 * BOX.inset;
    const lines = wrapSpaces(detail ? `${body}\n${detail}` : body, textWidth, measure).slice(0, BOX.maxLines);
    const room = Math.max(lines.length, BOX.minLines);
    const height = BOX.bodyTop + room * LINE_HEIGHT.body + BOX.belowBody;
    const [x, y] = [(SCENE.width - BOX.width) / 2, (SCENE.height - height) / 2];
    const firstTop = y + BOX.bodyTop + Math.floor((room - lines.length) / 2) * LINE_HEIGHT.body;

    const buttonTop = y + height - BUTTONS.fromBottom;
    const fromMiddle = ok && cancel ? (BUTTON.width + BUTTONS.gap) / 2 : 0;
    const middle = (SCENE.width - BUTTON.width) / 2;
    const widgets: Widget[] = [
      { kind: "slab", box: box(x, y, BOX.width, height) },
      heading(line(x + BOX.inset, y + BOX.titleTop, textWidth), title),
      ...lines.map((words, i) =>
        text(line(x + BOX.inset, firstTop + i * LINE_HEIGHT.body, textWidth), words, { centred: true }),
      ),
    ];
    if (cancel) widgets.push(button("cancel", cancelLabel(string), { x: middle - fromMiddle, y: buttonTop }, cancel));
    if (ok) widgets.push(button("ok", okLabel(string), { x: middle + fromMiddle, y: buttonTop }, ok));
    return { widgets, submit: ok ?? null, escape: cancel ?? ok ?? null };
  };
