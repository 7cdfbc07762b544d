/** When a character is written: by the clock, at Save and Exit, and when the page goes away. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { type AutosaveConditions, autosaveDue } from "./autosave-gate.ts";
import { saveBeforeExit } from "./save-exit.ts";
import { browserProfile, saveFile } from "./testing/saves.ts";
import { installUnloadAutosave } from "./unload-autosave.ts";

test("an autosave is due after the interval or on an act change, and waits while it can't be made", () => {
  const playing = { session: true, named: true, inFlight: false, fromPackets: true, joined: true, interval: 3 };
  const cases: readonly (readonly [Partial<AutosaveConditions>, number, boolean])[] = [
    [{ ticks: 1, actChanged: false }, 2, false],
    [{ ticks: 2, actChanged: false }, 3, true],
    [{}, 1, true],
    [{ fromPackets: false, joined: false }, 1, true],
    [{ joined: false }, 0, false],
    [{ session: false }, 0, false],
    [{ named: false }, 0, false],
    [{ inFlight: true }, 0, false],
  ];
  for (const [change, count, due] of cases) {
    assert.deepEqual(autosaveDue({ ...playing, ticks: 0, actChanged: true, ...change }), { count, due });
  }
});

test("the game is left only after a confirmed write", async () => {
  const exits: unknown[] = [];
  const writes = [async () => null, () => Promise.reject(new Error("full")), async () => "header"];
  const left = await Promise.all(writes.map((persist) => saveBeforeExit(persist, (saved) => exits.push(saved))));
  assert.deepEqual(left, [false, false, true]);
  assert.deepEqual(exits, ["header"]);
});

test("a page that goes away saves its latest state first, and one that lives on keeps its game", (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const cases = {
    "beforeunload pagehide": "journal put teardown",
    pagehide: "journal put teardown",
    beforeunload: "journal put",
    visibilitychange: "journal put",
    "beforeunload later pagehide": "journal put journal put teardown",
  };
  for (const [events, expected] of Object.entries(cases)) {
    const page = new EventTarget();
    const log: string[] = [];
    const note = (step: string) => () => log.push(step) as never;
    installUnloadAutosave({
      page,
      isHidden: () => true,
      shouldSave: () => true,
      saveBytes: () => saveFile("Alpha"),
      sideFiles: () => ({}),
      born: () => 7,
      store: { putDuringUnload: note("journal"), put: async () => note("put")() },
      onStored() {},
      onError: assert.ifError,
      teardown: note("teardown"),
    });
    for (const event of events.split(" ")) {
      if (event === "later") t.mock.timers.tick(1);
      else page.dispatchEvent(new Event(event));
    }
    assert.equal(log.join(" "), expected, events);
  }
});

test("with a full journal the closing page still writes to the database", async (t) => {
  const { storage, openTab } = browserProfile();
  t.mock.method(storage, "setItem", () => assert.fail("quota"));
  const page = new EventTarget();
  const onError = t.mock.fn();
  await new Promise<void>((onStored) => {
    const saveBytes = () => saveFile("Alpha");
    installUnloadAutosave({
      page,
      isHidden: () => true,
      shouldSave: () => true,
      saveBytes,
      sideFiles: () => ({}),
      born: () => 7,
      store: openTab(),
      onStored,
      onError,
      teardown() {},
    });
    page.dispatchEvent(new Event("pagehide"));
  });
  assert.equal(onError.mock.callCount(), 1);
  assert.deepEqual(await openTab().get("Alpha"), saveFile("Alpha"));
});
