/** The types of a family of engine exports, and the context that all families share. */
import type { ArgumentsOf, ExportName, ResultOf } from "../../site/engine/exports/exports.ts";
import type { JoinedGame } from "../client/client.ts";
import type { FileSystem } from "../files/file-system.ts";
import type { GameData } from "../files/game-data.ts";
import type { LocalGame } from "../local-game.ts";
import type { EngineMemory } from "../memory.ts";

/**
 * Addresses and numbers are both passed as numbers, and a string as its address. A string is returned as `string`, an
 * address as `bigint`.
 */
// biome-ignore lint/suspicious/noConfusingVoidType: an export that returns nothing is written without a return
export type Export = (...args: number[]) => number | bigint | string | void;

type AsNumbers<Arguments extends unknown[]> = { [Index in keyof Arguments]: number };

/** Some of the exports that `site/engine/exports/` declares. */
export type Exports = {
  readonly [Name in ExportName]?: (...args: AsNumbers<ArgumentsOf<Name>>) => ResultOf<Name>;
};

export interface EngineContext {
  readonly memory: EngineMemory;
  readonly files: FileSystem;
  readonly data: GameData;
  /** The game that this engine hosts, and the joined game, which may be local or online. */
  readonly local: LocalGame;
  readonly joined: JoinedGame;
}

/** A family: builds its exports from the shared context. */
export type Family = (engine: EngineContext) => Exports;
