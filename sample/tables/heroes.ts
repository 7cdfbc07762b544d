/** Each class's starting stats, and the experience table. */
import { type DataTable, drawnRows } from "./data-table.ts";

/** In the order of the class numbers. `tab1` to `tab3` name the pages of the class's skills. */
const classes = drawnRows(`
  class       | str | ene | dex | vit | life | mana | stamina | weapon | tab1        | tab2          | tab3
  Amazon      | 20  | 15  | 25  | 20  | 50   | 15   | 84      | spt    | Bow Hunting | Inner Focus   | Spear Dance
  Sorceress   | 10  | 35  | 25  | 10  | 40   | 35   | 74      | awd    | Ember       | Frost         | Storm
  Necromancer | 15  | 25  | 25  | 15  | 45   | 25   | 79      | awd    | Graves      | Dust and Bone | Cursing
  Paladin     | 25  | 15  | 20  | 25  | 55   | 15   | 89      | wsd    | Oath        | Bold Lights   | Calm Lights
  Barbarian   | 30  | 10  | 20  | 25  | 55   | 10   | 92      | hax    | War         | War Cries     | Scars
  Druid       | 15  | 20  | 20  | 25  | 55   | 20   | 84      | hax    | Thorns      | Shape Turning | Growth
  Assassin    | 20  | 25  | 20  | 20  | 50   | 25   | 95      | wsd    | Traps       | Shadow Arts   | Open Hand
`);

export const CLASS_NAMES = classes.map((row) => row.class ?? "");

const textKeys = (name = "") => ({
  strallskills: `allSkills${name}`,
  strskilltab1: `skillTab1${name}`,
  strskilltab2: `skillTab2${name}`,
  strskilltab3: `skillTab3${name}`,
  strclassonly: `only${name}`,
});

export const CLASS_TEXTS: Readonly<Record<string, string>> = Object.fromEntries(
  classes.flatMap((row) => {
    const keys = textKeys(row.class);
    return [
      [keys.strallskills, `to ${row.class} skills`],
      [keys.strskilltab1, `+%d to ${row.tab1}`],
      [keys.strskilltab2, `+%d to ${row.tab2}`],
      [keys.strskilltab3, `+%d to ${row.tab3}`],
      [keys.strclassonly, `(${row.class} only)`],
    ];
  }),
);

const LAST_LEVEL = 99;

/** The experience at which each level is complete, from level 0. */
function experienceByLevel(): number[] {
  const totals = [0, 500, 1500, 3750];
  for (let level = totals.length; level <= LAST_LEVEL; level++)
    totals.push(Math.round((totals[level - 1] as number) + 1250 * 1.13 ** level));
  return totals;
}

const forEveryClass = (value: number) => Object.fromEntries(CLASS_NAMES.map((name) => [name.toLowerCase(), value]));

export const HERO_TABLES: readonly DataTable[] = [
  {
    name: "charstats",
    columns: [
      ...["class", "strallskills", "strskilltab1", "strskilltab2", "strskilltab3", "strclassonly"],
      ...["str", "ene", "dex", "vit", "life", "mana", "stamina", "weapon"],
    ],
    rows: classes.map(({ tab1: _1, tab2: _2, tab3: _3, ...row }) => ({ ...row, ...textKeys(row.class) })),
  },
  {
    name: "experience",
    columns: ["level", ...CLASS_NAMES.map((name) => name.toLowerCase())],
    rows: [
      { level: "MaxLvl", ...forEveryClass(LAST_LEVEL) },
      ...experienceByLevel().map((total, level) => ({ level, ...forEveryClass(total) })),
    ],
  },
];
