/** One mode of a player, monster or object, seen from one side: a COF layout and the art of its layers. */
import { DRAW_MODE } from "../../drawing/drawlist.ts";
import {
  type Cof,
  type CofComposition,
  type CofLayer,
  cofLayerRecord,
  composeCofFrame,
  type LayerFrame,
} from "../../formats/cof.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { Layer } from "./sprite-files.ts";

/** The names of the layers in file names, by component number: head, torso, legs, arms, hands, shield, specials. */
export const COMPONENT: readonly string[] = "HD TR LG RA LA RH LH SH S1 S2 S3 S4 S5 S6 S7 S8".split(" ");

/** The modes of falling and of lying dead, for players and monsters alike. */
export const isDeathToken = (token: string): boolean => token === "DT" || token === "DD";

export const isBlendMode = (mode: number): boolean => mode === DRAW_MODE.add || mode === DRAW_MODE.multiply;

export const layerDrawMode = ({ transparent, drawEffect }: CofLayer): number =>
  transparent && isBlendMode(drawEffect) ? drawEffect : DRAW_MODE.opaque;

/** One layer's picture in one frame. */
export interface FrameLayer {
  readonly record: CofLayer;
  readonly plane: LayerFrame;
}

/** Whether a monster's layers, or an object's, are drawn one by one because some of them blend. */
export const monsterCofHasLayerBlend = ({ layerRecords }: Pick<Cof, "layerRecords">): boolean =>
  layerRecords.some((record) => layerDrawMode(record) !== DRAW_MODE.opaque);

export function layeredAnimation(cof: Cof, cofDirection: number, loaded: ReadonlyMap<number, Layer>) {
  const components = new Map([...loaded].map(([component, { art }]) => [component, art]));
  const componentDirections = Object.fromEntries([...loaded].map(([component, { block }]) => [component, block]));
  const compositions = new Map<number, CofComposition>();
  const frameLayers: (readonly FrameLayer[])[] = [];

  const findLayers = (frame: number) =>
    (cof.priority[cofDirection]?.[frame] ?? []).flatMap((component): FrameLayer[] => {
      const layer = loaded.get(component);
      const record = cofLayerRecord(cof, component);
      if (!layer || !record) return [];
      // A layer with fewer directions or frames than the layout holds its last one.
      const { art, block } = layer;
      const frames = art.directionRecords[Math.min(block, art.directions - 1)]?.frames;
      const plane = frames?.[Math.min(frame, art.framesPerDirection - 1)];
      return plane && plane.indexed.length > 0 ? [{ record, plane }] : [];
    });

  return {
    cof,
    /** The row of the COF's layer order. */
    cofDirection,
    /** By component number, as is the direction block that is drawn from each. */
    components,
    componentDirections,
    /** The layout has a blended layer, so the unit can't be drawn as one picture. */
    blends: monsterCofHasLayerBlend(cof),
    /** All layers of a frame as one picture. */
    composed: (frame: number): CofComposition =>
      getOrCreate(compositions, frame, () =>
        composeCofFrame(cof, cofDirection, frame, components, componentDirections),
      ),
    /** The layers of a frame that have pixels, in drawing order. */
    layers(frame: number): readonly FrameLayer[] {
      frameLayers[frame] ??= findLayers(frame);
      return frameLayers[frame];
    },
  };
}

export type LayeredAnimation = ReturnType<typeof layeredAnimation>;
