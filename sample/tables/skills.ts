/** The skill tables, with their missiles, states and overlays. */
import type { TableRow } from "../writers/tables.ts";
import { type DataTable, drawnRows, numberedRows, series } from "./data-table.ts";

/**
 * `does` is a strike, a missile or a state, `with` names the missile or the state. `damage` is the most
 * that one blow does at level 1, `per level` what each further level adds; the least is half of it.
 * `hands`: 0 passive, 1 either hand, 2 the right one only, 3 the same and an aura.
 */
const general = drawnRows(`
  row | skill                | short         | icon | does    | with  | hands | text
  0   | Attack               |               | 0    | strike  |       | 1     | Strike with what is in your hand.
  1   | Kick                 |               | 2    | strike  |       | 1     | When all else is lost, there is the boot.
  2   | Throw                |               | 4    | missile | arrow | 1     | Let the weapon go where you cannot.
  217 | Scroll of Identify   | Identify      | 6    |         |       | 2     | Read what a thing is.
  218 | Book of Identify     | Identify      | 8    |         |       | 2     | Read what a thing is.
  219 | Scroll of Townportal | Town Portal   | 10   |         |       | 2     | Open a way back to the town.
  220 | Book of Townportal   | Town Portal   | 12   |         |       | 2     | Open a way back to the town.
`);

/** Three a class: one on each page. The third needs the first, and does more damage for each level of it. */
const learned = drawnRows(`
  row | skill         | charclass | does    | with      | damage | per level | hands | mana | lvlmana | sound     | text
  10  | Ember Arrow   | ama       | missile | emberbolt | 12     | 3         | 1     | 3    | 0       | bolt_cast | An arrow that remembers the fire it was made at.
  11  | Keen Aim      | ama       | state   | warmed    |        |           | 2     | 5    | 0       | shout     | Breathe out, and the world holds still.
  12  | Twin Cast     | ama       | missile | arrow     | 17     | 4         | 1     | 5    | 1       | bolt_cast | The spear flies, and is still in your hand.
  20  | Cinder Dart   | sor       | missile | emberbolt | 14     | 4         | 1     | 3    | 1       | bolt_cast | A coal from a fire that is not there.
  21  | Frost Breath  | sor       | state   | hardened  |        |           | 2     | 6    | 0       | bolt_cast | A skin of ice that turns a blade.
  22  | Spark Veil    | sor       | missile | sparks    | 20     | 6         | 1     | 7    | 1       | bolt_cast | Lightning, taught to wait.
  30  | Grave Chill   | nec       | missile | sparks    | 11     | 3         | 1     | 3    | 1       | bolt_cast | The cold that lies under stones.
  31  | Pale Touch    | nec       | state   | warmed    |        |           | 2     | 5    | 0       | shout     | The dead lend a hand.
  32  | Wither        | nec       | strike  |           | 16     | 6         | 1     | 6    | 1       | bolt_cast | What it touches grows old.
  40  | Oath Strike   | pal       | strike  |           | 12     | 4         | 1     | 2    | 0       | shout     | A blow with a promise behind it.
  41  | Lantern Light | pal       | state   | warmed    |        |           | 3     | 0    | 0       | shout     | Those who walk in it fear less.
  42  | Steadfast     | pal       | state   | hardened  |        |           | 2     | 5    | 0       | shout     | Here I stand.
  50  | Rending Blow  | bar       | strike  |           | 14     | 5         | 1     | 2    | 0       | shout     | Not pretty, not meant to be.
  51  | Rally         | bar       | state   | warmed    |        |           | 2     | 4    | 0       | shout     | A shout that the mountains give back.
  52  | Iron Hide     | bar       | state   | hardened  |        |           | 0     | 0    | 0       |           | Scars on scars, until nothing cuts.
  60  | Thorn Lash    | dru       | strike  |           | 11     | 4         | 1     | 3    | 0       | bolt_cast | The hedge strikes back.
  61  | Husk Form     | dru       | state   | husked    |        |           | 2     | 4    | 0       | shout     | Wear the shape of what you hunt.
  62  | Bark Skin     | dru       | state   | hardened  |        |           | 0     | 0    | 0       |           | Slow to burn, hard to split.
  70  | Needle Flight | ass       | missile | arrow     | 12     | 3         | 1     | 2    | 0       | bolt_cast | Thin steel, thrown from the sleeve.
  71  | Quick Step    | ass       | state   | warmed    |        |           | 2     | 4    | 0       | shout     | Already gone.
  72  | Shade Cut     | ass       | strike  |           | 15     | 5         | 1     | 4    | 0       | bolt_cast | The shadow strikes first.
`);

/** What the place of a skill among the three of its class decides. */
const TREE = [
  { skillpage: 1, skillrow: 1, skillcolumn: 2, iconcel: 0 },
  { skillpage: 2, skillrow: 1, skillcolumn: 2, iconcel: 2 },
  { skillpage: 3, skillrow: 2, skillcolumn: 2, iconcel: 4 },
];
const LEVEL_NEEDED = [1, 2, 4];
const PASSIVE = "0";
const AURA = "3";

const MANA_LINE = 1;
/** By what the skill does: a strike adds to the weapon's damage, a missile has its own. */
const DAMAGE_LINES: Readonly<Record<string, number>> = { strike: 52, missile: 47 };
const TIME_LINE = 12;
/** What a state gives. */
const BONUS_LINE = 32;
/** The highest level, then the heading of the synergies and the one synergy. */
const SYNERGY_LINES = { dsc2line1: 3, dsc3line1: 40, dsc3line2: 63 };

const descriptionKeys = (row: TableRow[string]) => ({
  skilldesc: `skill${row}`,
  "str name": `skname${row}`,
  "str short": `skshort${row}`,
  "str long": `sklong${row}`,
  "str mana": "skmana",
});

/** The line under a skill's name on its button, by what the skill does. */
const SHORT_TEXTS: Readonly<Record<string, string>> = {
  strike: "A blow at close range",
  missile: "A shot from afar",
  state: "Strengthens you",
};

export const SKILL_TEXTS: Readonly<Record<string, string>> = {
  ...Object.fromEntries(
    [...general, ...learned].flatMap(({ row, skill, does, short, text }) => [
      [`skname${row}`, skill],
      [`skshort${row}`, short ?? SHORT_TEXTS[String(does)]],
      [`sklong${row}`, text],
    ]),
  ),
  skmana: "Mana: ",
  skdamage: "Damage: ",
  sktime: "Lasts: ",
  skdefence: "Defense: ",
  skweapon: "Weapon damage: ",
  sklimit: "Highest level: ",
  sksynergies: "%s grows with:",
  sksynergy: "damage per level",
};

/** A hero hears `stsound` of what he casts. Of what he strikes or shoots he hears `dosound a`, with this client function. */
const soundOfBlow = ({ does, with: missile, sound }: TableRow) =>
  does === "strike" || missile === "arrow" ? { cltdofunc: 16, "dosound a": sound } : {};

/** Skills that don't glow like fire, in the colours of their icons. */
const GLOWS: Readonly<Record<string, string>> = {
  "Frost Breath": "cast_frost",
  "Spark Veil": "cast_frost",
  "Grave Chill": "cast_frost",
  Wither: "cast_dusk",
  "Needle Flight": "cast_dusk",
  "Shade Cut": "cast_dusk",
};

const skillRows: readonly TableRow[] = [
  ...general.map(({ short: _1, icon: _2, text: _3, ...row }) => row),
  ...learned.map(({ sound, text: _, ...row }, i) => ({
    ...row,
    ...soundOfBlow({ ...row, sound }),
    reqlevel: LEVEL_NEEDED[i % 3],
    reqskill1: i % 3 === 2 ? learned[i - 2]?.skill : undefined,
    stsound: sound,
    castoverlay: sound === "bolt_cast" ? (GLOWS[String(row.skill)] ?? "cast") : undefined,
    ...(row.skill === "Frost Breath" ? { cltdofunc: 23, cltmissilea: "castflare" } : {}),
  })),
];

const descriptionRows: readonly TableRow[] = [
  ...general.map(({ row, icon }) => ({
    ...descriptionKeys(row),
    skillpage: 0,
    iconcel: icon,
    descline1: MANA_LINE,
  })),
  ...learned.map(({ row, does, damage, hands }, i) => ({
    ...descriptionKeys(row),
    ...TREE[i % 3],
    descline1: hands === PASSIVE ? undefined : MANA_LINE,
    descline2: hands === PASSIVE || hands === AURA ? undefined : (DAMAGE_LINES[String(does)] ?? TIME_LINE),
    descline3: does === "state" ? BONUS_LINE : undefined,
    ...(i % 3 === 2 && damage ? SYNERGY_LINES : {}),
  })),
];

const missiles = drawnRows(`
  row | Missile   | Range | AnimLen | animrate | LoopAnim | Vel | CelFile   | TravelSound | HitSound
  0   | none      |
  1   | emberbolt | 50    | 8       | 256      | 1        | 20  | emberbolt |             | bolt_hit
  2   | arrow     | 40    | 1       | 256      | 1        | 28  | arrow     |             | hit
  3   | sparks    | 30    | 8       | 256      | 1        | 14  | sparks    |             | bolt_hit
  4   | castflare | 12    | 12      | 256      | 0        | 0   | castflare |             |
`);

const states = drawnRows(`
  state    | id | overlay1  | castoverlay | removerlay
  warmed   | 20 | glow_body | cast        |
  hardened | 21 | glow_feet | cast_frost  |
  husked   | 22 |           | cast        | cast
`);

/** Twice the others' rate: the glow ends with the cast. */
const CAST_RATE = 16;

/** The page shows some of these by their row number; hits stand at the rows of their hit class. */
const overlays = [
  ...[1, 21, 36, 54, 81, 113, 147].map((row) => ({ row, overlay: `hit_${row}`, Filename: "hitspark", Frames: 8 })),
  { row: 2, overlay: "hit_low", Filename: "lowspark", Frames: 8 },
  ...[122, 275].map((row) => ({ row, overlay: `loop_${row}`, Filename: "castglow", Frames: 12 })),
  { row: 57, overlay: "shrine_a", Filename: "shrineglow", Frames: 16 },
  { row: 59, overlay: "shrine_b", Filename: "shrineglow", Frames: 16 },
  { row: 60, overlay: "glow_body", Filename: "castglow", Frames: 12 },
  { row: 61, overlay: "glow_feet", Filename: "frostglow", Frames: 12, PreDraw: 1 },
  { row: 62, overlay: "cast", Filename: "castglow", Frames: 12, AnimRate: CAST_RATE },
  { row: 63, overlay: "cast_frost", Filename: "frostglow", Frames: 12, AnimRate: CAST_RATE },
  { row: 64, overlay: "cast_dusk", Filename: "duskglow", Frames: 12, AnimRate: CAST_RATE },
  { row: 72, overlay: "speech", Filename: "NPCSpeechBalloon", Frames: 16 },
];
const ADDITIVE = 3;

export const SKILL_TABLES: readonly DataTable[] = [
  {
    name: "skills",
    columns: [
      ...["skill", "Id", "charclass", "skilldesc", "reqlevel", ...series("reqskill", 1, 3)],
      ...["reqstr", "reqdex", "reqint", "reqvit", "maxlvl", "skpoints", "ingame"],
      ...["mana", "lvlmana", "manashift", "minmana", "castoverlay", "cltmissile", "cltmissilea", "cltdofunc"],
      ...["stsound", "prgsound", "dosound", "dosound a", "does", "with", "damage", "per level", "hands"],
    ],
    rows: numberedRows(
      220,
      skillRows.map((row) => ({
        ...row,
        skilldesc: descriptionKeys(row.row).skilldesc,
        // Further levels let a state last longer, which an aura does anyway.
        maxlvl: row.hands === AURA ? 1 : 20,
        ingame: 1,
        manashift: 8,
      })),
      { name: "skill", number: "Id" },
    ),
  },
  {
    name: "skilldesc",
    columns: [
      ...["skilldesc", "skillpage", "skillrow", "skillcolumn", "iconcel"],
      ...["str name", "str long", "str short", "str mana"],
      ...[...series("descline", 1, 6), ...series("dsc2line", 1, 4), ...series("dsc3line", 1, 7)],
    ],
    rows: descriptionRows,
  },
  {
    name: "Missiles",
    columns: [
      ...["Missile", "Id", "Range", "AnimLen", "animrate", "LoopAnim", "Vel"],
      ...["CelFile", "TravelSound", "HitSound"],
    ],
    rows: numberedRows(4, missiles, { name: "Missile", number: "Id" }),
  },
  {
    name: "states",
    columns: ["state", "id", ...series("overlay", 1, 4), "castoverlay", "removerlay"],
    rows: states,
  },
  {
    name: "Overlay",
    columns: ["overlay", "Filename", "Frames", "PreDraw", "Trans", "AnimRate"],
    rows: numberedRows(
      275,
      overlays.map((row) => ({ Trans: ADDITIVE, AnimRate: 8, ...row })),
      { name: "overlay" },
    ).map((row) => ({ Filename: "null", ...row })),
  },
];
