import assert from "node:assert/strict";
import { test } from "node:test";
import { contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import { fitSize } from "./fit-size.ts";
import { brightenQuickly, DISPLAY_RAMP, rampBytes, rampPixels } from "./gamma-ramp.ts";
import {
  createVideoResolutionSettings,
  VIDEO_RESOLUTION_STORAGE_KEY,
  WINDOW_SIZE,
} from "./video-resolution-settings.ts";

test("the view's size fits its box", () => {
  for (const [box, expected] of [
    [
      { cssW: 1920, cssH: 1080 },
      { w: 1920, h: 1080, S: 1 },
    ],
    [
      { cssW: 2560, cssH: 1440 },
      { w: 1280, h: 720, S: 2 },
    ],
    [
      { cssW: 1920, cssH: 1080, dpr: 2 },
      { w: 1280, h: 720, S: 3 },
    ],
    [
      { cssW: 700, cssH: 500, dpr: 0 },
      { w: 700, h: 500, S: 1 },
    ],
    [
      { cssW: 844, cssH: 390, dpr: 3, touch: true },
      { w: 1298, h: 600, S: 1.95 },
    ],
    [
      { cssW: 768, cssH: 1024, dpr: 2, touch: true },
      { w: 800, h: 1067, S: 1.92 },
    ],
    [{ cssW: 0, cssH: 600 }, null],
  ] as const) {
    assert.deepEqual(fitSize(box), expected);
  }
});

test("the quick way to brighten a canvas gives the ramp, but for 1 at most", () => {
  const canvas = testCanvas(256, 1);
  const context = contextOf(canvas);
  for (let grey = 0; grey < 256; grey++) {
    context.fillStyle = `rgb(${grey}, ${grey}, ${grey})`;
    context.fillRect(grey, 0, 1, 1);
  }
  brightenQuickly(context);
  const wrong = [...DISPLAY_RAMP].filter((value, grey) => Math.abs(pixelAt(canvas, grey, 0)[0]! - value) > 1);
  assert.deepEqual(wrong, []);
});

test("the ramp rises, keeps alpha, and both passes agree on every channel value", () => {
  for (const [input, output] of [
    [1, 1],
    [4, 6],
    [80, 123],
    [100, 154],
    [163, 252],
    [254, 254],
    [255, 255],
  ] as const) {
    assert.equal(DISPLAY_RAMP[input], output);
  }
  const quick = Uint8ClampedArray.from({ length: 1024 }, (_, i) => (i * 7 + (i >> 2)) & 0xff);
  const plain = quick.slice();
  rampPixels(quick);
  rampBytes(plain);
  assert.deepEqual(quick, plain);
  const pixel = Uint8ClampedArray.of(101, 168, 4, 17);
  rampPixels(pixel);
  assert.deepEqual([...pixel], [156, 254, 6, 17]);
});

test("only a valid stored choice fixes the resolution, and the window's size is the absence of one", () => {
  const entries = new Map<string, string>();
  const storage = {
    getItem: (key: string) => entries.get(key) ?? null,
    setItem: (key: string, value: string) => entries.set(key, value),
    removeItem: (key: string) => entries.delete(key),
  } as unknown as Storage;
  const load = () => createVideoResolutionSettings({ storage });
  for (const bad of ["2", "1.5", "x", '"1"']) {
    entries.set(VIDEO_RESOLUTION_STORAGE_KEY, bad);
    assert.equal(load().mode, null, bad);
  }
  for (const [index, name, text] of [
    [0, "640x480", "0"],
    [1, "800x600", "1"],
    [WINDOW_SIZE, undefined, undefined],
  ] as const) {
    load().set(index);
    assert.deepEqual([load().index, load().mode?.name, entries.get(VIDEO_RESOLUTION_STORAGE_KEY)], [index, name, text]);
  }
  assert.throws(() => load().set(3), /invalid video resolution index 3/);
});

test("a locked storage doesn't lose a new choice of resolution", () => {
  const locked = () => {
    throw new Error("locked");
  };
  const settings = createVideoResolutionSettings({ storage: { getItem: locked, setItem: locked } as never });
  settings.set(0);
  assert.equal(settings.mode?.name, "640x480");
});
