/** The sprites of monsters, townspeople and hirelings. */
import type { SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import type { Point } from "../../lib/scene.ts";
import type { Stage, WorldFrame } from "./draw-types.ts";
import { drawDot, tryDraw } from "./missing-art.ts";
import { drawAmongOverlays, effectsOn } from "./unit-overlays.ts";

export function drawMonster(
  stage: Stage,
  frame: WorldFrame,
  unit: SnapshotEntity,
  anchor: Point,
  highlight: boolean,
): void {
  const { id, classId, mode, animation } = unit;
  const { monsterRenderer } = stage.chrome;
  const { tick, act } = frame.snapshot;
  const drawBody = () =>
    animation && tryDraw(() => monsterRenderer?.draw(frame.ctx, ...anchor, animation, act, highlight));
  const body = drawAmongOverlays(stage, frame, anchor, effectsOn(unit), drawBody);
  if (body && animation) monsterRenderer?.warm(animation);
  const [anchorX, anchorY] = [Math.round(anchor[0]), Math.round(anchor[1])];
  if (unit.speechPending) {
    const began = perfT0();
    const balloon = stage.chrome.npcSpeechAlertRenderer?.draw(frame.ctx, ...anchor, tick, act);
    if (balloon?.drawn) stage.frame.npcAlertEvidence.push({ id, classId, anchorX, anchorY, tick, ...balloon });
    perfT("units-npc-speech", began);
  }
  if (!animation) drawDot(frame.ctx, anchor, unit.hostile ? "hostile" : "neutral");

  stage.frame.unitDrawEvidence.push({
    id,
    classId,
    x: anchorX,
    y: anchorY,
    celXOffset: body?.xOffset ?? null,
    celYOffset: body?.yOffset ?? null,
    celWidth: body?.width ?? null,
    celHeight: body?.height ?? null,
    animation,
    body,
  });
  if (!frame.realmWorld) return;
  stage.joined.realmSceneEvidence?.monsters.push({
    guid: id,
    classId,
    kind: unit.hostile ? "monster" : unit.npc ? "npc" : "ally",
    code: animation?.code ?? null,
    mode,
    x: unit.x,
    y: unit.y,
    anchorX,
    anchorY,
    drawn: body !== null,
    cel: body,
    evidence: body,
  });
}
