/** What a hero's death does to the screen. */
import { isDeadPlayerMode, UNIT_FLAG } from "../../site/engine/values.ts";
import type { Exports } from "./exports.ts";

/** Inventory, character, skills, chat, menus, automap, shop, quests, waypoints, trade, storage, help, hireling. */
const CLOSED_PANELS: ReadonlySet<number> = new Set([
  ...[0x01, 0x02, 0x03, 0x04, 0x05, 0x09, 0x0a, 0x0c, 0x0f, 0x14],
  ...[0x16, 0x17, 0x18, 0x19, 0x1a, 0x1f, 0x24],
]);

export const deathExports = (): Exports => ({
  q9_hero_is_down: (_type, mode, flags) => Number(isDeadPlayerMode(mode) || (flags & UNIT_FLAG.dead) !== 0),
  q9_death_closes_panel: (panel) => Number(CLOSED_PANELS.has(panel)),
});
