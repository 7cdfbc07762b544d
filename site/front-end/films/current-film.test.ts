import assert from "node:assert/strict";
import { test } from "node:test";
import { settled } from "../../lib/testing/until.ts";
import { createCinematicPlayback, type FilmRequest } from "./current-film.ts";
import type { Movie } from "./film-playback.ts";

interface Opening extends FilmRequest {
  resolve(film: Movie): void;
  reject(error: Error): void;
}

/** A playback whose films the test opens by hand. */
function playbackByHand() {
  const opens: Opening[] = [];
  const playback = createCinematicPlayback(
    (request) => new Promise((resolve, reject) => opens.push({ ...request, resolve, reject })),
    () => 1234,
  );
  const film = (path: string) => ({ path }) as Movie;
  return { playback, opens, film };
}

test("a film starts its clock when it has opened, and one at a time does", async () => {
  const { playback, opens, film } = playbackByHand();
  assert.equal(playback.play(3, "a"), true);
  assert.equal(playback.play(4, "b"), false);
  assert.deepEqual([playback.playing, playback.opening, playback.startedAt], [3, true, 0]);
  const a = film("a");
  opens[0]?.resolve(a);
  await settled();
  assert.deepEqual([playback.movie, playback.opening, playback.startedAt], [a, false, 1234]);
  assert.equal(playback.play(4, "b"), true);
  assert.deepEqual([opens[0]?.signal.aborted, playback.movie, playback.playing], [true, null, 4]);
});

test("a film that opens after it was skipped is let go, and doesn't disturb the next", async () => {
  const { playback, opens, film } = playbackByHand();
  playback.play(0, "late");
  playback.stop();
  assert.equal(opens[0]?.signal.aborted, true);
  playback.play(0, "next");
  opens[0]?.resolve(film("late"));
  await settled();
  assert.deepEqual([playback.opening, playback.movie], [true, null]);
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
  playback.play(0, "skipped.bik");
  playback.stop();
  opens[1]?.reject(new Error("aborted"));
  await settled();
  assert.deepEqual([playback.playing, playback.error], [null, ""]);
});
