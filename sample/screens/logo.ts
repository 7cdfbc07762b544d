/** The burning name of the game: letters of dark iron, hollow, with fire running in them and rising from them. */
import { createCanvas } from "@napi-rs/canvas";
import { clamped } from "../art/easing.ts";
import { fireColour, heat } from "../art/fire.ts";
import { face } from "../art/letters.ts";
import { texture } from "../art/noise.ts";
import { indexed, type Painting, painting, reduced } from "../art/painting.ts";
import { crop, type Picture } from "../art/picture.ts";
import { heights, inside, relief } from "../art/relief.ts";

/** The front door shows an upright phone little more than this much of its frame's width. */
const WIDTH = 456;
const HEIGHT = 121;
const FINE = 3;
/** Letters are stretched to this height; their feet stand this far above the lower edge. */
const CAPITALS = 60;
const FEET = 27;
const TURN = 25;

/** Left and right halves of each frame, placed around the anchor; the last frame is never shown. */
export function logo(): { iron: [Picture[], Picture[]]; fire: [Picture[], Picture[]] } {
  const depth = letterDepth();
  const still = indexed(iron(depth));
  const flames = Array.from({ length: TURN }, (_, frame) => indexed(fire(depth, frame / TURN)));
  const halves = (frames: readonly Picture[]): [Picture[], Picture[]] => [
    frames.map((frame) => ({ ...crop(frame, 0, 0, WIDTH / 2, HEIGHT), offsetX: -WIDTH / 2 })),
    frames.map((frame) => crop(frame, WIDTH / 2, 0, WIDTH / 2, HEIGHT)),
  ];
  return { iron: halves([still, still]), fire: halves([...flames, flames[0]!]) };
}

/** How deep each place lies in its letter, in pixels of the finished picture, drawn three times as large. */
function letterDepth() {
  const canvas = createCanvas(WIDTH * FINE, HEIGHT * FINE);
  const context = canvas.getContext("2d");
  context.font = face("black", CAPITALS * FINE);
  context.letterSpacing = `${FINE * 1.5}px`;
  const natural = context.measureText("QUORVATH").width;
  context.translate(12 * FINE, (HEIGHT - FEET) * FINE);
  context.scale(((WIDTH - 22) * FINE) / natural, 1);
  // The iron stands out beyond the letter's own shape.
  context.lineWidth = 2 * OUTER * FINE;
  context.lineJoin = "miter";
  context.fillText("QUORVATH", 0, 0);
  context.strokeText("QUORVATH", 0, 0);
  const result = inside(canvas);
  return { ...result, at: result.at.map((value) => value / FINE) };
}

type Depth = ReturnType<typeof letterDepth>;

/** Width of the iron around the fire: outside the letter, and in all. */
const OUTER = 1.6;
const RIM = 4;

function iron(depth: Depth): Painting {
  const rough = texture(21, 16, 5);
  const at = (x: number, y: number) => depth.at[y * depth.width + x]!;
  const map = heights(depth.width, depth.height, (x, y) => {
    const d = at(x, y);
    const rim = Math.min(d, RIM * 0.45) * 1.7 - Math.max(0, Math.min(d - RIM * 0.6, 2.5)) * 1.8;
    return (rim + (rough(x / 300, y / 300) - 0.5) * 1.4) * FINE;
  });
  return reduced(
    relief(map, {
      ramp: "grey",
      light: 0.3,
      contrast: 0.9,
      ember: 0.75,
      hollows: 0.4,
      cover: (x, y) => Math.min(1, at(x, y) * FINE),
    }),
    FINE,
  );
}

function fire(depth: Depth, turn: number): Painting {
  const result = painting(WIDTH, HEIGHT);
  const lit = (x: number, y: number) => depth.at[(y * FINE + 1) * depth.width + x * FINE + 1]!;
  // Fuel rises from each letter and thins out above it.
  const fuel = new Float32Array(WIDTH * HEIGHT);
  for (let y = HEIGHT - 1; y >= 0; y--) {
    for (let x = 0; x < WIDTH; x++) {
      const below = y < HEIGHT - 1 ? (y + 1) * WIDTH + x : -1;
      const rising =
        below < 0
          ? 0
          : (fuel[below]! * 2 + fuel[below - (x > 0 ? 1 : 0)]! + fuel[below + (x < WIDTH - 1 ? 1 : 0)]!) / 4;
      fuel[y * WIDTH + x] = Math.max(lit(x, y) > 0.5 ? 0.86 : 0, rising - 0.016);
    }
  }
  for (let y = 0, at = 0; y < HEIGHT; y++) {
    for (let x = 0; x < WIDTH; x++, at++) {
      const d = lit(x, y);
      const inner = clamped((d - RIM + 0.5) / 2.2);
      const flame = heat(x / 10, y / 19, turn, fuel[at]!, 3);
      const molten = inner * (0.3 + 0.56 * heat(x / 9, y / 17, turn, 0.74 + (0.16 * y) / HEIGHT, 9));
      const warmth = Math.max(flame * (d > 0 ? 0.1 + 0.2 * inner : 0.66), molten);
      if (warmth < 0.03) continue;
      result.data.set([...fireColour(warmth), 1], at * 4);
    }
  }
  return result;
}
