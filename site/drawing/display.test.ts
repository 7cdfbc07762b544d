import assert from "node:assert/strict";
import { test } from "node:test";
import { DISPLAY_RAMP, rampBytes, rampPixels } from "./display-ramp.ts";
import { fitSize } from "./fit-size.ts";
import { createVideoResolutionSettings, VIDEO_RESOLUTION_STORAGE_KEY } from "./video-resolution-settings.ts";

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

test("only a valid stored choice fixes the resolution, and a locked storage doesn't lose a new one", () => {
  const storage = (text: string | null) =>
    ({
      getItem: (key: string) => (key === VIDEO_RESOLUTION_STORAGE_KEY ? text : null),
      setItem() {
        throw new Error("full");
      },
    }) as unknown as Storage;
  for (const bad of [null, "2", "1.5", "x", '"1"']) {
    assert.equal(createVideoResolutionSettings({ storage: storage(bad) }).selected, false, String(bad));
  }
  const settings = createVideoResolutionSettings({ storage: storage("1") });
  assert.equal(settings.selected && settings.mode.name, "800x600");
  assert.equal(settings.set(0).name, "640x480");
  assert.equal(settings.index, 0);
  assert.throws(() => settings.set(2), /invalid video resolution index 2/);
});
