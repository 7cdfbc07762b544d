import assert from "node:assert/strict";
import { afterEach, test } from "node:test";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { createControlBindEngine } from "./control-bind-engine.ts";
import {
  beltKeyNames,
  bindKey,
  controlActionForKey,
  controlCodeForAction,
  defaultControlBindings,
  loadControlBindings,
  restoreControlBindings,
  saveControlBindings,
  setControlBindEngine,
} from "./control-bindings.ts";

afterEach(() => setControlBindEngine(null));

/**
 * An engine that numbers its commands backwards, refuses Tab, swaps two cells where the page would clear one, and doesn't
 * know the last function, "Clear Messages".
 */
function installEngine(): void {
  const records = new Map<number, number>();
  const recordOf = (vk: number) => [...records].find(([, key]) => key === vk)?.[0] ?? -2;
  const { engine } = fakeEngine({
    q9_client_bind_row_cmd: (slot) => 60 - slot,
    q9_client_bind_reset: () => records.clear(),
    q9_client_bind_put: (record, _command, vk) => void records.set(record, vk),
    q9_client_bind_get: (record) => records.get(record)!,
    q9_client_bind_scan: (vk) => recordOf(vk) >> 1,
    q9_client_bind_assign(command, cell, vk) {
      if (vk === 0x09) return 0;
      records.set(recordOf(vk), records.get(2 * command + cell)!).set(2 * command + cell, vk);
      return 1;
    },
  });
  setControlBindEngine(
    createControlBindEngine(
      () => true,
      () => engine,
    ),
  );
}

test("the page and the engine find the same function for a key", () => {
  const expected = {
    KeyC: "Character Screen",
    ShiftRight: "Stand Still",
    NumpadEnter: "Chat",
    F12: "Names on Automap",
    KeyN: "Clear Messages",
    Digit5: null,
    Escape: null,
  };
  const lookUp = () => Object.keys(expected).map((code) => controlActionForKey(defaultControlBindings(), code));
  assert.deepEqual(lookUp(), Object.values(expected));
  installEngine();
  assert.deepEqual(lookUp(), Object.values(expected));
});

test("a function's key is its first, else its second", () => {
  const table = defaultControlBindings().with(30, [null, "X"]);
  const codes = ["Run", "Show Belt", "Say 'Thanks'", "Use Belt 1", "Skill 9", "Fly"].map((name) =>
    controlCodeForAction(table, name),
  );
  assert.deepEqual(codes, ["ControlLeft", "Backquote", "Numpad3", "KeyX", null, null]);
  assert.deepEqual(beltKeyNames(table), ["X", "2", "3", "4"]);
});

const storageWith = (text: string) => ({
  text,
  getItem() {
    return this.text;
  },
  setItem(_: string, text: string) {
    this.text = text;
  },
});

test("a table is stored as the list of all lines, and read again", () => {
  const mine = defaultControlBindings().with(2, ["X", null]).with(0, ["K", "I"]).with(1, [null, null]);
  const storage = storageWith("");
  saveControlBindings(storage, mine);
  assert.deepEqual(JSON.parse(storage.text), mine);
  assert.deepEqual(loadControlBindings(storage), mine);
});

test("a stored table with any fault gives the defaults", () => {
  const list: unknown[] = defaultControlBindings().with(2, ["X", null]);
  const faulty = [
    {},
    { Chat: ["X", null] },
    list.slice(1),
    list.with(7, []),
    ...[null, ["A", "C", null], ["a", null], ["A", "A"], ["I", null]].map((keys) => list.with(0, keys)),
  ];
  for (const text of [null, "[", "7", ...faulty.map((table) => JSON.stringify(table))]) {
    assert.deepEqual(restoreControlBindings(text), defaultControlBindings());
  }
});

test("a key is taken from its old cell, unless the engine has another rule", () => {
  const assigned = (name: string) => {
    const table = defaultControlBindings();
    bindKey(table, 0, 0, name);
    return table.slice(0, 2).flat();
  };
  assert.deepEqual(assigned("I"), ["I", "C", null, "B"]);
  assert.deepEqual(assigned("C"), ["C", null, "I", "B"]);
  installEngine();
  assert.deepEqual(assigned("I"), ["I", "C", "A", "B"]);
  assert.deepEqual(assigned("Tab"), ["A", "C", "I", "B"]);
});

test("a function that the engine doesn't know gives and takes keys like any other", () => {
  installEngine();
  const table = defaultControlBindings();
  const [newest, oldest] = [table.length - 1, 0];
  bindKey(table, newest, 1, "A");
  assert.deepEqual(
    [table[oldest], table[newest]],
    [
      [null, "C"],
      ["N", "A"],
    ],
  );
  bindKey(table, oldest, 0, "N");
  assert.deepEqual(
    [table[oldest], table[newest]],
    [
      ["N", "C"],
      [null, "A"],
    ],
  );
  assert.deepEqual(
    ["KeyA", "KeyN"].map((code) => controlActionForKey(table, code)),
    ["Clear Messages", "Character Screen"],
  );
});
