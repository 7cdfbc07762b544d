/** Presses on the cards of character selection: where a card is hit, and when a press is a double click. */
import type { Box } from "../../lib/scene.ts";

const DOUBLE_CLICK_MS = 500;

/** For aiming at a card. Which card a press hits is the engine's decision. */
export const characterCardHitBox = (index: number): Box => ({
  x: 37 + 272 * (index % 2),
  y: 86 + 93 * Math.floor(index / 2),
  width: 200,
  height: 92,
});

export function createCharacterSelectCardInput(now: () => number = () => performance.now()) {
  let lastPress: number | null = null;
  return {
    /** Something else was pressed. */
    leave(): void {
      lastPress = null;
    },
    /** Returns whether this press plays the card. Only a press that doesn't restarts the clock. */
    press(wasSelected: boolean): boolean {
      const time = now() >>> 0;
      const activates = wasSelected && lastPress !== null && (time - lastPress) >>> 0 < DOUBLE_CLICK_MS;
      if (!activates) lastPress = time;
      return activates;
    },
  };
}
