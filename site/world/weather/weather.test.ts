import assert from "node:assert/strict";
import { test } from "node:test";
import { actPalettePath, pl2PathOf } from "../../drawing/act-palette.ts";
import { WEATHER_LINE } from "../../engine/records/terrain.ts";
import { type FakeEngine, fakeEngine } from "../../engine/testing/fake-engine.ts";
import { createWeatherCycle } from "../../engine/weather-cycle.ts";
import { joinBytes } from "../../lib/record.ts";
import { contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { readerOfFiles, TEST_PALETTE, TEST_PL2, testTile } from "../terrain/testing/tiles.ts";
import { readEngineRainDrops } from "./weather-engine.ts";
import { lineRects } from "./weather-line.ts";
import { createWeatherRenderer, type RainView } from "./weather-renderer.ts";
import { createRippleRng } from "./weather-ripple-offset.ts";
import { weatherWaterAnchors } from "./weather-water-anchors.ts";

/** A cel file whose frames are all one pixel of index 5. */
function rippleFile(frames: number): Uint8Array {
  const words = (...values: number[]) => new Uint8Array(Uint32Array.from(values).buffer);
  const frame = joinBytes([words(0, 1, 1, 0, 0, 0, 0, 3), Uint8Array.of(1, 5, 0x80, 0, 0, 0)]);
  const offsets = Array.from({ length: frames }, (_, i) => 24 + 4 * frames + i * frame.length);
  return joinBytes([words(6, 1, 0, 0, 1, frames, ...offsets), ...offsets.map(() => frame)]);
}

const viewAt = (tick: number, x = 0, width = 800, height = 600): RainView => ({
  width,
  height,
  tick,
  camera: { x, y: 0 },
  centreX: width / 2,
});

function rainyLevel(farFrames = 10, pl2 = TEST_PL2) {
  const weather = createWeatherRenderer({
    read: readerOfFiles({
      [actPalettePath(1)]: TEST_PALETTE,
      [pl2PathOf(actPalettePath(1))]: pl2,
      "data\\global\\uncompoverlays\\rain3.dc6": rippleFile(10),
      "data\\global\\uncompoverlays\\rain4.dc6": rippleFile(farFrames),
    }),
  });
  weather.setLevel(1);
  const canvas = testCanvas(8, 8);
  const ground = { width: 400, height: 400, words: new Uint32Array(400 * 400) };
  return {
    weather,
    canvas,
    ground,
    streaks: (...view: Parameters<typeof viewAt>) => weather.drawStreaks(contextOf(canvas), viewAt(...view)),
    ripples(tick: number, anchors = 0, cx = 0) {
      ground.words.fill(0xff000000 + 40);
      weather.draw(ground, viewAt(tick, cx, 400, 400), new Array(anchors).fill({ x: 0, y: 0, sx: 0, sy: 0 }));
      return weather.ripples;
    },
  };
}

test("the cycle begins in full rain, dies down, and returns lighter", () => {
  const cycle = createWeatherCycle();
  const after = (ticks: number) => {
    cycle.tick(ticks);
    return `${cycle.state.phase}:${cycle.intensity}`;
  };
  assert.deepEqual([5135, 1, 1, 152, 8972, 432, 1].map(after), [
    "2:255",
    "3:255",
    "3:253",
    "0:0",
    "1:0",
    "1:222",
    "2:223",
  ]);
});

test("a lower tick starts a new clock and rewinds nothing", () => {
  const { weather } = rainyLevel();
  for (const tick of [5, 10.9, 3, 4]) weather.advance(tick);
  assert.equal(weather.cycle.state.total - weather.cycle.state.remaining, 6);
});

test("the number of drops follows the intensity and in play the view's area", (t) => {
  assert.equal(rainyLevel().streaks(0, 0, 1920, 1080).length, 255);
  Object.assign(globalThis, { window: { __q9Entry: { parity: false } } });
  t.after(() => Reflect.deleteProperty(globalThis, "window"));
  const { weather, streaks } = rainyLevel();
  assert.deepEqual([streaks(0).length, streaks(0, 0, 1920, 1080).length], [255, 1102]);
  weather.cycle.set(0, 10, 10, 255);
  assert.equal(streaks(0).length, 0);
});

test("drops move only with the ticks, and stay with the ground when the camera moves", () => {
  const [still, moving] = [rainyLevel(), rainyLevel()];
  const first = moving.streaks(0);
  assert.deepEqual(still.streaks(0), first);
  assert.deepEqual(moving.streaks(0, 7), first);
  const [fallen, scrolled] = [still.streaks(1), moving.streaks(1, 7)];
  assert.notDeepEqual(fallen, first);
  assert.equal(scrolled[0]?.x0, fallen[0]!.x0 - 7);
  assert.deepEqual(moving.streaks(2, 9000), scrolled, "after a journey it rains there as it did here");
});

test("the engine's lines take the place of the page's drops, also when there are none", () => {
  const { weather, canvas } = rainyLevel();
  const fake: FakeEngine = fakeEngine({
    q9_client_weather_lines: () => 1,
    q9_client_weather_lines_ptr: () => fake.place(WEATHER_LINE.bytes({ x0: 2, y0: 6, x1: 2, y1: 1, colour: 0x109 })),
  });
  const draw = (lines: ReturnType<typeof readEngineRainDrops>) =>
    weather.drawStreaks(contextOf(canvas), viewAt(0, 0, 8, 8), lines);
  assert.deepEqual(draw([]), []);
  draw(readEngineRainDrops(fake.engine, 8, 8));
  assert.deepEqual(
    [0, 1, 6, 7].map((y) => pixelAt(canvas, 2, y)[0]),
    [0, 9, 9, 0],
  );
});

test("a line's pixels round halves up and merge into rectangles", () => {
  assert.equal(lineRects(1, 2).join(" "), "0,0,1,1 1,1,1,2");
  assert.equal(lineRects(-1, 2).join(" "), "0,0,1,2 -1,2,1,1");
  assert.equal(lineRects(4, 3).join(" "), "0,0,1,1 1,1,1,1 2,2,2,1 4,3,1,1");
});

test("the ripples' random numbers keep all 64 bits", () => {
  const { step } = createRippleRng();
  assert.deepEqual([step(), step(), step()], [3636739406, 4150193529, 3785372123]);
  assert.equal(createRippleRng(1, 0).offset().dy, 5);
});

test("a ripple brightens its spot of ground, two ticks a frame, and is gone after twenty", () => {
  const { ripples, ground } = rainyLevel();
  const { sx, sy } = ripples(4, 1)[0]!;
  assert.equal(ground.words[sy * 400 + sx]! & 255, 40 + 2 * 5);
  assert.equal(
    ripples(7, 1, 10)
      .map((ripple) => [ripple.frame, ripple.sx - sx])
      .join(" "),
    "1,-10",
  );
  assert.equal(ripples(23)[0]?.frame, 9);
  assert.equal(ripples(24).length, 0);
});

test("the ripple pool is bounded, and empties on a new clock and on a dry level", () => {
  const { weather, ripples } = rainyLevel();
  assert.equal(ripples(100, 900).length, 512);
  assert.equal(ripples(0, 900).length, 0);
  ripples(4, 900);
  weather.setLevel(-1);
  ripples(4);
  weather.setLevel(1);
  assert.equal(ripples(4).length, 0);
});

test("a short cel file or a missing palette costs the picture that needs it", () => {
  const { weather, ripples, streaks } = rainyLevel(9);
  assert.deepEqual([ripples(4, 1), ripples(8, 1), streaks(0).length], [[], [], 255]);
  weather.setLevel(1, 7);
  assert.deepEqual(streaks(0), []);
  assert.deepEqual(weather.errors, [
    "DATA\\GLOBAL\\UncompOverlays\\Rain4.dc6: 9 frames, need 10",
    "palette for act 5: no such file",
  ]);
});

test("blend tables that are cut short leave the water as it is", () => {
  const { weather, ground, ripples } = rainyLevel(10, TEST_PL2.subarray(0, 1024));
  assert.deepEqual(ripples(4, 9), []);
  assert.equal(new Set(ground.words).size, 1);
  assert.match(weather.errors.join(), /^PL2 for act 1: /);
});

test("only water in one of the two floor arrays takes ripples", () => {
  const floor = (flags: number, materialFlags = 2) => ({
    tile: testTile({ flags, worldX: 2 }),
    dt1Tile: { orientation: 0, materialFlags },
  });
  const floors = [floor(0x4000), floor(0x4000, 1), floor(0x4400), floor(0xc000), floor(0)];
  assert.deepEqual(weatherWaterAnchors(floors), [{ x: 10, y: 0, sx: 80, sy: 160 }]);
  assert.deepEqual(weatherWaterAnchors(floors, []), []);
});
