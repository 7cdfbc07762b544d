/** Where the boxes of the panels lie: grids, equipment slots and belts, for the small frame and for the large one. */
import type { TableRow } from "../writers/tables.ts";
import { type DataTable, series } from "./data-table.ts";

const CELL = 29;

/** On the large frame. */
type Box = readonly [left: number, top: number, width: number, height: number];

interface Layout {
  readonly panel: Box;
  /** Columns, rows, left and top. */
  readonly grid?: readonly [number, number, number, number];
  readonly slots?: Readonly<Partial<Record<Slot, Box>>>;
}

const SLOTS = ["rarm", "torso", "larm", "head", "neck", "rhand", "lhand", "belt", "feet", "gloves"] as const;
type Slot = (typeof SLOTS)[number];

const WORN = {
  head: [535, 68, 54, 51],
  neck: [609, 95, 23, 24],
  torso: [533, 137, 56, 82],
  rarm: [420, 107, 55, 112],
  larm: [651, 107, 55, 112],
  rhand: [495, 240, 23, 24],
  lhand: [609, 240, 23, 24],
  belt: [536, 239, 52, 25],
  feet: [652, 242, 54, 52],
  gloves: [421, 241, 54, 53],
} as const satisfies Record<Slot, Box>;

const LEFT_PANEL: Box = [80, 60, 320, 441];
const hero: Layout = { panel: [400, 60, 320, 441], grid: [10, 4, 419, 315], slots: WORN };
const upperGrid: Layout = { panel: LEFT_PANEL, grid: [10, 4, 100, 101] };
const lowerGrid: Layout = { panel: LEFT_PANEL, grid: [10, 4, 100, 315] };
const shop: Layout = { panel: LEFT_PANEL, grid: [10, 10, 100, 123] };
const stash: Layout = { panel: [80, 280, 320, 221], grid: [6, 8, 154, 142] };
const cube: Layout = { panel: LEFT_PANEL, grid: [3, 4, 198, 199] };
const hireling: Layout = {
  panel: LEFT_PANEL,
  slots: {
    head: [213, 75, 54, 51],
    torso: [212, 133, 56, 82],
    rarm: [110, 95, 55, 112],
    larm: [315, 95, 55, 112],
  },
};

/** In the order of the record numbers: the name on the small frame, the name on the large one. */
const RECORDS: readonly (readonly [string, string, Layout])[] = [
  ["Amazon", "Amazon2", hero],
  ["Sorceress", "Sorceress2", hero],
  ["Necromancer", "Necromancer2", hero],
  ["Paladin", "Paladin2", hero],
  ["Barbarian", "Barbarian2", hero],
  ["Monster", "Monster2", shop],
  ["Trade Page 1", "Trade Page 1-2", upperGrid],
  ["Trade Page 2", "Trade Page 2-2", lowerGrid],
  ["Bank Page 1", "Bank Page2", stash],
  ["Transmogrify Box Page 1", "Transmogrify Box2", cube],
  ["Guild Vault Page 1", "Guild Vault Page2", stash],
  ["Trophy Case Page 1", "Trophy Case Page2", lowerGrid],
  ["Big Bank Page 1", "Big Bank Page2", stash],
  ["Hireling", "Hireling2", hireling],
  ["Druid", "Druid2", hero],
  ["Assassin", "Assassin2", hero],
];
/** Records of the base game; the divider between the two games stands behind them. */
const BASE_RECORDS = 12;

/** The small frame shows the same panels 80 further left and 60 further up. */
const SMALL = { x: -80, y: -60 };
const LARGE = { x: 0, y: 0 };

const SIDES = ["left", "right", "top", "bottom"];

/** The cells of a box's sides, named after it; zeros where there is none. */
function sidesOf(name: string, box: Box | undefined, move: typeof LARGE): TableRow {
  const [left, top, width, height] = box ?? [0, 0, 0, 0];
  const sides = [left + move.x, left + width + move.x, top + move.y, top + height + move.y];
  return Object.fromEntries(SIDES.map((side, i) => [name + side, box ? sides[i] : 0]));
}

function inventoryRow(name: string, { panel, grid, slots = {} }: Layout, move: typeof LARGE): TableRow {
  const [columns, rows, left, top] = grid ?? [0, 0, 0, 0];
  const cell = grid ? CELL : 0;
  return Object.assign(
    { class: name, gridx: columns, gridy: rows, gridboxwidth: cell, gridboxheight: cell },
    sidesOf("inv", panel, move),
    sidesOf("grid", grid && [left, top, columns * CELL, rows * CELL], move),
    ...SLOTS.map((slot) => {
      const [, , width, height] = slots[slot] ?? [0, 0, 0, 0];
      return { ...sidesOf(slot, slots[slot], move), [`${slot}width`]: width, [`${slot}height`]: height };
    }),
  );
}

const smallFrame = RECORDS.map(([name, , layout]) => inventoryRow(name, layout, SMALL));
const largeFrame = RECORDS.map(([, name, layout]) => inventoryRow(name, layout, LARGE));

const INVENTORY: DataTable = {
  name: "Inventory",
  columns: [
    ...["class", "invleft", "invright", "invtop", "invbottom", "gridx", "gridy"],
    ...["gridleft", "gridright", "gridtop", "gridbottom", "gridboxwidth", "gridboxheight"],
    ...SLOTS.flatMap((slot) => [...SIDES, "width", "height"].map((side) => slot + side)),
  ],
  rows: [
    ...smallFrame.slice(0, BASE_RECORDS),
    { class: "Expansion" },
    ...smallFrame.slice(BASE_RECORDS),
    ...largeFrame,
  ],
};

const BELTS = { sash: 12, strap: 8, none: 4, girdle: 16, cord: 8, belt: 12, "great belt": 16 };
const MOST_BOXES = 16;

/** Four boxes a row, the lowest row first. */
function beltRow(name: string, boxes: number, move: typeof LARGE): TableRow {
  const row = Array.from({ length: boxes }, (_, i) =>
    sidesOf(`box${i + 1}`, [423 + 31 * (i % 4), 562 - 32 * Math.floor(i / 4), CELL, CELL], move),
  );
  return Object.assign({ name, numboxes: boxes }, ...row);
}

const BELT_TABLE: DataTable = {
  name: "Belts",
  columns: ["name", "numboxes", ...series("box", 1, MOST_BOXES).flatMap((box) => SIDES.map((side) => box + side))],
  rows: [
    ...Object.entries(BELTS).map(([name, boxes]) => beltRow(name, boxes, { x: -80, y: -120 })),
    ...Object.entries(BELTS).map(([name, boxes]) => beltRow(`${name} 2`, boxes, LARGE)),
  ],
};

export const PANEL_TABLES: readonly DataTable[] = [INVENTORY, BELT_TABLE];
