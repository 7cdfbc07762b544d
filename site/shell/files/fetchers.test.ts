import assert from "node:assert/strict";
import { test } from "node:test";
import { PLAYER_MODE } from "../../engine/values.ts";
import { settled } from "../../lib/testing/until.ts";
import { fetcherWithAll, playing } from "../testing/fake-shell.ts";
import { isBlind, mayReadInFrame, whenFetchedInTurn } from "./fetchers.ts";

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

test("a sound that is out of reach is heard once it comes, and holds up no other", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const { shell } = playing();
  let isAway = true;
  const fetcher = async ([path]: readonly string[]) => path !== "rain" || !isAway;
  shell.files.fetcher.object = Object.assign(fetcher, fetcherWithAll(), { holds: () => false });
  const heard: string[] = [];
  for (const path of ["rain", "step"]) void whenFetchedInTurn(shell)([path]).then(() => heard.push(path));
  await settled();
  assert.deepEqual(heard, ["step"]);
  isAway = false;
  t.mock.timers.tick(1000);
  await settled();
  assert.deepEqual(heard, ["step", "rain"]);
});
