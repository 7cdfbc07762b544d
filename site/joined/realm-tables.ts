/** The data tables that a joined game uses; each file is read on first use. */

import type { ReadAsset } from "../lib/read-asset.ts";
import { createCharStatsTable, createMonsterTable, createSkillNameTable } from "./tables/creatures.ts";
import { createAffixTable, createItemStatTable } from "./tables/item-stats.ts";
import { createItemTable, createItemTypeTable } from "./tables/items.ts";
import { createLevelTable } from "./tables/levels.ts";
import { createBeltTable, createInventoryTable } from "./tables/panels.ts";

export const createRealmTables = (read: ReadAsset) =>
  Object.freeze({
    items: createItemTable(read),
    levels: createLevelTable(read),
    inventory: createInventoryTable(read),
    belt: createBeltTable(read),
    monsters: createMonsterTable(read),
    types: createItemTypeTable(read),
    stats: createItemStatTable(read),
    affixes: createAffixTable(read),
    chars: createCharStatsTable(read),
    skills: createSkillNameTable(read),
  });

export type RealmTables = ReturnType<typeof createRealmTables>;
