/** The lettering of the game: words on a canvas, ready to be cut into stone, cast in iron or lit. */
import { createRequire } from "node:module";
import { type Canvas, createCanvas, GlobalFonts } from "@napi-rs/canvas";

const FACES = {
  regular: "400Regular/Cinzel_400Regular.ttf",
  medium: "500Medium/Cinzel_500Medium.ttf",
  strong: "600SemiBold/Cinzel_600SemiBold.ttf",
  bold: "700Bold/Cinzel_700Bold.ttf",
  black: "900Black/Cinzel_900Black.ttf",
} as const;

export type Weight = keyof typeof FACES;

const ready = new Set<Weight>();

/** The canvas font of a weight whose capitals stand this many pixels high. */
export function face(weight: Weight, capitals: number): string {
  const family = `letters ${weight}`;
  if (!ready.has(weight)) {
    const file = createRequire(import.meta.url).resolve(`@expo-google-fonts/cinzel/${FACES[weight]}`);
    GlobalFonts.registerFromPath(file, family);
    ready.add(weight);
  }
  return `${capitals / CAPITALS}px "${family}"`;
}

/** Height of a capital as a share of the font's size. */
const CAPITALS = 0.7;

export interface Lettering {
  /** White letters on a clear ground. */
  readonly canvas: Canvas;
  /** Row just below the feet of the letters. */
  readonly baseline: number;
}

/** A word with capitals of this height and a margin around it, in pixels; spacing is added after every letter. */
export function lettering(text: string, weight: Weight, capitals: number, spacing: number, margin = 2): Lettering {
  const font = face(weight, capitals);
  const measuring = createCanvas(1, 1).getContext("2d");
  measuring.font = font;
  measuring.letterSpacing = `${spacing}px`;
  const { width, actualBoundingBoxLeft, actualBoundingBoxRight, actualBoundingBoxDescent } =
    measuring.measureText(text);
  const ink = Math.max(1, Math.ceil(Math.max(actualBoundingBoxLeft + actualBoundingBoxRight, width - spacing)));
  const below = Math.max(0, Math.ceil(actualBoundingBoxDescent));
  const baseline = margin + Math.ceil(capitals);
  const canvas = createCanvas(ink + 2 * margin, baseline + below + margin);
  const context = canvas.getContext("2d");
  context.font = font;
  context.letterSpacing = `${spacing}px`;
  context.fillStyle = "white";
  context.fillText(text, margin + Math.max(0, actualBoundingBoxLeft), baseline);
  return { canvas, baseline };
}
