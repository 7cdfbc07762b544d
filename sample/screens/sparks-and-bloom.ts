/** What hangs in the air before a painted ground: the shine of bright places, and sparks. */
import { createCanvas } from "@napi-rs/canvas";
import { smooth } from "../art/easing.ts";
import type { Ground } from "../art/moonlight.ts";
import { random } from "../art/noise.ts";
import { fromCanvas, glow, type Painting, painting, toCanvas } from "../art/painting.ts";

/** Lets bright places shine into the air around them. */
export function bloom(target: Painting, ground: Ground, strength: number): void {
  const bright = painting(target.width, target.height);
  for (let at = 0; at < bright.data.length; at += 4) {
    const most = Math.max(target.data[at]!, target.data[at + 1]!, target.data[at + 2]!);
    const share = most > 60 ? (most - 60) / most : 0;
    for (let i = 0; i < 3; i++) bright.data[at + i] = target.data[at + i]! * share;
    bright.data[at + 3] = 1;
  }
  const full = toCanvas(bright);
  for (const reach of [5, 20, 60]) {
    const step = reach * ground.scale;
    const small = createCanvas(Math.ceil(target.width / step), Math.ceil(target.height / step));
    const down = small.getContext("2d");
    down.imageSmoothingQuality = "high";
    down.drawImage(full, 0, 0, small.width, small.height);
    const blurred = createCanvas(target.width, target.height);
    const up = blurred.getContext("2d");
    up.imageSmoothingQuality = "high";
    up.drawImage(small, 0, 0, target.width, target.height);
    glow(target, fromCanvas(blurred), strength / 3);
  }
}

/** Glowing sparks in the air: the rule draws lots for the place and size of each, in frame pixels. */
export function sparks(
  target: Painting,
  ground: Ground,
  seed: number,
  count: number,
  rule: (nextRandom: () => number) => { u: number; v: number; size: number },
): void {
  const nextRandom = random(seed);
  const { scale } = ground;
  const left = ground.across(0);
  const top = ground.down(0);
  for (let n = 0; n < count; n++) {
    const { u, v, size } = rule(nextRandom);
    const reach = Math.ceil(size * 4 * scale);
    const column = Math.round((u - left) * scale);
    const row = Math.round((v - top) * scale);
    const strength = 0.5 + nextRandom() * 0.5;
    for (let y = Math.max(0, row - reach); y <= Math.min(target.height - 1, row + reach); y++) {
      for (let x = Math.max(0, column - reach); x <= Math.min(target.width - 1, column + reach); x++) {
        const off = Math.hypot(x - column, (y - row) * 0.7) / (size * scale);
        const light = strength * (smooth(1.1, 0.4, off) + 0.16 * smooth(4, 0, off));
        const at = (y * target.width + x) * 4;
        target.data[at] = target.data[at]! + 255 * light;
        target.data[at + 1] = target.data[at + 1]! + 150 * light;
        target.data[at + 2] = target.data[at + 2]! + 50 * light;
      }
    }
  }
}
