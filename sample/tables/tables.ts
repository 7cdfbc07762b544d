/** All data tables of the game. */
import type { DataTable } from "./data-table.ts";
import { HERO_TABLES } from "./heroes.ts";
import { ITEM_STATS } from "./item-stats.ts";
import { AFFIX_TABLES, ITEM_KIND_TABLES, ITEM_TABLES } from "./items.ts";
import { LEVEL_TABLES } from "./levels.ts";
import { OBJECTS } from "./objects.ts";
import { PANEL_TABLES } from "./panels.ts";
import { PEOPLE } from "./people-and-monsters.ts";
import { SKILL_TABLES } from "./skills.ts";
import { SOUNDS } from "./sounds.ts";

export const DATA_TABLES: readonly DataTable[] = [
  ...ITEM_TABLES,
  ...ITEM_KIND_TABLES,
  ITEM_STATS,
  ...AFFIX_TABLES,
  ...LEVEL_TABLES,
  PEOPLE,
  OBJECTS,
  ...SKILL_TABLES,
  ...HERO_TABLES,
  ...PANEL_TABLES,
  SOUNDS,
];
