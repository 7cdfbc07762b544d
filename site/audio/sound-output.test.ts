import assert from "node:assert/strict";
import { test } from "node:test";
import { MAX_CACHED_BYTES } from "../lib/bounded-cache.ts";
import { createEffectFiles, createSoundOutput } from "./sound-output.ts";

test("sounds stay loaded while there is room, and the one heard longest ago goes first", async () => {
  const loaded: string[] = [];
  const buffer = { numberOfChannels: 2, length: MAX_CACHED_BYTES / 2 / 2 / 4 } as AudioBuffer;
  const files = createEffectFiles({
    async load(path) {
      loaded.push(path!.at(-1)!);
      return { path: path!, buffer };
    },
  });
  await Promise.all([files.load("a"), files.load("a")]);
  for (const file of ["b", "a", "c", "a", "b"]) await files.load(file);
  assert.deepEqual(loaded, ["a", "b", "c", "b"]);
});

class RunningContext extends EventTarget {
  state: AudioContextState = "running";
  readonly createGain = () => ({ connect() {} });
  readonly suspend = () => this.turn("suspended");
  readonly resume = () => this.turn("running");

  private async turn(state: AudioContextState): Promise<void> {
    if (this.state === state) return;
    this.state = state;
    this.dispatchEvent(new Event("statechange"));
  }
}

for (const [device, isCoarse, whileHidden] of [
  ["phone", true, "suspended"],
  ["desktop", false, "running"],
] as const) {
  test(`a ${device}'s sound is ${whileHidden} while the page is hidden, also when a player asks for it`, async (t) => {
    const page = Object.assign(new EventTarget(), { hidden: false });
    const globals = { window: { matchMedia: () => ({ matches: isCoarse }) }, document: page };
    Object.assign(globalThis, globals);
    t.after(() => Object.keys(globals).forEach((name) => Reflect.deleteProperty(globalThis, name)));
    const { context } = createSoundOutput({
      read: (() => {}) as never,
      AudioContextClass: RunningContext as never,
    });
    const turn = (hidden: boolean) => {
      page.hidden = hidden;
      page.dispatchEvent(new Event("visibilitychange"));
      return context.state;
    };
    assert.equal(turn(true), whileHidden);
    await context.resume();
    assert.equal(context.state, whileHidden);
    assert.equal(turn(false), "running");
  });
}
