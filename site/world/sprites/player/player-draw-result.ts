/** The report of a player's draw, for the frame's records and for scripts. */
import { DRAW_MODE, drawListActive, recordSprite } from "../../../drawing/drawlist.ts";
import { dccDirection } from "../directions.ts";
import { spriteMetrics } from "../sprite-metrics.ts";
import type { PlayerAnimation } from "./player-animation.ts";
import type { PlayerComposition } from "./player-composite.ts";
import type { PlayerFrameSelection } from "./player-frame.ts";

const BLANK_LAYER_DIRECTIONS = 16;

export function playerDrawResult(
  animation: PlayerAnimation,
  composition: PlayerComposition,
  facing: number,
  selection: PlayerFrameSelection,
) {
  const { cof, components, componentDirections: loadDirections } = animation;
  const { composed, componentDirectionKey: _, ...selected } = selection;
  const { frame } = selected;
  const drawn = animation.drawn.map(({ component, componentId, variant, path, blank = false }) => {
    const { directions = BLANK_LAYER_DIRECTIONS, framesPerDirection = cof.framesPerDirection } =
      components.get(componentId) ?? {};
    return {
      component,
      componentId,
      variant,
      path,
      blank,
      ...(blank && { blankFrames: framesPerDirection, blankDirection: dccDirection(facing, directions) }),
      // A cached animation serves every item with the same art, so the item is named by this draw.
      source: composition.source[componentId] ?? null,
      direction: dccDirection(facing, directions),
      directions,
      frame: Math.min(frame, framesPerDirection - 1),
      framesPerDirection,
    };
  });
  return {
    playerClass: animation.playerClass,
    classToken: animation.classToken,
    token: animation.token,
    ...selected,
    engineDirection: facing,
    directions: cof.directions,
    loadDirections,
    loadedComponents: [...components.keys()].sort((a, b) => a - b),
    components: components.size,
    width: composed.width,
    height: composed.height,
    xOffset: composed.xOffset,
    yOffset: composed.yOffset,
    opaque: spriteMetrics(composed, null, composed.opaque).opaque,
    weaponClass: animation.weaponClass,
    primaryWeaponId: composition.primaryWeaponId,
    handAssignments: composition.handAssignments,
    drawn,
  };
}

export type PlayerDrawResult = Readonly<ReturnType<typeof playerDrawResult>>;

/** Adds the layers to the draw log, if it is on: blank ones first, then in drawing order. */
export function logPlayerDraw(result: PlayerDrawResult, x: number, y: number): void {
  if (!drawListActive()) return;
  const rank = ({ componentId }: { componentId: number }) => result.layerDrawOrder.indexOf(componentId);
  for (const layer of result.drawn.toSorted((a, b) => rank(a) - rank(b))) {
    recordSprite({ ...layer, op: "unit", dir: result.engineDirection, x, y, mode: DRAW_MODE.opaque });
  }
}
