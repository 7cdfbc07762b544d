import assert from "node:assert/strict";
import { test } from "node:test";
import { settled } from "../../lib/testing/until.ts";
import { createCinematicPlayback, type FilmRequest } from "./cinematic-playback.ts";
import type { Movie } from "./cinematics.ts";

interface Opening extends FilmRequest {
  resolve(film: Movie | null): void;
  reject(error: Error): void;
}

/** A playback whose films the test opens by hand, and what became of them. */
function playbackByHand() {
  const opens: Opening[] = [];
  const ends: string[] = [];
  const playback = createCinematicPlayback(
    (request) => new Promise((resolve, reject) => opens.push({ ...request, resolve, reject })),
    () => 1234,
  );
  const film = (name: string) =>
    ({ close: () => ends.push(`${name} closed`), discard: () => ends.push(`${name} discarded`) }) as unknown as Movie;
  return { playback, opens, ends, film };
}

test("a film starts its clock when it has opened, and one at a time does", async () => {
  const { playback, opens, ends, film } = playbackByHand();
  assert.equal(playback.play(3, "a"), true);
  assert.equal(playback.play(4, "b"), false);
  assert.deepEqual([playback.playing, playback.opening, playback.startedAt], [3, true, 0]);
  const a = film("a");
  opens[0]?.resolve(a);
  await settled();
  assert.deepEqual([playback.movie, playback.opening, playback.startedAt], [a, false, 1234]);
  assert.equal(playback.play(4, "b"), true);
  assert.deepEqual([ends, playback.movie, playback.playing], [["a closed"], null, 4]);
});

test("a film that opens after it was skipped is let go, and doesn't disturb the next", async () => {
  const { playback, opens, ends, film } = playbackByHand();
  playback.play(0, "late");
  playback.stop();
  assert.equal(opens[0]?.isCurrent(), false);
  playback.play(0, "next");
  opens[0]?.resolve(film("late"));
  await settled();
  assert.deepEqual([ends, playback.opening, playback.movie], [["late discarded"], true, null]);
});

test("a film that can't be had ends at once and says why, until the next", async () => {
  const { playback, opens } = playbackByHand();
  playback.play(0, "gone.bik");
  opens[0]?.reject(new Error("no such file"));
  await settled();
  assert.deepEqual(
    [playback.playing, playback.opening, playback.error],
    [null, false, "gone.bik: Error: no such file"],
  );
  playback.play(0, "stale.bik");
  opens[1]?.resolve(null);
  await settled();
  assert.deepEqual([playback.playing, playback.error], [null, ""]);
});
