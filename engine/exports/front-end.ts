/** Exports for the front end: hit tests, and validation of hero names. */
import { isHeroName } from "../../site/engine/names.ts";
import type { EngineContext, Exports } from "./exports.ts";

const CARDS = 8;
const CARD_COLUMNS = 2;

export const frontEndExports = ({ memory }: EngineContext): Exports => ({
  /** Whether the pointer lies on a cel that stands with its bottom row at y. */
  q9_win_anim_hit(pointerX, pointerY, x, y, width, height, offsetX, offsetY) {
    const left = x + offsetX;
    const bottom = y + offsetY;
    return Number(left <= pointerX && pointerX < left + width && bottom - height <= pointerY && pointerY < bottom);
  },

  q9_launch_card_at(x, y) {
    for (let card = 0; card < CARDS; card++) {
      const left = 37 + 272 * (card % CARD_COLUMNS);
      const top = 86 + 95 * Math.floor(card / CARD_COLUMNS);
      if (left <= x && x < left + 272 && top <= y && y < top + 93) return card;
    }
    return -1;
  },

  q9_launch_charname_ok(name) {
    let text = "";
    for (let at = name; ; at += 2) {
      const unit = memory.view.getUint16(at, true);
      if (unit === 0) return Number(isHeroName(text));
      text += String.fromCharCode(unit);
    }
  },

  /** The heroes of this game carry no titles. */
  q9_lobby_char_title: () => "",
});
