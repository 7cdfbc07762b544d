/**
 * Turns the page's configuration record into the running engine: adds memory, files and every
 * export to it, and keeps the order in which an engine starts.
 */

import type { EngineArgument, EngineModule } from "../site/engine/engine.ts";
import { createJoinedGame } from "./client/client.ts";
import { areaSoundExports } from "./exports/area-sounds.ts";
import { bootExports } from "./exports/boot.ts";
import { connectionExports } from "./exports/connection.ts";
import { drawOrderExports } from "./exports/draw-order.ts";
import type { Export, Family } from "./exports/exports.ts";
import { fileExports } from "./exports/files.ts";
import { frontEndExports } from "./exports/front-end.ts";
import { groundLabelExports } from "./exports/ground-label-places.ts";
import { hudExports } from "./exports/hud.ts";
import { itemExports } from "./exports/items.ts";
import { joinedActionExports } from "./exports/joined/joined-actions.ts";
import { joinedHeroExports } from "./exports/joined/joined-hero.ts";
import { joinedItemExports } from "./exports/joined/joined-items.ts";
import { joinedPeopleExports } from "./exports/joined/joined-people.ts";
import { joinedPlayerExports } from "./exports/joined/joined-players.ts";
import { joinedUnitExports } from "./exports/joined/joined-units.ts";
import { joinedWorldExports } from "./exports/joined/joined-world.ts";
import { languageExports } from "./exports/language.ts";
import { localServerExports } from "./exports/local-server.ts";
import { mapExports } from "./exports/map.ts";
import { onlineExports } from "./exports/online.ts";
import { deathExports } from "./exports/panels-closed-by-death.ts";
import { peopleExports } from "./exports/people.ts";
import { screenTextExports } from "./exports/screen-text.ts";
import { sessionExports } from "./exports/session/session.ts";
import { sessionHeroExports } from "./exports/session/session-hero.ts";
import { sessionItemExports } from "./exports/session/session-items.ts";
import { sessionPanelExports } from "./exports/session/session-panels.ts";
import { sessionSaveExports } from "./exports/session/session-saves.ts";
import { sessionSkillExports } from "./exports/session/session-skills.ts";
import { sessionSoundExports } from "./exports/session/session-sounds.ts";
import { sessionTerrainExports } from "./exports/session/session-terrain.ts";
import { sessionWorldExports } from "./exports/session/session-world.ts";
import { tickWorkerExports } from "./exports/tick-worker.ts";
import { unitSoundExports } from "./exports/unit-sounds.ts";
import { createFileSystem, type FileSystem } from "./files/file-system.ts";
import { createGameData } from "./files/game-data.ts";
import { createLocalGame } from "./local-game.ts";
import { createMemory, type EngineMemory, keptBlock } from "./memory.ts";

const FAMILIES: readonly Family[] = [
  bootExports,
  fileExports,
  languageExports,
  frontEndExports,
  hudExports,
  itemExports,
  peopleExports,
  screenTextExports,
  deathExports,
  groundLabelExports,
  drawOrderExports,
  areaSoundExports,
  unitSoundExports,
  sessionExports,
  sessionHeroExports,
  sessionItemExports,
  sessionPanelExports,
  sessionSaveExports,
  sessionSkillExports,
  sessionSoundExports,
  sessionTerrainExports,
  sessionWorldExports,
  localServerExports,
  connectionExports,
  onlineExports,
  joinedPlayerExports,
  joinedUnitExports,
  joinedWorldExports,
  joinedHeroExports,
  joinedItemExports,
  joinedPeopleExports,
  joinedActionExports,
  mapExports,
  tickWorkerExports,
];

/** The part of the page's record that the loader reads. */
export interface EngineConfig {
  readonly preRun?: readonly (() => void)[];
  readonly onRuntimeInitialized?: () => void;
}

export interface StartedModule extends EngineModule {
  readonly FS: Omit<FileSystem, "open">;
  /** The engine starts once every run dependency has been removed. */
  addRunDependency(id: string): void;
  removeRunDependency(id: string): void;
}

type Value = number | bigint;
type Native = (...args: Value[]) => Value | undefined;

const toUtf8 = new TextEncoder();

const heapViews = (buffer: SharedArrayBuffer) => ({
  HEAP8: new Int8Array(buffer),
  HEAPU8: new Uint8Array(buffer),
  HEAP16: new Int16Array(buffer),
  HEAPU16: new Uint16Array(buffer),
  HEAP32: new Int32Array(buffer),
  HEAPU32: new Uint32Array(buffer),
  HEAPF32: new Float32Array(buffer),
  HEAPF64: new Float64Array(buffer),
});

/** Makes an export behave like compiled code: strings are addresses, and integers are signed 32-bit words. */
function nativeExport(memory: EngineMemory): (run: Export) => Native {
  const resultText = keptBlock(memory);
  return (run) =>
    (...args) => {
      const result = run(...args.map(Number));
      if (typeof result === "string") return resultText(toUtf8.encode(`${result}\0`));
      if (typeof result === "number" && Number.isInteger(result)) return result | 0;
      return result ?? undefined;
    };
}

/** Calls an export by its name, which is looked up each time because the page wraps some of them. */
function callByName(module: EngineModule, memory: EngineMemory): EngineModule["ccall"] {
  return (name, returns, _kinds, args) => {
    const native = module[`_${name}`] as Native | undefined;
    if (typeof native !== "function") throw new TypeError(`the engine has no export ${name}`);
    const texts: number[] = [];
    const pass = (arg: EngineArgument) => {
      if (typeof arg !== "string") return arg;
      const address = memory.placeText(arg);
      texts.push(address);
      return BigInt(address);
    };
    try {
      const result = native(...args.map(pass)) ?? 0;
      if (returns === "string") return memory.text(Number(result));
      if (returns === "bigint") return BigInt(result);
      return returns === "number" ? Number(result) : undefined;
    } finally {
      for (const address of texts) memory.free(address);
    }
  };
}

/** `extra` families get the same context as the engine's own: a benchmark sets its scene up through them. */
export function startEngine(config: EngineConfig, extra: readonly Family[] = []): StartedModule {
  const module = config as EngineConfig & StartedModule;
  const memory = createMemory((buffer) => Object.assign(module, heapViews(buffer), { wasmMemory: { buffer } }));
  const files = createFileSystem();
  const data = createGameData();
  const context = { memory, files, data, local: createLocalGame(data), joined: createJoinedGame(data) };
  const native = nativeExport(memory);
  for (const family of [...FAMILIES, ...extra]) {
    for (const [name, run] of Object.entries(family(context))) Object.assign(module, { [`_${name}`]: native(run) });
  }

  const holds = new Set<string>();
  let state: "preparing" | "waiting" | "running" = "preparing";
  const runWhenFree = () => {
    if (state !== "waiting" || holds.size > 0) return;
    state = "running";
    setTimeout(() => config.onRuntimeInitialized?.());
  };

  Object.assign(module, {
    FS: files,
    ccall: callByName(module, memory),
    UTF8ToString: (address: Value) => memory.text(Number(address)),
    _malloc: (bytes: Value) => memory.malloc(Number(bytes)),
    _free: (address: Value) => memory.free(Number(address)),
    addRunDependency: (id: string) => void holds.add(id),
    removeRunDependency(id: string) {
      holds.delete(id);
      runWhenFree();
    },
  });

  for (const step of config.preRun ?? []) step();
  state = "waiting";
  runWhenFree();
  return module;
}
