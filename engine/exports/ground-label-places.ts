/** Places the names of the items on the ground so that none covers another. */

import { clamp } from "../../site/lib/numbers.ts";
import type { Exports } from "./exports.ts";

const LINE_HEIGHT = 16;
/** Between a text and the edge of its box, on either side. */
const PADDING = 4;
/** Boxes are drawn this much higher than their text. */
const GAP = 4;
const PLAIN = 0;
const UNDER_POINTER = 5;
/** Which half of the screen the panels cover. */
const RIGHT_HALF = 1;
const LEFT_HALF = 2;

interface Label {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly state: number;
}

const FIELDS = ["left", "top", "right", "bottom", "state"] as const;

export const groundLabelExports = (): Exports => {
  let labels: Label[] = [];
  let view = { left: 0, right: 0, height: 0 };
  let pointer = { x: 0, y: 0, itemId: 0 };

  return {
    q9_showitems_order_key: (x, y, heroX, heroY) => (x - heroX) ** 2 + (y - heroY) ** 2,

    q9_showitems_begin(width, height, covered, x, y, itemId) {
      labels = [];
      const middle = width >> 1;
      view = { left: covered === LEFT_HALF ? middle : 0, right: covered === RIGHT_HALF ? middle : width, height };
      pointer = { x, y, itemId };
      return 1;
    },

    q9_showitems_add(id, x, y, textWidth, lines) {
      if (x < view.left || x >= view.right || y < 0 || y >= view.height) return -1;
      const width = textWidth + 2 * PADDING;
      const left = clamp(x - (width >> 1), view.left, view.right - width);
      const right = left + width;
      const height = lines * LINE_HEIGHT;

      let bottom = y;
      const covering = () =>
        labels.find(
          (label) =>
            left < label.right &&
            label.left < right &&
            bottom - height < label.bottom + GAP &&
            label.top < bottom + GAP,
        );
      for (let other = covering(); other; other = covering()) bottom = other.top - GAP;
      const top = bottom - height;
      if (top < 0) return -1;

      const isPointedAt = left <= pointer.x && pointer.x < right && top <= pointer.y && pointer.y < bottom;
      const state = isPointedAt || id === pointer.itemId ? UNDER_POINTER : PLAIN;
      return labels.push({ left, top, right, bottom, state }) - 1;
    },

    q9_showitems_slot: (slot, field) => labels[slot]?.[FIELDS[field] ?? "state"] ?? 0,
  };
};
