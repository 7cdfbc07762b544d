/** An act's palette and the tables derived from it, each read on first use. */
import { actPalettePath, clampAct, readActPl2 } from "../../drawing/act-palette.ts";
import { type Blender, createBlender } from "../../drawing/blender.ts";
import { type DatPalette, decodeDatPalette } from "../../formats/palette.ts";
import { PL2_BLENDS_END } from "../../formats/pl2.ts";
import { orNull } from "../../lib/errors.ts";
import { getOrCreate, onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { highlightMap } from "./unit-highlight.ts";

/** From 1 to 5; anything else counts as the nearest act. */
export type Act = number | null | undefined;

/** The palette in which each index shows the colour of the index that `indexMap` gives for it. */
export const remapPalette = (palette: DatPalette, indexMap: Uint8Array): DatPalette =>
  palette.map((_, at) => palette[indexMap[at >> 2]! * 4 + (at & 3)]!);

export interface ActColours {
  readonly palette: DatPalette;
  /** The remap of a hovered sprite, and the palette with that remap applied. */
  highlight(): { readonly indexMap: Uint8Array; readonly palette: DatPalette };
  /** Null if the act's blend tables are missing or cut short. */
  blender(): Blender | null;
}

/**
 * Returns a lookup of an act's colours, which throws if the palette can't be read. Highlights are computed from the
 * act's own palette unless another file is named.
 */
export function createActColours(read: ReadAsset, highlightFile?: string): (act: Act) => ActColours {
  const acts = new Map<number, ActColours>();

  function load(act: number): ActColours {
    const file = read(actPalettePath(act));
    const palette = decodeDatPalette(file);
    return {
      palette,
      highlight: onFirstUse(() => {
        const indexMap = highlightMap(highlightFile ? read(highlightFile) : file);
        return { indexMap, palette: remapPalette(palette, indexMap) };
      }),
      blender: onFirstUse(() => {
        const pl2 = orNull(() => readActPl2(read, act));
        return pl2 && pl2.length >= PL2_BLENDS_END ? createBlender(pl2, palette) : null;
      }),
    };
  }

  return (act) => getOrCreate(acts, clampAct(act), () => load(clampAct(act)));
}
