/** The name field: which characters it takes, and the typed name with its blinking caret. */
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { TICK_MS } from "../../lib/game-tick.ts";
import type { Box } from "../../lib/scene.ts";
import type { SceneKit } from "../scene-kit.ts";

const NAME_FIELD = { x: 326, bottom: 514 } as const;
const CARET_GLYPH = "_";
const CARET_BLINK_MS = 250;

/** Whether a key's text is one character that the game's edit boxes take. */
export const isRetailEditBoxCharacter = (key: string): boolean => /^[\x20-\x7e\x91\x92\xa0-\xfe]$/.test(key);

/** `clock` counts front-end ticks. */
const caretLit = (clock: number): boolean => Math.floor((clock * TICK_MS) / CARET_BLINK_MS) % 2 === 0;

/** Of a name that is wider than the box, its end is shown. */
export function createCharacterNameRenderer(kit: SceneKit, box: Box) {
  const font = kit.font(FRONTEND.trademarkFont, 0, "units");
  const width = box.width - 2 * (NAME_FIELD.x - box.x);
  return (name: string, clock: number): void => {
    let shown = name;
    while (shown !== "" && font.measure(shown + CARET_GLYPH) > width) shown = shown.slice(1);
    font.drawAnchored(kit.context, caretLit(clock) ? shown + CARET_GLYPH : shown, NAME_FIELD.x, NAME_FIELD.bottom);
  };
}
