/** The table of map objects. The page attaches sounds and rules to row numbers, so the rows must not move. */
import type { TableRow } from "../writers/tables.ts";
import { type DataTable, drawnRows, numberedRows, series } from "./data-table.ts";

const MODES = 8;
const NEUTRAL = 0;
const OPERATING = 1;
const OPEN = 2;

/** `title` is what the player reads, `width` and `height` are the ground it takes and `light` its radius, in subtiles. */
const objects = drawnRows(`
  row | Name     | title    | token | AutoMap | DrawUnder | width | height | solid | operate  | nameoffset | light
  1   | barrel   | Barrel   | ba    | 0       | 0         | 1     | 1      | 1     | break    | -45        | 0
  2   | shrine   | Shrine   | sr    | 7       | 0         | 2     | 2      | 1     | shrine   | -75        | 4
  30  | idol     | Old idol | cp    | 0       | 0         | 2     | 2      | 1     | speak    | -75        | 0
  37  | torch    |          | to    | 0       | 0         | 1     | 1      | 1     |          | 0          | 9
  87  | chest    | Chest    | L1    | 7       | 0         | 2     | 2      | 1     | open     | -45        | 0
  59  | portal   | Portal   | pp    | 10      | 0         | 3     | 3      | 0     | portal   | -100       | 6
  119 | waypoint | Waypoint | wp    | 8       | 1         | 5     | 5      | 0     | waypoint | -40        | 5
  267 | stash    | Stash    | b6    | 9       | 0         | 2     | 2      | 1     | stash    | -55        | 0
`);

/** A mode that an object can be in; its speed is 256 for one frame a tick. */
interface ModeMotion {
  readonly selectable: boolean;
  readonly frames: number;
  readonly speed: number;
  readonly loops: boolean;
}

const still = (selectable: boolean): ModeMotion => ({ selectable, frames: 1, speed: 0, loops: false });
const once = (frames: number): ModeMotion => ({ selectable: false, frames, speed: 128, loops: false });
const loop = (selectable: boolean, frames: number, speed: number): ModeMotion => ({
  selectable,
  frames,
  speed,
  loops: true,
});

export const OBJECT_MOTIONS: Readonly<Record<string, Readonly<Record<number, ModeMotion>>>> = {
  barrel: { [NEUTRAL]: still(true), [OPERATING]: once(8), [OPEN]: still(false) },
  shrine: { [NEUTRAL]: still(true), [OPERATING]: still(false) },
  idol: { [NEUTRAL]: still(true) },
  chest: { [NEUTRAL]: still(true), [OPERATING]: once(8), [OPEN]: still(false) },
  torch: { [OPEN]: loop(false, 20, 200) },
  portal: { [OPERATING]: once(15), [OPEN]: loop(true, 15, 128) },
  // It lights up for whoever comes first, and serves a friend a step behind him just as well.
  waypoint: { [NEUTRAL]: still(true), [OPERATING]: { ...once(10), selectable: true }, [OPEN]: loop(true, 10, 128) },
  stash: { [NEUTRAL]: still(true) },
};

/** Lights and flat objects cast no shadow. */
const SHADOWLESS = new Set(["portal", "waypoint"]);

function modeCells(name: string): TableRow {
  const cells: Record<string, number> = {};
  for (const [mode, motion] of Object.entries(OBJECT_MOTIONS[name] ?? {})) {
    cells[`selectable${mode}`] = Number(motion.selectable);
    cells[`frames${mode}`] = motion.frames;
    cells[`speed${mode}`] = motion.speed;
    cells[`loop${mode}`] = Number(motion.loops);
  }
  if (!SHADOWLESS.has(name)) for (let mode = 0; mode < MODES; mode++) cells[`BlocksLight${mode}`] = 1;
  return cells;
}

const nameKey = (name = "") => `obj${name.charAt(0).toUpperCase()}${name.slice(1)}`;

export const OBJECTS: DataTable = {
  name: "objects",
  columns: [
    ...["Id", "Name", "AutoMap", "DrawUnder", ...series("BlocksLight", 0, 7), "token", "namestr"],
    ...["selectable", "frames", "speed", "loop"].flatMap((name) => series(name, 0, 7)),
    ...["width", "height", "solid", "operate", "nameoffset", "light"],
  ],
  rows: numberedRows(
    267,
    objects.map(({ title, ...row }) => ({
      ...row,
      ...modeCells(row.Name ?? ""),
      namestr: title && nameKey(row.Name),
    })),
    { name: "Name", number: "Id" },
  ),
};

export const OBJECT_NAMES: Readonly<Record<string, string>> = Object.fromEntries(
  objects.flatMap(({ Name, title }) => (title ? [[nameKey(Name), title]] : [])),
);
