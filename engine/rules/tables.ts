/**
 * The game's data tables as typed rows, read once. Server and client use the same rows, so they agree on prices,
 * speeds and field widths.
 */
import type { ItemBitTables } from "../../site/engine/item-bits.ts";
import type { Table } from "../../site/lib/tables.ts";
import { type ItemRow, readItemRows, readItemTypes, readStatWidths } from "./item-tables.ts";

/** Reads a game file by its archive path, or only its first `length` bytes; undefined when no archive holds it. */
export type ReadFile = (path: string, length?: number) => Uint8Array | undefined;

export interface LevelRow {
  readonly id: number;
  readonly act0: number;
  /** Archive path of its map; "" for a level that has none. */
  readonly map: string;
  /** Archive paths of its tile libraries, in the order of its type. */
  readonly libraries: readonly string[];
  /** Rectangle in tiles. */
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /** Number of its waypoint, −1 for none. */
  readonly waypoint: number;
}

export interface MonsterRow {
  readonly classId: number;
  readonly name: string;
  readonly isPerson: boolean;
  readonly killable: boolean;
  readonly level: number;
  readonly life: number;
  readonly damage: readonly [number, number];
  /** Subtiles per second. */
  readonly speed: number;
  readonly experience: number;
  /** Chance of an item, in percent. */
  readonly drop: number;
}

export interface ObjectRow {
  readonly classId: number;
  /** What using it does: "open", "break", "shrine", "speak", "portal", "waypoint", "stash" or "". */
  readonly operate: string;
  readonly width: number;
  readonly height: number;
  readonly solid: boolean;
  /** Ticks that a mode runs before the next one follows; 0 for one that stays. */
  readonly modeTicks: readonly number[];
  readonly selectable: readonly boolean[];
}

export interface SkillRow {
  readonly id: number;
  readonly name: string;
  /** `PLAYER_CLASS`, or −1 for a general one. */
  readonly playerClass: number;
  readonly levelNeeded: number;
  readonly needs: readonly number[];
  readonly maxLevel: number;
  readonly mana: number;
  readonly manaPerLevel: number;
  readonly does: string;
  /** Missile or state that it makes. */
  readonly with: string;
  readonly damage: number;
  readonly damagePerLevel: number;
  readonly passive: boolean;
  readonly leftHand: boolean;
  readonly aura: boolean;
}

export interface MissileRow {
  readonly classId: number;
  readonly name: string;
  /** Ticks that it lives. */
  readonly range: number;
  /** Subtiles per second. */
  readonly speed: number;
}

export interface StateRow {
  readonly id: number;
  readonly name: string;
}

export interface ClassRow {
  readonly name: string;
  readonly strength: number;
  readonly energy: number;
  readonly dexterity: number;
  readonly vitality: number;
  readonly life: number;
  readonly mana: number;
  readonly stamina: number;
  readonly weapon: string;
}

export interface AffixRow {
  readonly levelNeeded: number;
  /** The type of items that may have it; "" for every one. */
  readonly itemType: string;
  readonly stat: number;
  readonly min: number;
  readonly max: number;
}

/** A unique or a set item. */
export interface NamedItemRow {
  readonly levelNeeded: number;
  readonly code: string;
}

export interface GridSize {
  readonly columns: number;
  readonly rows: number;
}

export interface GameTables {
  readonly levels: ReadonlyMap<number, LevelRow>;
  readonly monsters: readonly MonsterRow[];
  readonly objects: readonly ObjectRow[];
  readonly skills: readonly SkillRow[];
  readonly missiles: readonly MissileRow[];
  readonly states: readonly StateRow[];
  /** By `PLAYER_CLASS`. */
  readonly classes: readonly ClassRow[];
  /** Experience at which each level from 0 is complete. */
  readonly experience: readonly number[];
  /** Added to every resistance, by difficulty. */
  readonly resistancePenalty: readonly number[];
  readonly items: ReadonlyMap<string, ItemRow>;
  readonly itemBits: ItemBitTables;
  readonly prefixes: readonly AffixRow[];
  readonly suffixes: readonly AffixRow[];
  readonly uniques: readonly NamedItemRow[];
  readonly sets: readonly NamedItemRow[];
  /** Keys of the two halves of rare names; ids count from 1, endings first, then beginnings. */
  readonly rareNames: { readonly endings: readonly string[]; readonly beginnings: readonly string[] };
  readonly grids: { readonly inventory: GridSize; readonly cube: GridSize; readonly stash: GridSize };
  /** Boxes of a belt, by the belt number of an item. */
  readonly beltBoxes: readonly number[];
}

const TILE_FOLDER = "data\\global\\tiles\\";
const NO_WAYPOINT = 255;
const OBJECT_MODES = [0, 1, 2, 3, 4, 5, 6, 7];

export function loadGameTables(table: (name: string) => Table): GameTables {
  const skills = table("skills");
  const experience = table("experience");
  const classes = table("charstats");
  const types = readItemTypes(table("itemtypes"));
  const items = readItemRows({ weapons: table("weapons"), armor: table("armor"), misc: table("misc") }, types);
  const inventory = table("Inventory");
  return Object.freeze({
    levels: readLevels(table("Levels"), table("LvlTypes")),
    monsters: rowsOf(table("monstats"), readMonster),
    objects: rowsOf(table("objects"), readObject),
    skills: rowsOf(skills, (row) => readSkill(skills, row, classes)),
    missiles: rowsOf(table("Missiles"), (row, t) => ({
      classId: row,
      name: t.text(row, "Missile"),
      range: t.number(row, "Range"),
      speed: t.number(row, "Vel"),
    })),
    states: rowsOf(table("states"), (row, t) => ({ id: t.number(row, "id"), name: t.text(row, "state") })),
    classes: rowsOf(classes, readClass),
    // The first row holds the maximum level, not an experience value.
    experience: rowsOf(experience, (row) => experience.number(row, "amazon")).slice(1),
    resistancePenalty: rowsOf(table("DifficultyLevels"), (row, t) => t.number(row, "ResistPenalty")),
    items,
    itemBits: { kinds: items, stats: readStatWidths(table("ItemStatCost")) },
    prefixes: rowsOf(table("magicprefix"), readAffix),
    suffixes: rowsOf(table("magicsuffix"), readAffix),
    uniques: rowsOf(table("uniqueitems"), readNamedItem),
    sets: rowsOf(table("setitems"), readNamedItem),
    rareNames: {
      endings: rowsOf(table("raresuffix"), (row, t) => t.text(row, "name")),
      beginnings: rowsOf(table("rareprefix"), (row, t) => t.text(row, "name")),
    },
    grids: {
      inventory: readGrid(inventory, "Amazon2"),
      cube: readGrid(inventory, "Transmogrify Box2"),
      stash: readGrid(inventory, "Big Bank Page2"),
    },
    beltBoxes: rowsOf(table("Belts"), (row, t) => t.number(row, "numboxes")),
  });
}

const rowsOf = <T>(table: Table, read: (row: number, table: Table) => T): readonly T[] =>
  table.lines.map((_, row) => read(row, table));

function readLevels(levels: Table, types: Table): ReadonlyMap<number, LevelRow> {
  const libraries = (type: string) => {
    const row = types.find("Id", type);
    return types.columns
      .filter((column) => column.startsWith("File "))
      .map((column) => types.text(row, column).replaceAll("/", "\\"))
      .filter((path) => path !== "" && path !== "0")
      .map((path) => `${TILE_FOLDER}${path}`);
  };
  const rows = rowsOf(levels, (row): LevelRow => {
    const map = levels.text(row, "Map");
    const waypoint = levels.number(row, "Waypoint");
    return {
      id: levels.number(row, "Id"),
      act0: levels.number(row, "Act"),
      map: map && `${TILE_FOLDER}${map}`,
      libraries: libraries(levels.text(row, "LevelType")),
      x: levels.number(row, "X"),
      y: levels.number(row, "Y"),
      width: levels.number(row, "Width"),
      height: levels.number(row, "Height"),
      waypoint: waypoint === NO_WAYPOINT ? -1 : waypoint,
    };
  });
  return new Map(rows.map((row) => [row.id, row]));
}

const readMonster = (row: number, table: Table): MonsterRow => ({
  classId: row,
  name: table.text(row, "Id"),
  isPerson: table.number(row, "npc") === 1 || table.number(row, "interact") === 1,
  killable: table.number(row, "killable") === 1,
  level: table.number(row, "level"),
  life: table.number(row, "life"),
  damage: [table.number(row, "mindam"), table.number(row, "maxdam")],
  speed: table.number(row, "speed"),
  experience: table.number(row, "experience"),
  drop: table.number(row, "drop"),
});

const readObject = (row: number, table: Table): ObjectRow => ({
  classId: row,
  operate: table.text(row, "operate"),
  width: table.number(row, "width"),
  height: table.number(row, "height"),
  solid: table.number(row, "solid") === 1,
  modeTicks: OBJECT_MODES.map((mode) => {
    const speed = table.number(row, `speed${mode}`);
    if (speed === 0 || table.number(row, `loop${mode}`) === 1) return 0;
    return Math.ceil((table.number(row, `frames${mode}`) * 256) / speed);
  }),
  selectable: OBJECT_MODES.map((mode) => table.number(row, `selectable${mode}`) === 1),
});

function readSkill(table: Table, row: number, classes: Table): SkillRow {
  const owner = table.text(row, "charclass");
  const hands = table.text(row, "hands");
  const needs = ["reqskill1", "reqskill2", "reqskill3"].map((column) => table.text(row, column));
  return {
    id: row,
    name: table.text(row, "skill"),
    playerClass: owner === "" ? -1 : classes.lines.findIndex((line) => line.toLowerCase().startsWith(owner)),
    levelNeeded: table.number(row, "reqlevel"),
    needs: needs.filter((name) => name !== "").map((name) => table.find("skill", name)),
    maxLevel: table.number(row, "maxlvl"),
    mana: table.number(row, "mana"),
    manaPerLevel: table.number(row, "lvlmana"),
    does: table.text(row, "does"),
    with: table.text(row, "with"),
    damage: table.number(row, "damage"),
    damagePerLevel: table.number(row, "per level"),
    passive: hands === "0",
    leftHand: hands === "1",
    aura: hands === "3",
  };
}

const readClass = (row: number, table: Table): ClassRow => ({
  name: table.text(row, "class"),
  strength: table.number(row, "str"),
  energy: table.number(row, "ene"),
  dexterity: table.number(row, "dex"),
  vitality: table.number(row, "vit"),
  life: table.number(row, "life"),
  mana: table.number(row, "mana"),
  stamina: table.number(row, "stamina"),
  weapon: table.text(row, "weapon"),
});

const readAffix = (row: number, table: Table): AffixRow => ({
  levelNeeded: table.number(row, "levelreq"),
  itemType: table.text(row, "itype1"),
  stat: table.number(row, "stat"),
  min: table.number(row, "min"),
  max: table.number(row, "max"),
});

const readNamedItem = (row: number, table: Table): NamedItemRow => ({
  levelNeeded: table.number(row, "lvl req"),
  code: table.text(row, "code"),
});

function readGrid(inventory: Table, record: string): GridSize {
  const row = inventory.find("class", record);
  return { columns: inventory.number(row, "gridx"), rows: inventory.number(row, "gridy") };
}
