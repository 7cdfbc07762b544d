/** Picks what a loaded player animation shows of a state: the frame, and of each layer the block for the facing. */
import { type CofComposition, composeCofFrame } from "../../../formats/cof.ts";
import { cofDirection, dccDirection } from "../directions.ts";
import type { PlayerAnimation } from "./player-animation.ts";
import { animationFrame, type PlayerFigure } from "./player-state.ts";

export interface PlayerFrameSelection {
  /** The direction block of a layer with as many directions as the layout. */
  readonly direction: number;
  /** The row of the layout's layer order. */
  readonly cofDirection: number;
  readonly frame: number;
  readonly cofPriority: readonly number[];
  /** The same without the layers that have no art. */
  readonly layerDrawOrder: readonly number[];
  readonly componentDirections: Readonly<Record<number, number>>;
  readonly componentDirectionKey: string;
  readonly composed: CofComposition;
}

export function selectPlayerFrame(
  { cof, components }: Pick<PlayerAnimation, "cof" | "components">,
  state: Pick<PlayerFigure, "direction" | "framePrecise" | "tick">,
): PlayerFrameSelection {
  const facing = state.direction ?? 0;
  const row = cofDirection(facing, cof.directions);
  const frame = animationFrame(cof, state);
  const cofPriority = cof.priority[row]?.[frame] ?? [];
  const blocks = [...components]
    .sort(([a], [b]) => a - b)
    .map(([component, art]) => [component, dccDirection(facing, art.directions)] as const);
  const componentDirections = Object.fromEntries(blocks);
  const componentDirectionKey = blocks.map((pair) => pair.join(".")).join(",");
  return {
    direction: dccDirection(facing, cof.directions),
    cofDirection: row,
    frame,
    cofPriority,
    layerDrawOrder: cofPriority.filter((component) => components.has(component)),
    componentDirections,
    componentDirectionKey,
    composed: composeCofFrame(cof, row, frame, components, componentDirections, componentDirectionKey),
  };
}

/** Names the picture of a frame. The page doesn't call it: the renderer finds its pictures by their identity. */
export const playerRasterCacheKey = ({
  classToken,
  token,
  weaponClass,
  drawn,
  cofDirection,
  componentDirectionKey,
  direction,
  frame,
  act,
}: Pick<PlayerAnimation, "classToken" | "token" | "weaponClass" | "drawn"> &
  Omit<PlayerFrameSelection, "composed"> & { readonly act: number }): string => {
  const variants = drawn.map(({ variant }) => variant).join(",");
  const directions = componentDirectionKey || direction;
  return [classToken, token, weaponClass, variants, cofDirection, directions, frame, act].join(":");
};
