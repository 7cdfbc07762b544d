/**
 * The data that a client loads from the archives and not from the server: tables, strings, the maps, and animation
 * speeds.
 */

import { MONSTER_MODE, PLAYER_MODE } from "../../site/engine/values.ts";
import type { Table } from "../../site/lib/tables.ts";
import type { GameData } from "../files/game-data.ts";
import type { Strings } from "../language/strings.ts";
import type { Ground } from "../map/ground.ts";
import type { GameTables } from "../rules/tables.ts";
import { createPaces, framesOf, type Pace } from "./animation-clocks.ts";
import { createTileLayer, type TileLayer } from "./tiles.ts";

export interface StaticData {
  readonly tables: GameTables;
  readonly strings: Strings;
  readonly ground: Ground;
  readonly tiles: TileLayer;
  /** A raw data table, for columns that the typed rows leave out. */
  table(name: string): Table;
  playerPace(classId: number, mode: number): Pace;
  monsterPace(classId: number, mode: number): Pace;
  objectPace(classId: number, mode: number): Pace;
}

/** Folders of the heroes' art, by class. */
const HERO_ART = ["AM", "SO", "NE", "PA", "BA", "DZ", "AI"];

export function loadStaticData(data: GameData): StaticData {
  const { rows: tables, ground, strings } = data;
  const paceOf = createPaces(data.read);
  const objects = data.table("objects");
  return Object.freeze({
    tables,
    strings,
    ground,
    tiles: createTileLayer(ground, data.read),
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

/** Art files carry the two letters of their mode. */
const nameOfMode = (modes: Readonly<Record<string, number>>, mode: number) =>
  Object.keys(modes).find((name) => modes[name] === mode) ?? "";
