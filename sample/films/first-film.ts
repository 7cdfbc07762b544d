/** The maker's film: an ember falls out of the dark and burns his sign into it. */
import type { SKRSContext2D } from "@napi-rs/canvas";
import { smooth } from "../art/easing.ts";
import { lettering } from "../art/letters.ts";
import { inRoom, lowPass } from "../sound/filters.ts";
import { crackle, drum, noise, struckIron } from "../sound/instruments.ts";
import { levelled } from "../sound/mastering.ts";
import { curve, type Sound, shaped, together } from "../sound/signal.ts";
import { filmed } from "./camera.ts";
import { glow, hot, sparks } from "./light.ts";

const WIDTH = 640;
const HEIGHT = 480;
const SECONDS = 3;
/**
 * The moment of landing, in seconds. Strokes, flash, sparks and the drum are all timed from it, so
 * that picture and sound move together.
 */
const LANDS = 0.95;

type Point = readonly [number, number];
/** Where the ember comes to rest, and the stone under it. */
const EMBER: Point = [320, 236];
const STONE: Point = [320, 268];

interface Stroke {
  readonly width: number;
  readonly from: number;
  readonly to: number;
  /** The point at a part of the way, 0 to 1. */
  readonly at: (part: number) => Point;
}

const line =
  ([x1, y1]: Point, [x2, y2]: Point) =>
  (part: number): Point => [x1 + (x2 - x1) * part, y1 + (y2 - y1) * part];
/** Round the middle of the stone; angles in degrees, 90 at the top. */
const around = (radius: number, degrees: number): Point => [
  STONE[0] + radius * Math.cos((degrees * Math.PI) / 180),
  STONE[1] - radius * Math.sin((degrees * Math.PI) / 180),
];
/**
 * Two of these, from 4 and from 176 degrees, both end at 90 and so meet at the top, at (320, 184).
 */
const arch =
  (start: number, end: number) =>
  (part: number): Point =>
    around(84, start + (end - start) * part);

/** A hearth: a stone, an arch over the ember, and its light above. */
const STROKES: readonly Stroke[] = [
  { width: 9, from: LANDS, to: LANDS + 0.08, at: line(EMBER, STONE) },
  { width: 15, from: LANDS + 0.06, to: LANDS + 0.4, at: line(STONE, [206, 268]) },
  { width: 15, from: LANDS + 0.06, to: LANDS + 0.4, at: line(STONE, [434, 268]) },
  { width: 11, from: LANDS + 0.28, to: LANDS + 0.62, at: arch(4, 90) },
  { width: 11, from: LANDS + 0.28, to: LANDS + 0.62, at: arch(176, 90) },
  ...[90, 58, 122, 28, 152].map((angle, i) => ({
    width: 9,
    from: LANDS + 0.6 + 0.03 * i,
    to: LANDS + 0.72 + 0.03 * i,
    at: line(around(106, angle), around(i === 0 ? 152 : 136, angle)),
  })),
];
const PIECES = 30;
const COOLING = 1.15;

/**
 * Draws as much of the stroke as has burnt by now, in short pieces, since each piece cools from
 * its own moment and needs its own colour.
 */
function drawStroke(context: SKRSContext2D, time: number, { width, from, to, at }: Stroke): void {
  const burnt = Math.min(1, (time - from) / (to - from));
  if (burnt <= 0) return;
  // Pieces that the burning has reached. At 0.51 there are 16, and the last is cut off at 0.51
  // below instead of running to 0.533, so the tip moves smoothly.
  const pieces = Array.from({ length: PIECES }, (_, i) => [i / PIECES, (i + 1) / PIECES] as const).filter(
    ([start]) => start < burnt,
  );
  // Goes over the whole stroke in one pass. The passes stay apart so that the body of one piece
  // doesn't cover the highlight of the piece before it.
  const along = (colour: (heat: number) => string, thick: number, dx: number, dy: number) => {
    for (const [start, end] of pieces) {
      // Seconds since the tip passed the start of this piece. In a stroke from 1.01 to 1.35 the
      // piece at 0.5 burns at 1.18, so at 1.755 its age is 0.575 and its heat 0.5.
      const age = time - (from + (to - from) * start);
      context.strokeStyle = colour(Math.max(0, 1 - age / COOLING));
      context.lineWidth = thick;
      context.beginPath();
      const [x1, y1] = at(start);
      const [x2, y2] = at(Math.min(end, burnt));
      context.moveTo(x1 + dx, y1 + dy);
      context.lineTo(x2 + dx, y2 + dy);
      context.stroke();
    }
  };
  context.lineCap = "round";
  // Iron: its body, a cold light from the upper left, embers from below.
  along(() => "rgb(64, 60, 61)", width, 0, 0);
  along(() => "rgb(138, 138, 148)", width * 0.3, -width * 0.2, -width * 0.2);
  along(() => "rgb(150, 58, 20)", width * 0.22, width * 0.22, width * 0.25);
  // The next stroke needs plain painting again, or its dark iron would be added as light.
  context.save();
  // Round ends would add their light to that of the next piece.
  context.lineCap = "butt";
  context.globalCompositeOperation = "lighter";
  // Wide and dim first, narrow and hot last: together they fade outwards like a glow. At heat 0
  // they are transparent and leave the bare iron.
  along((heat) => hot(heat * 0.5, heat * 0.25), width * 1.9, 0, 0);
  along((heat) => hot(heat * 0.8, heat * 0.6), width * 1.3, 0, 0);
  along((heat) => hot(heat, heat), width * 0.7, 0, 0);
  context.restore();
}

/** It falls like a leaf. */
const emberAt = (time: number): Point => {
  // Goes from 1 to 0 and stays there, so the ember ends exactly at EMBER. Below 0 the broken
  // powers would give NaN.
  const left = 1 - Math.min(1, time / LANDS);
  return [EMBER[0] + 170 * left ** 1.3 * Math.cos(left * 5.2), EMBER[1] - 300 * left ** 1.15];
};

const NAME = lettering("VREL", "medium", 20, 14);

function draw(context: SKRSContext2D, time: number): void {
  const pulse = 0.9 + 0.1 * Math.sin(time * 21);
  glow(context, ...EMBER, 300, 0.35, 0.35 * smooth(LANDS, LANDS + 0.5, time));
  for (const stroke of STROKES) drawStroke(context, time, stroke);

  if (time < LANDS) {
    // The tail, from the oldest place, 0.216 seconds back, to the newest; older ones are smaller
    // and fainter.
    for (let i = 12; i > 0; i--) {
      const [x, y] = emberAt(Math.max(0, time - i * 0.018));
      glow(context, x, y, 9 - i * 0.4, 0.7, 0.35 * (1 - i / 13));
    }
    const [x, y] = emberAt(time);
    glow(context, x, y, 46, 0.5, 0.5 * pulse);
    glow(context, x, y, 11, 1, pulse);
  }
  // Strongest 0.03 after the landing and gone 0.22 to either side, so it already swells while the
  // ember falls.
  const flash = Math.max(0, 1 - Math.abs(time - LANDS - 0.03) / 0.22);
  glow(context, ...EMBER, 240 * flash, 0.9, flash);
  // The ember lives on where the two edges meet.
  glow(context, ...EMBER, 30, 0.9, 0.75 * pulse * smooth(LANDS, LANDS + 0.1, time));
  sparks(context, time, { at: LANDS, count: 46, seed: 3, speed: 330, from: () => EMBER });

  // The last ray is done at LANDS + 0.84, just before the name begins to show.
  context.globalAlpha = 0.75 * smooth(LANDS + 0.85, LANDS + 1.25, time);
  context.drawImage(NAME.canvas, 320 - NAME.canvas.width / 2, 318);
  // Black goes over everything, so it must come last. It is full at 2.95, before the film ends.
  context.globalAlpha = smooth(SECONDS - 0.28, SECONDS - 0.05, time);
  context.fillStyle = "black";
  context.fillRect(0, 0, WIDTH, HEIGHT);
}

function sound(): Sound {
  // Grows louder and brighter up to 0.9, then dies by 1, just after the drum falls at LANDS.
  const falling = shaped(lowPass(noise(1, 8), curve([0, 250], [0.9, 1300])), curve([0, 0], [0.9, 0.5], [1, 0]));
  const burning = shaped(
    lowPass(noise(1.4, 9), curve([0, 3200], [0.3, 1500], [1.4, 300])),
    curve([0, 0], [0.03, 1], [0.5, 0.45], [1.4, 0]),
  );
  // The parts are mixed first, as sound, start and loudness, so that they share one room; the
  // level is set on the result.
  return levelled(
    inRoom(
      together(SECONDS, [
        [falling, 0, 0.5],
        [crackle(0.95, 14, { seed: 10 }), 0, 0.2],
        [drum(56, 1.4, { decay: 1.1, slap: 0.5, seed: 11 }), LANDS, 1],
        [burning, LANDS, 0.8],
        [crackle(1.3, 34, { seed: 12 }), LANDS, 0.35],
        [struckIron(146.8, 13), LANDS + 0.75, 0.6],
      ]),
      { wet: 0.4, decay: 1.4, size: 1.2 },
    ),
  );
}

export function makersFilm(): Uint8Array {
  return filmed({ width: WIDTH, height: HEIGHT, seconds: SECONDS, draw }, sound());
}
