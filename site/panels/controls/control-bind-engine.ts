/** The engine's own table of key bindings. It is loaded afresh for each question, so it never answers from a stale one. */
import type { Engine } from "../../engine/engine.ts";
import { keyNameVk, vkKeyName } from "./bindable-keys.ts";
import type { BindingsView, Cell, ControlBindings } from "./control-bindings.ts";
import { CONFIGURE_CONTROLS_SLOTS } from "./control-slots.ts";

export type ControlBindEngine = ReturnType<typeof createControlBindEngine>;

/**
 * The table has a record for each cell of each command. A command's number needn't equal its slot's. `engine` is only
 * called once `isLoaded` returns true.
 */
export const createControlBindEngine = (isLoaded: () => boolean, engine: () => Engine) => ({
  ready: () => isLoaded() && engine().has("q9_client_bind_scan"),
  /** The command of a slot; negative for none. */
  rowCmd: (slot: number) => engine().call("q9_client_bind_row_cmd", slot),
  reset: () => void engine().call("q9_client_bind_reset"),
  put: (record: number, command: number, vk: number, cell: number) =>
    void engine().call("q9_client_bind_put", record, command, vk, cell),
  get: (record: number) => engine().call("q9_client_bind_get", record, 1),
  /** The command bound to a virtual key; negative for none. */
  scan: (vk: number) => engine().call("q9_client_bind_scan", vk),
  /** 0 when the engine refuses the key. */
  assign: (command: number, cell: number, vk: number) => engine().call("q9_client_bind_assign", command, cell, vk),
});

const recordOf = (command: number, cell: Cell) => 2 * command + cell;

/** Loads the table and returns the command of each slot that the engine knows. */
function load(runtime: ControlBindEngine, bindings: BindingsView): ReadonlyMap<number, number> {
  runtime.reset();
  const commands = new Map<number, number>();
  for (const [slot, entry] of CONFIGURE_CONTROLS_SLOTS.entries()) {
    const command = entry ? runtime.rowCmd(slot) : -1;
    if (command < 0) continue;
    commands.set(slot, command);
    for (const cell of [0, 1] as const) {
      runtime.put(recordOf(command, cell), command, keyNameVk(bindings?.[slot]?.[cell] ?? null), cell);
    }
  }
  return commands;
}

/** Returns the slot that the key is bound to, or -1. For a function that the engine doesn't know, the table answers. */
export function scanInEngine(runtime: ControlBindEngine, bindings: BindingsView, name: string): number {
  const commands = load(runtime, bindings);
  const found = runtime.scan(keyNameVk(name));
  const [slot] = [...commands].find(([, command]) => command === found) ?? [];
  return slot ?? bindings?.findIndex((keys, own) => !commands.has(own) && keys?.includes(name)) ?? -1;
}

/**
 * Assigns by the engine's rule and copies its whole table back. Returns false, with nothing changed, on a refusal, and
 * null for a function that the engine doesn't know.
 */
export function assignInEngine(
  runtime: ControlBindEngine,
  bindings: ControlBindings,
  slot: number,
  cell: Cell,
  name: string,
): boolean | null {
  const commands = load(runtime, bindings);
  const chosen = commands.get(slot);
  if (chosen === undefined) return null;
  if (!runtime.assign(chosen, cell, keyNameVk(name))) return false;
  for (const [own, keys] of bindings.entries()) {
    const command = commands.get(own);
    const keyOf = (column: Cell) => vkKeyName(runtime.get(recordOf(command!, column)));
    if (command !== undefined) bindings[own] = [keyOf(0), keyOf(1)];
    else if (keys) releaseKey(keys, name);
  }
  return true;
}

export function releaseKey(keys: (string | null)[], name: string): void {
  if (keys.includes(name)) keys[keys.indexOf(name)] = null;
}
