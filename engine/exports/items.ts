/** Exports for items in grids and in the belt: positions, click results and names. */

import { GOLD_CODE } from "../../site/engine/item-code.ts";
import { BELT_DRAW_INPUT, BELT_OP, GRID_CELL } from "../../site/engine/records/panels.ts";
import { BELT_COLUMNS, ITEM_FLAG, ITEM_QUALITY, NO_BELT, TEXT_COLOUR } from "../../site/engine/values.ts";
import { isWithin } from "../../site/lib/numbers.ts";
import { writeRecords } from "../memory.ts";
import type { EngineContext, Exports } from "./exports.ts";

const KEY_SLOT_WORDS = 16;

const ROUTE = Object.freeze({ nothing: 0, pickUp: 1, trade: 2, identify: 3, sellAtOnce: 4 });
const CURSOR_TARGETING = 6;
const SHOP_SELL = 3;
const SHOP_REPAIR = 4;

const GREY_NAME_FLAGS = ITEM_FLAG.ethereal | ITEM_FLAG.socketed;
const NAME_COLOURS: Readonly<Record<number, number>> = {
  [ITEM_QUALITY.magic]: TEXT_COLOUR.blue,
  [ITEM_QUALITY.set]: TEXT_COLOUR.green,
  [ITEM_QUALITY.rare]: TEXT_COLOUR.yellow,
  [ITEM_QUALITY.unique]: TEXT_COLOUR.gold,
  [ITEM_QUALITY.crafted]: TEXT_COLOUR.orange,
  [ITEM_QUALITY.tempered]: TEXT_COLOUR.darkGreen,
};

/** Items on the hero, in his belt and in his grids may all change their colours with any stat. */
const EVERY_ITEM = 7;

/** How many cells lie between an edge and a point; a point before the edge is far outside every grid. */
const cellsFrom = (edge: number, point: number, size: number) => Math.floor(((point - edge) >>> 0) / size);

/** One side of a grid: where it begins, and the number and size of its cells. */
interface GridSide {
  readonly edge: number;
  readonly cells: number;
  readonly size: number;
}

/** The cell of a held item's first corner along this side; the item is so many cells and pixels long. */
function heldCell({ edge, cells, size }: GridSide, length: number, pixels: number, point: number): number {
  // An even length has its middle between two cells, so it follows the pointer a quarter later.
  const shift = length % 2 === 0 ? Math.floor(pixels / 4) : 0;
  const middle = length === cells ? length >> 1 : cellsFrom(edge, point + shift, size);
  return length > 1 ? Math.max(0, middle - (length >> 1)) : middle;
}

export const itemExports = ({ memory, data }: EngineContext): Exports => {
  /** As much of a label as the box is wide. */
  function fitLabel(units: readonly number[], advances: number, width: number): readonly number[] {
    let used = 0;
    const end = units.findIndex((unit) => {
      used += memory.HEAPU8[advances + unit] ?? 0;
      return used > width;
    });
    return end < 0 ? units : units.slice(0, end);
  }

  return {
    q9_client_belt_draw(input, advances, out, capacity) {
      const { record, open, boxCount, itemCount } = BELT_DRAW_INPUT.read(memory.view, input);
      const word = (index: number) => memory.view.getInt32(input + BELT_DRAW_INPUT.size + index * 4, true);
      const box = (index: number) => {
        const [left = 0, right = 0, top = 0, bottom = 0] = [0, 1, 2, 3].map((side) => word(index * 4 + side));
        return { left, right, top, bottom };
      };
      const isOpen = open !== 0 && record !== NO_BELT;
      const shown = isOpen ? boxCount : Math.min(boxCount, BELT_COLUMNS);
      const words: number[] = [];

      for (let row = 0; isOpen && row < Math.floor(boxCount / BELT_COLUMNS) - 1; row++) {
        words.push(BELT_OP.popup, 421, 559 - 32 * row);
      }
      for (let item = 0; item < itemCount; item++) {
        const place = word(boxCount * 4 + item);
        if (place < 0 || place >= shown) continue;
        words.push(BELT_OP.item, item, box(place).left, box(place).top);
      }
      for (let key = 0; key < Math.min(boxCount, BELT_COLUMNS); key++) {
        const slot = boxCount * 4 + itemCount + key * KEY_SLOT_WORDS;
        const length = word(slot);
        if (length < 1) continue;
        const { left, right, bottom } = box(key);
        const units = Array.from({ length }, (_, i) => word(slot + 1 + i));
        const label = fitLabel(units, advances, right - left - 2);
        words.push(BELT_OP.label, left + 2, bottom - 2, TEXT_COLOUR.gold, label.length, ...label);
      }

      if (words.length > capacity) return -1;
      words.forEach((value, index) => {
        memory.view.setInt32(out + index * 4, value, true);
      });
      return words.length;
    },

    q9_client_belt_hit(open, _width, _height, x, y, _boxes, left, top, right, bottom) {
      if (open) return Number(isWithin(x, left, right) && isWithin(y, top, bottom));
      return Number(isWithin(x, 423, 545) && isWithin(y, 561, 590));
    },

    q9_client_inv_grid_cell(left, top, cellWidth, cellHeight, x, y, columns, rows, out) {
      const column = cellsFrom(left, x, cellWidth);
      const row = cellsFrom(top, y, cellHeight);
      if (column >= columns || row >= rows) return 0;
      return writeRecords(memory, out, GRID_CELL, [{ x: column, y: row }]);
    },

    q9_client_held_cell(
      columns,
      rows,
      left,
      top,
      cellWidth,
      cellHeight,
      width,
      height,
      pixelWidth,
      pixelHeight,
      x,
      y,
      out,
    ) {
      const column = heldCell({ edge: left, cells: columns, size: cellWidth }, width, pixelWidth, x);
      const row = heldCell({ edge: top, cells: rows, size: cellHeight }, height, pixelHeight, y);
      return writeRecords(memory, out, GRID_CELL, [{ x: column, y: row }]);
    },

    q9_client_inv_click_route(cursor, shopMode, _bodyPlace, hasItem, ctrl, shopOpen) {
      if (!hasItem) return ROUTE.nothing;
      if (shopOpen && (shopMode === SHOP_SELL || shopMode === SHOP_REPAIR)) return ROUTE.trade;
      if (cursor === CURSOR_TARGETING) return ROUTE.identify;
      return shopOpen && ctrl ? ROUTE.sellAtOnce : ROUTE.pickUp;
    },

    q9_client_stash_close_hit(x, y, _originX, _originY, _height, expansion) {
      const [left, top] = expansion ? [353, 442] : [356, 441];
      return Number(isWithin(x, left, left + 38) && isWithin(y, top, top + 38));
    },

    q9_client_item_name_colour: (quality, flags) =>
      NAME_COLOURS[quality] ?? (flags & GREY_NAME_FLAGS ? TEXT_COLOUR.grey : TEXT_COLOUR.white),

    q9_client_item_class_by_code: (code) => data.rows.items.get(memory.text(code))?.classId ?? -1,

    q9_client_gold_label: (_classId, amount) => `${amount} ${data.strings.byKey(GOLD_CODE)}`,

    q9_client_stat_update_actions: () => EVERY_ITEM,
  };
};
