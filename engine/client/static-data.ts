/**
 * The data that a client loads from the archives and not from the server: tables, strings, the maps, and animation
 * speeds.
 */

import { MONSTER_MODE, PLAYER_MODE } from "../../site/engine/values.ts";
import type { GameData } from "../files/game-data.ts";
import { createPaces, framesOf } from "./animation-clocks.ts";
import { createTileLayer } from "./tiles.ts";

/** Folders of the heroes' art, by class. */
const HERO_ART = ["AM", "SO", "NE", "PA", "BA", "DZ", "AI"];

export function loadStaticData(data: GameData) {
  const { rows: tables, ground, strings } = data;
  const paceOf = createPaces(data);
  const objects = data.table("objects");
  return Object.freeze({
    tables,
    strings,
    ground,
    tiles: createTileLayer(ground),
    /** A raw data table, for columns that the typed rows leave out. */
    table: data.table,
    playerPace(classId: number, mode: number) {
      const art = HERO_ART[classId];
      return paceOf(`data\\global\\CHARS\\${art}\\COF\\${art}${nameOfMode(PLAYER_MODE, mode)}HTH.COF`);
    },
    monsterPace(classId: number, mode: number) {
      const art = data.table("monstats").text(classId, "Code");
      return paceOf(`data\\global\\MONSTERS\\${art}\\COF\\${art}${nameOfMode(MONSTER_MODE, mode)}HTH.COF`);
    },
    objectPace: (classId: number, mode: number) =>
      framesOf(objects.number(classId, `frames${mode}`), objects.number(classId, `speed${mode}`)),
  });
}
export type StaticData = ReturnType<typeof loadStaticData>;

/** Art files carry the two letters of their mode. */
const nameOfMode = (modes: Readonly<Record<string, number>>, mode: number) =>
  Object.keys(modes).find((name) => modes[name] === mode) ?? "";
