/** The item tables: weapons, armour, other items, and magic affixes. */
import type { TableRow } from "../writers/tables.ts";
import { type DataTable, drawnRows } from "./data-table.ts";

/** One header for all three item tables. Readers take column 3 (the code) and column 40 (the hit class) by position. */
const ITEM_COLUMNS = [
  ...["name", "type", "component", "code", "alternategfx", "level", "levelreq", "reqstr", "reqdex", "mindam"],
  ...["maxdam", "2handed", "2handmindam", "2handmaxdam", "minmisdam", "maxmisdam", "speed", "durability"],
  ...["nodurability", "wclass", "2handedwclass", "invwidth", "invheight", "stackable", "useable", "unique"],
  ...["quest", "belt", "minac", "maxac", "flippyfile", "invfile", "uniqueinvfile", "setinvfile"],
  ...["dropsound", "dropsfxframe", "cost", "sockets", "use", "amount", "hit class"],
  ...["rarm", "larm", "torso", "legs", "rspad", "lspad"],
];

/** The sprite layers that an equipped item changes. */
const HEAD = 0;
const BODY = 1;
const RIGHT_HAND = 5;
const SHIELD = 7;
const NO_PART = 16;

const weapons = drawnRows(`
  code | name        | type | invwidth | invheight | mindam | maxdam | reqstr | durability | hit class | alternategfx | dropsound  | cost | sockets
  hax  | Hatchet     | axes | 1        | 3         | 3      | 6      |        | 28         | 1hss      | axe          | drop_metal | 60   | 2
  wsd  | Long Blade  | blad | 1        | 3         | 4      | 8      | 20     | 44         | 1hsl      | bld          | drop_metal | 160  | 3
  gax  | Tall Axe    | axes | 2        | 4         |        |        | 55     | 50         | 2hsl      | axe          | drop_metal | 400  | 4
  bow  | Yew Bow     | bows | 2        | 3         |        |        |        |            | hth       | bow          | drop_wood  | 140  | 3
  awd  | Ash Wand    | rods | 1        | 2         | 2      | 4      |        | 15         | club      | rod          | drop_wood  | 90   | 1
  spt  | Light Spear | thrw | 1        | 3         | 1      | 5      |        |            | 1ht       | spr          | drop_wood  | 40   |
`);

/** What a weapon has beside the common columns: two-handed blows, throws, no wear. */
const weaponExtras: Readonly<Record<string, TableRow>> = {
  gax: { "2handed": 1, "2handmindam": 9, "2handmaxdam": 22 },
  bow: { wclass: "bow", "2handed": 1, "2handmindam": 2, "2handmaxdam": 8, nodurability: 1 },
  spt: { minmisdam: 6, maxmisdam: 12, stackable: 1, nodurability: 1 },
};

const armor = drawnRows(`
  code | name         | type | invwidth | invheight | minac | maxac | reqstr | durability | belt | dropsound  | cost | sockets
  cap  | Iron Cap     | head | 2        | 2         | 3     | 5     |        | 12         |      | drop_metal | 50   | 1
  jrk  | Hide Jerkin  | coat | 2        | 3         | 8     | 11    |        | 20         |      | drop_hide  | 90   | 2
  shd  | Plank Shield | ward | 2        | 2         | 4     | 6     | 12     | 12         |      | drop_wood  | 60   | 2
  lbl  | Sash         | sash | 2        | 1         | 2     | 2     |        | 12         | 0    | drop_hide  | 30   |
  bts  | Hide Boots   | feet | 2        | 2         | 2     | 3     |        | 12         |      | drop_hide  | 30   |
  glv  | Hide Gloves  | hand | 2        | 2         | 2     | 3     |        | 12         |      | drop_hide  | 30   |
`);

const armorParts: Readonly<Record<string, TableRow>> = {
  cap: { component: HEAD, alternategfx: "cap" },
  jrk: { component: BODY, rarm: 0, larm: 0, torso: 0, legs: 0, rspad: 0, lspad: 0 },
  shd: { component: SHIELD, alternategfx: "shd" },
};

const misc = drawnRows(`
  code | name                 | type | invwidth | invheight | levelreq | useable | stackable | quest | use      | amount | dropsound  | cost
  gld  | Gold                 | coin | 1        | 1         |          |         |           |       |          |        | drop_gold  |
  hp1  | Healing Draught      | heal | 1        | 1         |          | 1       |           |       | heal     | 45     | drop_glass | 24
  mp1  | Mana Draught         | mana | 1        | 1         |          | 1       |           |       | mana     | 30     | drop_glass | 32
  rvs  | Full Draught         | both | 1        | 1         |          | 1       |           |       | both     | 35     | drop_glass | 80
  ids  | Scroll of Identify   | scro | 1        | 1         |          | 1       |           |       | identify |        | drop_paper | 12
  tps  | Scroll of Townportal | scro | 1        | 1         |          | 1       |           |       | portal   |        | drop_paper | 15
  ibk  | Book of Identify     | book | 1        | 2         |          | 1       | 1         |       | identify |        | drop_paper | 200
  tbk  | Book of Townportal   | book | 1        | 2         |          | 1       | 1         |       | portal   |        | drop_paper | 250
  box  | Reliquary Cube       | deed | 2        | 2         |          | 1       |           | 1     | cube     |        | drop_wood  |
  rng  | Ring                 | ring | 1        | 1         |          |         |           |       |          |        | drop_metal | 200
  aml  | Amulet               | neck | 1        | 1         |          |         |           |       |          |        | drop_metal | 300
  gmr  | Red Gem              | gemr | 1        | 1         |          |         |           |       |          |        | drop_glass | 150
  hp2  | Healing Flask        | heal | 1        | 1         | 6        | 1       |           |       | heal     | 90     | drop_glass | 60
  hp3  | Healing Bottle       | heal | 1        | 1         | 12       | 1       |           |       | heal     | 150    | drop_glass | 110
  hp4  | Healing Jar          | heal | 1        | 1         | 20       | 1       |           |       | heal     | 230    | drop_glass | 180
  hp5  | Heart's Fill         | heal | 1        | 1         | 30       | 1       |           |       | heal     | 320    | drop_glass | 280
  mp2  | Mana Flask           | mana | 1        | 1         | 6        | 1       |           |       | mana     | 60     | drop_glass | 75
  mp3  | Mana Bottle          | mana | 1        | 1         | 12       | 1       |           |       | mana     | 100    | drop_glass | 140
  mp4  | Mana Jar             | mana | 1        | 1         | 20       | 1       |           |       | mana     | 160    | drop_glass | 230
  mp5  | Mind's Fill          | mana | 1        | 1         | 30       | 1       |           |       | mana     | 240    | drop_glass | 350
  rvl  | Brimming Draught     | both | 1        | 1         | 12       | 1       |           |       | both     | 100    | drop_glass | 400
`);

const common = (code = ""): TableRow => ({
  component: NO_PART,
  level: 1,
  flippyfile: `flp${code}`,
  invfile: `inv${code}`,
  dropsfxframe: 12,
});

const itemTable = (name: string, rows: readonly TableRow[]): DataTable => ({ name, columns: ITEM_COLUMNS, rows });

const itemTypes = drawnRows(`
  code | equiv1
  arms |
  axes | arms
  blad | arms
  rods | arms
  thrw | arms
  bows | arms
  wear |
  head | wear
  coat | wear
  ward | wear
  sash | wear
  feet | wear
  hand | wear
  drnk |
  heal | drnk
  mana | drnk
  both | drnk
  scrl |
  scro | scrl
  book |
  coin |
  deed |
  ring |
  neck |
  gemr |
  char |
  body |
  play |
`);

const AFFIX_COLUMNS = ["name", "levelreq", "itype1", "stat", "min", "max"];

/** `itype1` is the type of items that may have it, every one by default; `stat` is the number of a row of the item stats. */
const magicPrefixes = drawnRows(`
  name    | levelreq | itype1 | stat | min | max
  Riveted | 0        | wear   | 16   | 10  | 20
  Sure    | 2        | arms   | 19   | 10  | 25
`);

const magicSuffixes = drawnRows(`
  name         | levelreq | stat | min | max
  of Cinders   | 0        | 39   | 5   | 12
  of the Forge | 3        | 0    | 1   | 3
`);

const nameTable = (name: string, names: readonly string[]): DataTable => ({
  name,
  columns: ["name"],
  rows: names.map((text) => ({ name: text })),
});

export const ITEM_TABLES: readonly DataTable[] = [
  itemTable(
    "weapons",
    weapons.map((row) => ({
      ...common(row.code),
      component: RIGHT_HAND,
      wclass: "1hs",
      ...row,
      ...weaponExtras[row.code ?? ""],
    })),
  ),
  itemTable(
    "armor",
    armor.map((row) => ({ ...common(row.code), ...row, ...armorParts[row.code ?? ""] })),
  ),
  itemTable(
    "misc",
    misc.map((row) => ({ ...common(row.code), ...row })),
  ),
];

export const AFFIX_TABLES: readonly DataTable[] = [
  { name: "magicprefix", columns: AFFIX_COLUMNS, rows: magicPrefixes },
  { name: "magicsuffix", columns: AFFIX_COLUMNS, rows: magicSuffixes },
  nameTable("rareprefix", ["Slate", "Ember"]),
  nameTable("raresuffix", ["Tongue", "Hearth"]),
  {
    name: "uniqueitems",
    columns: ["index", "lvl req", "code"],
    rows: [{ index: "The Banked Coal", "lvl req": 5, code: "hax" }],
  },
  {
    name: "setitems",
    columns: ["index", "lvl req", "code"],
    rows: [{ index: "Warden's Cap", "lvl req": 3, code: "cap" }],
  },
];

export const ITEM_KIND_TABLES: readonly DataTable[] = [
  { name: "itemtypes", columns: ["code", "equiv1", "equiv2"], rows: itemTypes },
  {
    name: "ArmType",
    columns: ["Name", "token"],
    rows: [
      { Name: "Light", token: "lit" },
      { Name: "Medium", token: "med" },
      { Name: "Heavy", token: "hvy" },
    ],
  },
];
