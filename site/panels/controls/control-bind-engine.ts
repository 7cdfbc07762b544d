/** The engine's own table of key bindings. It is loaded afresh for each question, so it never answers from a stale one. */
import type { Engine } from "../../engine/engine.ts";
import type { BindingsView, Cell, ControlBindings } from "./control-bindings.ts";
import { CONFIGURE_CONTROLS_SLOTS } from "./control-slots.ts";
import { keyNameVk, vkKeyName } from "./key-names.ts";

/** The table has a record for each cell of each command. A command's number needn't equal its slot's. */
export interface ControlBindEngine {
  ready(): boolean;
  /** The command of a slot; negative for none. */
  rowCmd(slot: number): number;
  reset(): void;
  put(record: number, command: number, vk: number, cell: number): void;
  get(record: number): number;
  /** The command bound to a virtual key; negative for none. */
  scan(vk: number): number;
  /** 0 when the engine refuses the key. */
  assign(command: number, cell: number, vk: number): number;
}

/** `engine` is only called once `isLoaded` returns true. */
export const createControlBindEngine = (isLoaded: () => boolean, engine: () => Engine): ControlBindEngine => ({
  ready: () => isLoaded() && engine().has("q9_client_bind_scan"),
  rowCmd: (slot) => engine().call("q9_client_bind_row_cmd", slot),
  reset: () => void engine().call("q9_client_bind_reset"),
  put: (record, command, vk, cell) => void engine().call("q9_client_bind_put", record, command, vk, cell),
  get: (record) => engine().call("q9_client_bind_get", record, 1),
  scan: (vk) => engine().call("q9_client_bind_scan", vk),
  assign: (command, cell, vk) => engine().call("q9_client_bind_assign", command, cell, vk),
});

const recordOf = (command: number, cell: Cell) => 2 * command + cell;

/** Loads the table and returns the slots that have a command. */
function load(runtime: ControlBindEngine, bindings: BindingsView): { slot: number; command: number }[] {
  runtime.reset();
  const rows = CONFIGURE_CONTROLS_SLOTS.map((entry, slot) => ({
    slot,
    command: entry ? runtime.rowCmd(slot) : -1,
  })).filter(({ command }) => command >= 0);
  for (const { slot, command } of rows) {
    for (const cell of [0, 1] as const) {
      runtime.put(recordOf(command, cell), command, keyNameVk(bindings?.[slot]?.[cell] ?? null), cell);
    }
  }
  return rows;
}

/** Returns the slot that the key is bound to, or -1. */
export function scanInEngine(runtime: ControlBindEngine, bindings: BindingsView, name: string): number {
  const rows = load(runtime, bindings);
  const found = runtime.scan(keyNameVk(name));
  return rows.find(({ command }) => command === found)?.slot ?? -1;
}

/** Assigns by the engine's rule and copies its whole table back. Returns false, with nothing changed, on a refusal. */
export function assignInEngine(
  runtime: ControlBindEngine,
  bindings: ControlBindings,
  slot: number,
  cell: Cell,
  name: string,
): boolean {
  const rows = load(runtime, bindings);
  if (!runtime.assign(runtime.rowCmd(slot), cell, keyNameVk(name))) return false;
  for (const row of rows) {
    const keyOf = (column: Cell) => vkKeyName(runtime.get(recordOf(row.command, column)));
    bindings[row.slot] = [keyOf(0), keyOf(1)];
  }
  return true;
}
