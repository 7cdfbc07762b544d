/** A picture in palette indices, and the basic operations on it. */

export interface Picture {
  readonly width: number;
  readonly height: number;
  /** Palette indices, top row first. */
  readonly pixels: Uint8Array;
  /** 1 where the picture covers what lies under it. */
  readonly opaque: Uint8Array;
  /** Where the left column and the bottom row stand from the anchor. */
  readonly offsetX: number;
  readonly offsetY: number;
}

export const picture = (width: number, height: number, offsetX = 0, offsetY = 0): Picture => ({
  width,
  height,
  pixels: new Uint8Array(width * height),
  opaque: new Uint8Array(width * height),
  offsetX,
  offsetY,
});

/** Paints every pixel by a function of its place; undefined leaves it clear. */
export function paint(target: Picture, colour: (x: number, y: number) => number | undefined): Picture {
  for (let y = 0, at = 0; y < target.height; y++) {
    for (let x = 0; x < target.width; x++, at++) {
      const index = colour(x, y);
      if (index === undefined) continue;
      target.pixels[at] = index;
      target.opaque[at] = 1;
    }
  }
  return target;
}

/** A rectangle cut out of a picture; what lies outside the source is clear. */
export function crop(source: Picture, left: number, top: number, width: number, height: number): Picture {
  return paint(picture(width, height), (x, y) => {
    const sx = x + left;
    const sy = y + top;
    if (sx < 0 || sy < 0 || sx >= source.width || sy >= source.height) return undefined;
    const at = sy * source.width + sx;
    return source.opaque[at] ? source.pixels[at] : undefined;
  });
}

/** Lays one picture over another, its top left corner at the point. */
export function lay(target: Picture, source: Picture, left: number, top: number): void {
  for (let y = 0; y < source.height; y++) {
    for (let x = 0; x < source.width; x++) {
      const at = y * source.width + x;
      const tx = x + left;
      const ty = y + top;
      if (!source.opaque[at] || tx < 0 || ty < 0 || tx >= target.width || ty >= target.height) continue;
      target.pixels[ty * target.width + tx] = source.pixels[at] as number;
      target.opaque[ty * target.width + tx] = 1;
    }
  }
}
