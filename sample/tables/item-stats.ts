/** The stats of heroes and items: how they are stored in an item's bits, and how they are described. */
import { type DataTable, drawnRows, numberedRows } from "./data-table.ts";

/**
 * The widths of the defence (31), both durabilities (72, 73) and the socket count (194) are fixed:
 * readers of stored items know them without this table.
 */
const stats = drawnRows(`
  row | Stat                | Save Bits | Save Add | ValShift | descpriority | descfunc | descval | descstrpos
  0   | strength            | 8         | 32       |          | 60           | 1        | 1       | propStr
  1   | energy              | 8         | 32       |          | 59           | 1        | 1       | propEne
  2   | dexterity           | 8         | 32       |          | 58           | 1        | 1       | propDex
  3   | vitality            | 8         | 32       |          | 57           | 1        | 1       | propVit
  4   | statpts             |
  5   | newskills           |
  6   | hitpoints           |           |          | 8
  7   | maxhp               | 10        | 32       | 8        | 55           | 1        | 1       | propLife
  8   | mana                |           |          | 8
  9   | maxmana             | 10        | 32       | 8        | 54           | 1        | 1       | propMana
  10  | stamina             |           |          | 8
  11  | maxstamina          | 10        | 32       | 8        | 53           | 1        | 1       | propStam
  12  | level               |
  13  | experience          |
  14  | gold                |
  15  | goldbank            |
  16  | defence_percent     | 9         | 0        |          | 70           | 4        | 1       | propDefPct
  17  | maxdamage_percent   | 9         | 0        |          | 71           | 4        | 1       | propDmgPct
  18  | mindamage_percent   | 9         | 0
  19  | tohit               | 10        | 0        |          | 72           | 1        | 1       | propAtk
  21  | mindamage           | 7         | 0        |          | 73
  22  | maxdamage           | 7         | 0
  23  | secondary_mindamage | 7         | 0        |          | 73
  24  | secondary_maxdamage | 7         | 0
  31  | armorclass          | 11        | 10
  39  | fireresist          | 9         | 200      |          | 36           | 4        | 2       | propResFire
  40  | maxfireresist       | 5         | 0
  41  | lightresist         | 9         | 200      |          | 35           | 4        | 2       | propResLit
  42  | maxlightresist      | 5         | 0
  43  | coldresist          | 9         | 200      |          | 34           | 4        | 2       | propResCold
  44  | maxcoldresist       | 5         | 0
  45  | poisonresist        | 9         | 200      |          | 33           | 4        | 2       | propResPois
  46  | maxpoisonresist     | 5         | 0
  48  | firemindam          | 10        | 0        |          | 80
  49  | firemaxdam          | 10        | 0
  50  | lightmindam         | 10        | 0        |          | 79
  51  | lightmaxdam         | 10        | 0
  52  | magicmindam         | 10        | 0        |          | 78
  53  | magicmaxdam         | 10        | 0
  54  | coldmindam          | 10        | 0        |          | 77
  55  | coldmaxdam          | 10        | 0
  56  | coldlength          | 10        | 0
  57  | poisonmindam        | 10        | 0        |          | 76
  58  | poisonmaxdam        | 10        | 0
  59  | poisonlength        | 10        | 0
  72  | durability          | 9         | 0
  73  | maxdurability       | 8         | 0
  91  | requirements        | 8         | 100
  92  | levelneeded         | 7         | 0
  152 | indestructible      | 1         | 0        |          | 10           | 3        | 0       | propHard
  159 | throw_mindamage     | 7         | 0
  160 | throw_maxdamage     | 7         | 0
  194 | sockets             | 4         | 0
`);

/** An item with all four at one value says so in one line. */
const RESISTANCES = new Set(["fireresist", "lightresist", "coldresist", "poisonresist"]);

export const ITEM_STATS: DataTable = {
  name: "ItemStatCost",
  columns: [
    ...["Stat", "ID", "Save Bits", "Save Add", "Encode", "Save Param Bits", "ValShift"],
    ...["descpriority", "descfunc", "descval", "descstrpos", "descstrneg", "descstr2"],
    ...["dgrp", "dgrpfunc", "dgrpval", "dgrpstrpos", "dgrpstrneg", "dgrpstr2", "op", "op param", "op base"],
  ],
  rows: numberedRows(
    200,
    stats.map((row) => ({
      ...row,
      ...(row.descstrpos ? { descstrneg: row.descstrpos } : {}),
      ...(RESISTANCES.has(row.Stat ?? "") ? { dgrp: 1, dgrpfunc: 19, dgrpstrpos: "propResAll" } : {}),
    })),
    { name: "Stat", number: "ID" },
  ).map((row) => ({ ...row, Encode: 0 })),
};
