/** Turns the frame's snapshot into the list of sprites that the terrain pass draws among the walls. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { JoinedObject } from "../../engine/parsers/realm-objects.ts";
import type { OverlayEffect, SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { ITEM_MODE, ITEM_PAGE, UNIT_TYPE } from "../../engine/values.ts";
import type { HoverTarget } from "../../hud/hover-target.ts";
import type { PlayerRenderSource } from "../../joined/realm-player-state.ts";
import type { JoinedEntity } from "../../joined/view/realm-client-view.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { isHoveredMissile } from "../../world/sprites/missile-renderer.ts";
import { unitAnchor } from "../../world/sprites/unit-anchor.ts";
import { unitInView } from "../../world/sprites/unit-view-cull.ts";
import { drawCorpse, drawOtherPlayer, heroSprite } from "./player-sprites.ts";
import { drawDot, type FrameSprite, tryDraw } from "./sprite.ts";
import type { Stage, WorldFrame } from "./stage.ts";
import { drawUnitOverlays } from "./unit-overlays.ts";

/** Units, objects, ground items, and the hero last. */
export function worldSprites(stage: Stage, frame: WorldFrame, hero: PlayerRenderSource): FrameSprite[] {
  const { entities, objects, items } = frame.snapshot;
  const sprites: FrameSprite[] = [];
  for (const entity of entities) {
    const sprite = entitySprite(stage, frame, entity);
    if (sprite) sprites.push(sprite);
  }
  for (const object of objects) sprites.push(objectSprite(stage, frame, object));
  for (const item of items) if (isDrawnOnGround(item)) sprites.push(itemSprite(stage, frame, item));
  sprites.push(heroSprite(stage, frame, hero));
  return sprites;
}

export const isDrawnOnGround = ({ mode, invPage }: ItemPresentation) =>
  (mode === ITEM_MODE.ground || mode === ITEM_MODE.dropping) && invPage === ITEM_PAGE.none;

const isHovered = ({ hovered }: WorldFrame, kind: HoverTarget["kind"], id: number) =>
  hovered?.kind === kind && hovered.id === id;

/** The engine lists these among its units, but they are drawn from lists of their own or with the terrain. */
const DRAWN_ELSEWHERE: ReadonlySet<string> = new Set(["item", "object", "tile"]);

/** Null for what is drawn elsewhere, and for a monster or a player far outside the view. */
function entitySprite(stage: Stage, frame: WorldFrame, entity: JoinedEntity): FrameSprite | null {
  const { kind, id, playerRender } = entity;
  if (DRAWN_ELSEWHERE.has(kind) || (kind === "player" && id === frame.snapshot.playerId)) return null;
  const [x, y] = frame.proj(...unitAnchor(entity));
  const sprite = (type: number, pass: string, draw: () => void): FrameSprite => ({
    id,
    u: [type, entity.classId, entity.mode],
    wx: entity.x,
    wy: entity.y,
    px: entity.preciseX,
    py: entity.preciseY,
    depth: y,
    pass,
    draw,
  });
  if (kind === "missile") return sprite(UNIT_TYPE.missile, "missile", () => drawMissile(stage, frame, entity, x, y));
  if (kind === "player" && !playerRender) {
    return sprite(UNIT_TYPE.player, "player-corpse", () => drawCorpse(stage, frame, entity, x, y));
  }
  if (!unitInView(x, y, frame.w, frame.h)) return null;
  return playerRender
    ? sprite(UNIT_TYPE.player, "other-player", () => drawOtherPlayer(stage, frame, entity, playerRender, x, y))
    : sprite(UNIT_TYPE.monster, "monster", () => drawMonster(stage, frame, entity, x, y));
}

function drawMissile(stage: Stage, frame: WorldFrame, entity: SnapshotEntity, x: number, y: number): void {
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

const NO_EFFECTS: readonly OverlayEffect[] = [];
const HOSTILE_DOT = { radius: 5, colour: "#b33b2e" } as const;
const NEUTRAL_DOT = { radius: 5, colour: "#958968" } as const;

/** Monsters, townspeople and hirelings. */
function drawMonster(stage: Stage, frame: WorldFrame, unit: SnapshotEntity, x: number, y: number): void {
  const { id, classId, mode, animation, overlay, stateOverlays = NO_EFFECTS } = unit;
  const effects = overlay ? [...stateOverlays, overlay] : stateOverlays;
  const { monsterRenderer } = stage.chrome;
  drawUnitOverlays(stage, frame, x, y, effects, "behind");
  const colouring = { act: frame.snapshot.act, highlight: isHovered(frame, "unit", id) };
  const body = animation && tryDraw(() => monsterRenderer?.draw(frame.ctx, x, y, animation, colouring));
  drawUnitOverlays(stage, frame, x, y, effects, "in front");
  if (body) monsterRenderer?.warm(animation);
  const anchorX = Math.round(x);
  const anchorY = Math.round(y);
  if (unit.speechPending) {
    const began = perfT0();
    const { tick, act } = frame.snapshot;
    const balloon = stage.chrome.npcSpeechAlertRenderer?.draw(frame.ctx, x, y, tick, act);
    if (balloon?.drawn) stage.frame.npcAlertEvidence.push({ id, classId, anchorX, anchorY, tick, ...balloon });
    perfT("units-npc-speech", began);
  }
  if (!animation) drawDot(frame.ctx, x, y, unit.hostile ? HOSTILE_DOT : NEUTRAL_DOT);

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

function objectSprite(stage: Stage, frame: WorldFrame, object: ObjectPresentation): FrameSprite {
  const [x, y] = frame.projStatic(object.x, object.y);
  return {
    id: object.id,
    u: [UNIT_TYPE.object, object.classId, object.mode],
    wx: object.x,
    wy: object.y,
    depth: y,
    pass: "object",
    draw: () => drawObject(stage, frame, object, x, y),
  };
}

function drawObject(stage: Stage, frame: WorldFrame, object: ObjectPresentation, x: number, y: number): void {
  const effects = objectEffects(stage, object);
  const colouring = { act: frame.snapshot.act, highlight: isHovered(frame, "object", object.id) };
  drawUnitOverlays(stage, frame, x, y, effects, "behind");
  const body = tryDraw(() => stage.chrome.objectRenderer?.draw(frame.ctx, x, y, object, colouring));
  drawUnitOverlays(stage, frame, x, y, effects, "in front");
  if (body)
    stage.frame.objectDrawEvidence.push({
      object,
      body,
      highlight: colouring.highlight,
      x: Math.round(x),
      y: Math.round(y),
    });
}

/** A joined game's objects can carry overlays, such as a shrine's sign. */
function objectEffects({ chrome }: Stage, { overlays, overlayAges }: Partial<JoinedObject>): readonly OverlayEffect[] {
  if (!overlays?.length) return NO_EFFECTS;
  return overlays.flatMap((row, i) => chrome.stateFx?.loop(row, overlayAges?.[i] ?? 0) ?? []);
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
