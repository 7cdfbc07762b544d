/** The report of a monster's draw, for the frame's records, the pointer's hit test and scripts. */
import { DRAW_MODE, drawListActive, recordSprite } from "../../../drawing/drawlist.ts";
import { dccDirection } from "../directions.ts";
import { pictureReport } from "../sprite-metrics.ts";
import { type DrawnMonster, type LoadedMonster, monsterLayerName } from "./monster-animation.ts";

export function monsterDrawResult(actor: DrawnMonster, animation: LoadedMonster, frame: number, highlight: boolean) {
  const { cof } = animation;
  return {
    id: actor.id,
    classId: actor.classId,
    code: actor.code,
    token: animation.token,
    direction: dccDirection(actor.direction, cof.directions),
    engineDirection: actor.direction,
    cofDirection: animation.cofDirection,
    directions: cof.directions,
    frame,
    frames: cof.framesPerDirection,
    components: animation.components.size,
    componentDirections: animation.componentDirections,
    drawnComponents: animation.drawnComponents,
    ...pictureReport(animation.composed(frame)),
    animBox: animation.animBox,
    mode: highlight ? DRAW_MODE.highlighted : DRAW_MODE.opaque,
  };
}

export type MonsterDrawResult = Readonly<ReturnType<typeof monsterDrawResult>>;

/** Adds the layers to the draw log, if it is on. */
export function logMonsterDraw(
  actor: DrawnMonster,
  { cof, components, token }: LoadedMonster,
  { frame, frames, mode }: MonsterDrawResult,
  x: number,
  y: number,
): void {
  if (!drawListActive()) return;
  for (const record of cof.layerRecords) {
    const path = components.has(record.component) && monsterLayerName(actor, token, record)?.toLowerCase();
    if (path)
      recordSprite({ op: "unit", path, frame, frames, uid: `1,${actor.id}`, dir: actor.direction, token, x, y, mode });
  }
}
