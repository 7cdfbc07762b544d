/** What a family of engine exports is made of, and what it answers from. */
import type { ArgumentsOf, ExportName, ResultOf } from "../../site/engine/exports/exports.ts";
import type { JoinedGame } from "../client/client.ts";
import type { FileSystem } from "../files/file-system.ts";
import type { GameData } from "../files/game-data.ts";
import type { LocalGame } from "../local-game.ts";
import type { EngineMemory } from "../memory.ts";

/**
 * Addresses and numbers both come in as numbers, and a text as its address. A text or an address
 * goes out as such: `string`, `bigint`.
 */
// biome-ignore lint/suspicious/noConfusingVoidType: an export that answers nothing is written without a return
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
  /** The game that runs in this engine, and the one that is played, here or elsewhere. */
  readonly local: LocalGame;
  readonly joined: JoinedGame;
}

/** One family: its exports by name, over what all families share. */
export type Family = (engine: EngineContext) => Exports;
