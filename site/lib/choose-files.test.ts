/*
 * Runs chooseFiles against a fake document whose input element the test itself holds only weakly.
 * Two choosers are opened in a row, then garbage is collected before the second one gets its
 * answer.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { setImmediate as nextTask } from "node:timers/promises";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { chooseFiles } from "./choose-files.ts";

test("the player's choice arrives, though he let a chooser end without an answer, and memory is freed", async (t) => {
  setFlagsFromString("--expose-gc");
  // The flag only reaches contexts made after it is set, hence a new one.
  const freeMemory = runInNewContext("gc") as () => void;
  let input: WeakRef<{ onchange?(): void }> | undefined;
  const createElement = () => {
    const element: { click(): void; files: string[]; onchange?(): void } = { click() {}, files: ["hero.q9s"] };
    input = new WeakRef(element);
    return element;
  };
  Object.assign(globalThis, { document: { createElement } });
  t.after(() => Reflect.deleteProperty(globalThis, "document"));

  const refused = chooseFiles({ webkitdirectory: true });
  const chosen = chooseFiles({});
  assert.equal(await refused, null);
  // A WeakRef keeps its target alive until the current job ends, so collecting earlier would prove
  // nothing.
  await nextTask();
  freeMemory();
  input?.deref()?.onchange?.();
  assert.deepEqual(await Promise.race([chosen, nextTask("nothing")]), ["hero.q9s"]);
});
