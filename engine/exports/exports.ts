/** What a family of engine exports is made of, and what it answers from. */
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

export type Exports = Readonly<Record<string, Export>>;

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
