import assert from "node:assert/strict";
import { test } from "node:test";
import { type FilmFrame, readFrames } from "../../site/formats/film/film.ts";
import { readFilmLayout } from "../../site/formats/film/header.ts";
import { type FilmPicture, writeFilm } from "./film.ts";
import { SAMPLES_A_FRAME } from "./film-sound.ts";

const WIDTH = 64;
/** Neither whole blocks of brightness nor of colour. */
const HEIGHT = 44;

const filled = (width: number, height: number, value: (x: number, y: number) => number) =>
  Uint8Array.from({ length: width * height }, (_, i) => value(i % width, Math.floor(i / width)));

/** Flat ground, a soft slope, hard edges and noise, with a disc that moves over them. */
const picture = (frame: number): FilmPicture => ({
  light: filled(WIDTH, HEIGHT, (x, y) => {
    if (Math.hypot(x - 10 - 6 * frame, y - 20) < 9) return 220;
    if (y < 8) return 40;
    if (y < 20) return 60 + x;
    return y < 32 ? 30 + 150 * ((x >> 2) % 2) : 16 + ((x * 71 + y * 37) % 200);
  }),
  blue: filled(WIDTH / 2, HEIGHT / 2, (x) => 100 + x),
  red: filled(WIDTH / 2, HEIGHT / 2, (_, y) => 150 - 2 * y),
});

test("a written film is seen and heard as it was drawn", async () => {
  const pictures = Array.from({ length: 6 }, (_, frame) => picture(frame));
  const sound = Float32Array.from(
    { length: 6 * SAMPLES_A_FRAME },
    (_, i) => 0.4 * Math.sin(i * 0.05) + 0.2 * Math.sin(i * 0.61 + 1) + 0.1,
  );
  const written = writeFilm({ width: WIDTH, height: HEIGHT, pictures, sound });
  const film = new Blob([written as Uint8Array<ArrayBuffer>]);
  const frames: FilmFrame[] = [];
  for await (const frame of readFrames(film, (await readFilmLayout(film))!)) frames.push(frame);
  assert.deepEqual(
    frames.map(({ damage }) => damage),
    pictures.map(() => null),
  );

  frames.forEach(({ picture: { yuv } }, i) => {
    const { light, blue, red } = pictures[i] as FilmPicture;
    const drawn = [...light, ...blue, ...red];
    const off = drawn.map((value, at) => Math.abs(value - (yuv[at] as number)));
    assert.ok(Math.max(...off) <= 12, `frame ${i} is off by ${Math.max(...off)}`);
    assert.ok(off.reduce((sum, value) => sum + value, 0) / off.length < 2);
  });

  const heard = frames.flatMap(({ sounds }) => (sounds[0]?.blocks ?? []).flatMap(([samples]) => [...samples!]));
  assert.equal(heard.length, sound.length);
  const furthest = heard.reduce((most, sample, i) => Math.max(most, Math.abs(sample - (sound[i] as number))), 0);
  assert.ok(furthest < 0.03, `a sample is off by ${furthest}`);
});
