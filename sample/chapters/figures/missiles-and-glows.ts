/** Missiles, lights over figures, and rings on water. */
import type { Picture } from "../../art/picture.ts";
import { FINE_EIGHTHS } from "../../figures/animation.ts";
import {
  arrow,
  castflare,
  castglow,
  emberbolt,
  hitspark,
  ripple,
  shrineglow,
  sparks,
  speechEmber,
} from "../../figures/missiles-and-glows.ts";
import type { SampleFile } from "../../files.ts";
import { sheet } from "../../writers/dc6.ts";
import { writeDcc } from "../../writers/dcc.ts";

/** Pictures over time, from 0 up to but not including 1. */
const frames = (count: number, shot: (time: number) => Picture) =>
  Array.from({ length: count }, (_, i) => shot(i / count));

const missile = (
  name: string,
  count: number,
  shot: (eighth: number, time: number) => Picture,
  eighths: readonly number[] = [0],
): SampleFile => ({
  archive: "q9data",
  path: `data\\global\\missiles\\${name}.dcc`,
  bytes: writeDcc(eighths.map((eighth) => frames(count, (time) => shot(eighth, time)))),
});

const overlay = (name: string, count: number, shot: (time: number) => Picture): SampleFile => ({
  archive: "q9data",
  path: `data\\global\\overlays\\${name}.dcc`,
  bytes: writeDcc([frames(count, shot)]),
});

const rings = (name: string, size: number): SampleFile => ({
  archive: "q9data",
  path: `data\\global\\uncompoverlays\\${name}.dc6`,
  bytes: sheet(frames(10, (time) => ripple(time, size))),
});

export default (): SampleFile[] => [
  missile("emberbolt", 8, emberbolt, FINE_EIGHTHS),
  missile("arrow", 1, arrow, FINE_EIGHTHS),
  missile("sparks", 8, sparks),
  missile("castflare", 12, castflare),
  overlay("hitspark", 8, (end) => hitspark(end, 36)),
  overlay("lowspark", 8, (end) => hitspark(end, 14)),
  overlay("castglow", 12, (turn) => castglow(turn, "ember")),
  overlay("frostglow", 12, (turn) => castglow(turn, "blue")),
  overlay("duskglow", 12, (turn) => castglow(turn, "violet")),
  overlay("shrineglow", 16, shrineglow),
  overlay("NPCSpeechBalloon", 16, speechEmber),
  rings("rain3", 8),
  rings("rain4", 6),
];
