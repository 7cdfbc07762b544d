/** Whether this engine can play the mounted archives. It lays levels out by columns that only the sample's table has. */
import { isForeign, OTHER_LANGUAGE } from "../../site/engine/language.ts";
import { orNull } from "../../site/lib/errors.ts";
import { parseTable, tablePath } from "../../site/lib/tables.ts";
import type { GameData } from "./game-data.ts";

const LAYOUT_COLUMNS = ["Map", "X", "Y"];

export const OTHER_ENGINE =
  "These are the game's own files, which need the game's own engine. The small engine here plays only the sample game.";

/** Why not, in words for the player; "" when it can, or when the network is away. */
export function refusalOf(data: GameData): string {
  const levels = orNull(() => parseTable(data.read(tablePath("Levels")) ?? new Uint8Array()));
  if (!levels) return "";
  if (LAYOUT_COLUMNS.some((name) => levels.column(name) < 0)) return OTHER_ENGINE;
  return isForeign((path) => data.open(path) !== undefined) ? OTHER_LANGUAGE : "";
}
