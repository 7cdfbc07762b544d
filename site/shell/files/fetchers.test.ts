import assert from "node:assert/strict";
import { test } from "node:test";
import { PLAYER_MODE } from "../../engine/values.ts";
import { fetcherWithAll, playing } from "../testing/fake-shell.ts";
import { isBlind, mayReadInFrame } from "./fetchers.ts";

test("a game soon waits for the ground, later for a figure, and never for what its hero doesn't live by", async () => {
  const cases = [
    ["data\\global\\tiles\\act1\\field.dt1", 1000],
    ["data\\global\\monsters\\hu\\tr\\hutrlitnuhth.dcc", 3000],
    ["data\\global\\ui\\panel\\belt.dc6", Number.POSITIVE_INFINITY],
  ] as const;
  for (const [path, waitsAt] of cases) {
    const { shell } = playing();
    const be = (mode: number) => void Object.assign(shell.game, { snapshot: { mode } });
    be(PLAYER_MODE.NU);
    let now = 0;
    let come = () => {};
    const arrival = () => new Promise<boolean>((resolve) => (come = () => resolve(true)));
    Object.assign(shell.page, { automated: false, now: () => now });
    shell.files.fetcher.object = Object.assign(arrival, fetcherWithAll(), { holds: () => false });
    assert.equal(mayReadInFrame(shell, path), false);
    const blindAt = [0, 1000, 3000, 60_000].filter((time) => {
      now = time;
      return isBlind(shell);
    });
    assert.equal(blindAt[0] ?? Number.POSITIVE_INFINITY, waitsAt, path);
    be(PLAYER_MODE.DD);
    assert.equal(isBlind(shell), false, "a fallen hero can rise");
    be(PLAYER_MODE.NU);
    come();
    await new Promise(setImmediate);
    assert.equal(isBlind(shell), false);
  }
});
