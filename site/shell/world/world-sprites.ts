/** Turns the frame's snapshot into the list of sprites that the terrain pass draws among the walls. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { JoinedObject } from "../../engine/parsers/realm-objects.ts";
import type { OverlayEffect, SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { ITEM_MODE, UNIT_TYPE } from "../../engine/values.ts";
import type { HoverTarget } from "../../hud/hover-target.ts";
import type { PlayerRenderSource } from "../../joined/realm-player-state.ts";
import { isGroundItem } from "../../joined/targets/hover-boxes.ts";
import type { JoinedEntity } from "../../joined/view/realm-client-view.ts";
import type { Point } from "../../lib/scene.ts";
import { isHoveredMissile } from "../../world/sprites/missile-renderer.ts";
import { type AnchoredUnit, unitAnchor } from "../../world/sprites/unit-anchor.ts";
import { unitInView } from "../../world/sprites/unit-view-cull.ts";
import type { FrameSprite, Stage, WorldFrame } from "./draw-types.ts";
import { tryDraw } from "./missing-art.ts";
import { drawMonster } from "./monster-and-person-sprites.ts";
import { drawCorpse, drawOtherPlayer, heroSprite } from "./player-sprites.ts";
import { drawAmongOverlays } from "./unit-overlays.ts";

/** Units, objects, ground items, and the hero last. */
export function worldSprites(stage: Stage, frame: WorldFrame, hero: PlayerRenderSource): FrameSprite[] {
  const { entities, objects, items } = frame.snapshot;
  const sprites: FrameSprite[] = [];
  for (const entity of entities) {
    const sprite = entitySprite(stage, frame, entity);
    if (sprite) sprites.push(sprite);
  }
  for (const object of objects) sprites.push(objectSprite(stage, frame, object));
  for (const item of items) if (isGroundItem(item)) sprites.push(itemSprite(stage, frame, item));
  sprites.push(heroSprite(stage, frame, hero));
  return sprites;
}

const isHovered = ({ hovered }: WorldFrame, kind: HoverTarget["kind"], id: number) =>
  hovered?.kind === kind && hovered.id === id;

/** The engine lists these among its units, but they are drawn from lists of their own or with the terrain. */
const DRAWN_ELSEWHERE: ReadonlySet<string> = new Set(["item", "object", "tile"]);

type Unit = AnchoredUnit & Pick<SnapshotEntity, "id" | "classId" | "mode">;

const unitSprite = (type: number, unit: Unit, anchor: Point, pass: string, draw: () => void): FrameSprite => ({
  id: unit.id,
  u: [type, unit.classId, unit.mode],
  wx: unit.x,
  wy: unit.y,
  px: unit.preciseX,
  py: unit.preciseY,
  depth: anchor[1],
  pass,
  draw,
});

/** Null for what is drawn elsewhere, and for a monster or a player far outside the view. */
function entitySprite(stage: Stage, frame: WorldFrame, entity: JoinedEntity): FrameSprite | null {
  const { kind, id, playerRender } = entity;
  if (DRAWN_ELSEWHERE.has(kind) || (kind === "player" && id === frame.snapshot.playerId)) return null;
  const anchor = frame.proj(...unitAnchor(entity));
  const sprite = (type: number, pass: string, draw: () => void) => unitSprite(type, entity, anchor, pass, draw);
  if (kind === "missile") return sprite(UNIT_TYPE.missile, "missile", () => drawMissile(stage, frame, entity, anchor));
  if (kind === "player" && !playerRender) {
    return sprite(UNIT_TYPE.player, "player-corpse", () => drawCorpse(stage, frame, entity, anchor));
  }
  if (!unitInView(...anchor, frame.w, frame.h)) return null;
  return playerRender
    ? sprite(UNIT_TYPE.player, "other-player", () => drawOtherPlayer(stage, frame, entity, playerRender, anchor))
    : sprite(UNIT_TYPE.monster, "monster", () =>
        drawMonster(stage, frame, entity, anchor, isHovered(frame, "unit", id)),
      );
}

function drawMissile(stage: Stage, frame: WorldFrame, entity: SnapshotEntity, [x, y]: Point): void {
  const { id, classId, mode, missile, hasDynamicPath } = entity;
  const { ctx, snapshot, hovered } = frame;
  const note = (result: object) =>
    stage.frame.missileEvidence.push({
      ...result,
      id,
      classId,
      mode,
      hasDynamicPath,
      x: Math.round(x),
      y: Math.round(y),
    });
  if (!missile) {
    note({ drawn: false, missingAnimation: true });
    return;
  }
  const { direction, framePrecise, trans } = missile;
  try {
    const drawn = stage.chrome.missileRenderer?.draw(ctx, x, y, {
      classId,
      direction,
      frame: framePrecise >>> 8,
      trans,
      act: snapshot.act,
      hovered: isHoveredMissile(hovered, id),
    });
    note({ ...drawn, drawn: Boolean(drawn), nativeDirection: direction });
  } catch (error) {
    note({ drawn: false, error: String(error) });
  }
}

function objectSprite(stage: Stage, frame: WorldFrame, object: ObjectPresentation): FrameSprite {
  const anchor = frame.projStatic(object.x, object.y);
  return unitSprite(UNIT_TYPE.object, object, anchor, "object", () => drawObject(stage, frame, object, anchor));
}

function drawObject(stage: Stage, frame: WorldFrame, object: ObjectPresentation, anchor: Point): void {
  const highlight = isHovered(frame, "object", object.id);
  const { act } = frame.snapshot;
  const drawBody = () => tryDraw(() => stage.chrome.objectRenderer?.draw(frame.ctx, ...anchor, object, act, highlight));
  const body = drawAmongOverlays(stage, frame, anchor, objectEffects(stage, object), drawBody);
  const [x, y] = anchor.map(Math.round) as [number, number];
  if (body) stage.frame.objectDrawEvidence.push({ object, body, highlight, x, y });
}

/** A joined game's objects can carry overlays, such as a shrine's sign. */
function objectEffects({ chrome }: Stage, { overlays, overlayAges }: Partial<JoinedObject>): readonly OverlayEffect[] {
  return overlays?.flatMap((row, i) => chrome.stateFx?.loop(row, overlayAges?.[i] ?? 0) ?? []) ?? [];
}

function itemSprite({ chrome }: Stage, frame: WorldFrame, item: ItemPresentation): FrameSprite {
  const [x, y] = frame.projStatic(item.x, item.y);
  return {
    id: item.id,
    u: [UNIT_TYPE.item, item.classId, ITEM_MODE.ground],
    mode: item.mode,
    wx: item.x,
    wy: item.y,
    depth: y,
    pass: "item",
    draw: () => tryDraw(() => chrome.itemRenderer?.draw(frame.ctx, x, y, item, isHovered(frame, "item", item.id))),
  };
}
