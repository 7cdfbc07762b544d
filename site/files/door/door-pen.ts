/** Draws text and cels with the front door's art. Without art there is no text at all. */
import type { DoorArt } from "./door-art.ts";
import {
  atlasCell,
  atlasName,
  type DoorColour,
  type DoorFont,
  type StripCel,
  type StripName,
} from "./door-art-build.ts";
import type { ControlBox } from "./door-finger.ts";

/** The fonts end at code 255, so typographic characters are spelt with plain ones. */
const plain = (text: string) => text.replaceAll("…", "...").replaceAll("’", "'");

function glyphsOf(art: DoorArt | null, font: DoorFont, text: string) {
  const glyphs = art?.meta.fonts[font]?.glyphs;
  return [...plain(text)].map((character) => glyphs?.[character.charCodeAt(0)]).filter((glyph) => glyph !== undefined);
}

export const measure = (art: DoorArt | null, font: DoorFont, text: string): number =>
  glyphsOf(art, font, text).reduce((width, [, advance]) => width + advance, 0);

/** A cel stands with its bottom row on the anchor row. */
export const celRect = ([, w, h, offsetX, offsetY]: StripCel, x: number, anchorY: number): ControlBox => ({
  x: x + offsetX,
  y: anchorY + offsetY - h + 1,
  w,
  h,
});

export type DoorPen = ReturnType<typeof createPen>;

export function createPen(context: CanvasRenderingContext2D, art: DoorArt | null) {
  function text(font: DoorFont, colour: DoorColour, s: string, x: number, y: number): void {
    const meta = art?.meta.fonts[font];
    const atlas = ([colour, "white", "gold"] as const).map((each) => art?.img[atlasName(font, each)]).find(Boolean);
    if (!meta || !atlas) return;
    let penX = Math.round(x);
    for (const [frame, advance] of glyphsOf(art, font, s)) {
      const [w = 0, h = 0, offsetX = 0, offsetY = 0] = meta.frames[frame] ?? [];
      if (w > 0 && h > 0)
        context.drawImage(atlas, ...atlasCell(meta, frame), w, h, penX + offsetX, Math.round(y) + offsetY, w, h);
      penX += advance;
    }
  }

  const centre = (font: DoorFont, colour: DoorColour, s: string, x: number, y: number): void =>
    text(font, colour, s, x - measure(art, font, s) / 2, y);

  function fill({ x, y, w, h }: ControlBox, colour: string): void {
    context.fillStyle = colour;
    context.fillRect(x, y, w, h);
  }

  return {
    context,
    art,
    text,
    fill,
    measure: (font: DoorFont, s: string): number => measure(art, font, s),
    centre,
    /** A button's label, which moves with a pressed button by `sink` pixels. */
    label(s: string, x: number, y: number, sink: number): void {
      context.save();
      context.globalCompositeOperation = "multiply";
      centre("fontexocet10", "white", s, x - sink, y + sink);
      context.restore();
    },
    cel(strip: StripName, index: number, x: number, anchorY: number): void {
      const cel = art?.meta[strip][index];
      if (!cel) return;
      const to = celRect(cel, x, anchorY);
      context.drawImage(art.img[strip]!, cel[0], 0, to.w, to.h, to.x, to.y, to.w, to.h);
    },
    /** Stands in for a button or a frame while there is no art. */
    plainBox(box: ControlBox, pressed = false): void {
      fill(box, "#5a4426");
      fill({ x: box.x + 2, y: box.y + 2, w: box.w - 4, h: box.h - 4 }, pressed ? "#0e0b08" : "#1e1812");
    },
  };
}
