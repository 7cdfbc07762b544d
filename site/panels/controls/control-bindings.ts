/** The table that says which keys run which function: its stored form, its lookups, and assigning a key. */
import { orNull } from "../../lib/errors.ts";
import { isKeyName, keyName, keyNameCode } from "./bindable-keys.ts";
import { assignInEngine, type ControlBindEngine, releaseKey, scanInEngine } from "./control-bind-engine.ts";
import { CONFIGURE_CONTROLS_SLOTS, type ControlFunction, slotOfFunction } from "./control-slots.ts";

export const CONFIGURE_CONTROLS_STORAGE_KEY = "ashloom.controls.bindings";

/** Key one or key two of a function. */
export type Cell = 0 | 1;
type KeyPair = [one: string | null, two: string | null];
/** Key names by slot; null at an empty line. No name stands in two cells. */
export type ControlBindings = (KeyPair | null)[];
/** A table that is only read; a missing entry is unbound. */
export type BindingsView = readonly (Readonly<KeyPair> | null)[] | null;

type BindingsStorage = Pick<Storage, "getItem" | "setItem"> | null;

let runtime: ControlBindEngine | null = null;

/** While the engine is ready, it answers the lookups and decides assignments for the functions that it knows. */
export function setControlBindEngine(engine: ControlBindEngine | null): void {
  runtime = engine;
}

export const defaultControlBindings = (): ControlBindings =>
  CONFIGURE_CONTROLS_SLOTS.map((slot) => slot && [slot[1], slot[2]]);

const isKeyPair = (value: unknown): value is KeyPair =>
  Array.isArray(value) && value.length === 2 && value.every((name) => name === null || isKeyName(name));

function decodeSavedBindings(text: string): ControlBindings | null {
  const parsed = orNull((): unknown => JSON.parse(text));
  if (!Array.isArray(parsed) || parsed.length !== CONFIGURE_CONTROLS_SLOTS.length) return null;
  if (!CONFIGURE_CONTROLS_SLOTS.every((slot, i) => (slot ? isKeyPair(parsed[i]) : parsed[i] === null))) return null;
  const used = parsed.flat().filter(isKeyName);
  return new Set(used).size === used.length ? parsed : null;
}

/** A stored text with any fault counts as absent, and gives the defaults. */
export const restoreControlBindings = (text: string | null): ControlBindings =>
  decodeSavedBindings(text ?? "") ?? defaultControlBindings();

/** Where storage is denied or full, the keys last until the page closes. */
export function saveControlBindings(storage: BindingsStorage, bindings: ControlBindings): void {
  orNull(() => storage?.setItem(CONFIGURE_CONTROLS_STORAGE_KEY, JSON.stringify(bindings)));
}

export const loadControlBindings = (storage: BindingsStorage): ControlBindings =>
  restoreControlBindings(orNull(() => storage?.getItem(CONFIGURE_CONTROLS_STORAGE_KEY) ?? null));

export function controlActionForKey(bindings: BindingsView, code: string): ControlFunction | null {
  const name = keyName(code);
  if (!name || !bindings) return null;
  const slot = runtime?.ready()
    ? scanInEngine(runtime, bindings, name)
    : bindings.findIndex((keys) => keys?.includes(name));
  return CONFIGURE_CONTROLS_SLOTS[slot]?.[0] ?? null;
}

export const controlBindingMatches = (bindings: BindingsView, functionName: ControlFunction, code: string): boolean =>
  controlActionForKey(bindings, code) === functionName;

/** Returns the name of a function's key one, else of its key two. */
function controlKeyName(bindings: BindingsView, functionName: string): string | null {
  const keys = bindings?.[slotOfFunction(functionName)];
  return keys?.[0] ?? keys?.[1] ?? null;
}

/** Returns the key code to press for a function. */
export const controlCodeForAction = (bindings: BindingsView, functionName: string): string | null =>
  keyNameCode(controlKeyName(bindings, functionName));

/** The labels of the belt's four columns. */
export const beltKeyNames = (bindings: BindingsView): (string | null)[] =>
  [1, 2, 3, 4].map((column) => controlKeyName(bindings, `Use Belt ${column}`));

/** Assigns in place through the engine. Returns whether it accepted, or null when there is none that can tell. */
const assignControlKey = (bindings: ControlBindings, slot: number, cell: Cell, name: string): boolean | null =>
  runtime?.ready() ? assignInEngine(runtime, bindings, slot, cell, name) : null;

/** Assigns in place: by the engine's rule, or without an engine by taking the key from whichever cell had it. */
export function bindKey(bindings: ControlBindings, slot: number, cell: Cell, name: string): void {
  const chosen = bindings[slot];
  if (!chosen || assignControlKey(bindings, slot, cell, name) !== null) return;
  for (const keys of bindings) if (keys) releaseKey(keys, name);
  chosen[cell] = name;
}
