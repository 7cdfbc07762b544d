/** The sprites of the hero, of other players and of players' corpses. */
import type { SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { PLAYER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import type { PlayerRenderSource, PlayerRenderState } from "../../joined/realm-player-state.ts";
import type { JoinedEntity } from "../../joined/view/realm-client-view.ts";
import { getOrCreate } from "../../lib/memo.ts";
import { FileOnItsWay } from "../../lib/read-asset.ts";
import type { Point } from "../../lib/scene.ts";
import type { PlayerRenderer } from "../../world/sprites/player/player-renderer.ts";
import { UNIT_CENTRE_Y } from "../../world/terrain/projection.ts";
import type { FrameSprite, Stage, WorldFrame } from "./draw-types.ts";
import { drawDot, tryDraw } from "./missing-art.ts";
import { drawAmongOverlays, effectsOn } from "./unit-overlays.ts";

/** The camera follows the hero, so he is always at the view's centre. */
export function heroSprite(stage: Stage, frame: WorldFrame, hero: PlayerRenderSource): FrameSprite {
  const y = frame.h / 2 + UNIT_CENTRE_Y;
  return {
    id: frame.snapshot.playerId,
    u: [UNIT_TYPE.player, hero.classId ?? 0, 0],
    wx: hero.x,
    wy: hero.y,
    depth: y,
    pass: "player",
    draw: () => drawPlayer(stage, frame, hero, [frame.centreX, y]),
  };
}

function drawPlayer(stage: Stage, frame: WorldFrame, hero: PlayerRenderSource, anchor: Point): void {
  const { renderState: state } = hero;
  if (!state) return;
  if (!stage.chrome.playerRenderer) {
    drawDot(frame.ctx, anchor, "hero");
    return;
  }
  const id = frame.snapshot.playerId;
  stage.frame.playerRenderError = drawAmongOverlays(stage, frame, anchor, stage.frame.heroFx, () => {
    const { error } = drawBody(stage, frame, id, anchor, state);
    // A server may dress the hero in an item that the page's tables don't know. Bare is better than invisible.
    if (error === "" || hero.source !== "realm" || state.form) return error;
    const bare = drawBody(stage, frame, id, anchor, { ...state, items: [], weaponClass: "hth" });
    return bare.error === "" ? error : `${error} / bare: ${bare.error}`;
  });
}

/** What each player showed last, by his id. */
const lastShown = new WeakMap<PlayerRenderer, Map<number, PlayerRenderState>>();

/**
 * Draws a player, or the monster that he has turned into. While a picture of what he does now is on its way, he shows
 * what he showed last. Returns the renderer's record, or why it failed.
 */
function drawBody({ chrome }: Stage, { ctx }: WorldFrame, id: number, [x, y]: Point, state: PlayerRenderState) {
  const { monsterRenderer, playerRenderer } = chrome;
  if (!playerRenderer) return { evidence: null, error: "" };
  const shown = getOrCreate(lastShown, playerRenderer, () => new Map());
  const draw = (state: PlayerRenderState) =>
    state.form && monsterRenderer
      ? monsterRenderer.draw(ctx, x, y, state.form, state.act)
      : playerRenderer.draw(ctx, x, y, state);
  try {
    const evidence = draw(state);
    // A monster's form whose picture hasn't come is no error: nothing was drawn.
    if (evidence !== null) {
      shown.set(id, state);
      return { evidence, error: "" };
    }
  } catch (error) {
    if (!(error instanceof FileOnItsWay)) return { evidence: null, error: String(error) };
  }
  const last = shown.get(id);
  return { evidence: last ? tryDraw(() => draw(last) ?? undefined) : null, error: "" };
}

export function drawOtherPlayer(
  stage: Stage,
  frame: WorldFrame,
  player: JoinedEntity,
  state: PlayerRenderState,
  anchor: Point,
): void {
  const draw = () => drawBody(stage, frame, player.id, anchor, state);
  const { evidence, error } = drawAmongOverlays(stage, frame, anchor, effectsOn(player), draw);
  if (error !== "" && error !== stage.frame.playerRenderError) {
    console.warn("realm player sprite failed:", error);
    stage.frame.playerRenderError = error;
  }
  if (state.mode === PLAYER_MODE.DD) stage.frame.corpseEvidence = corpseRecord(player, anchor, { evidence, error });
  stage.joined.realmSceneEvidence?.players.push({
    guid: player.id,
    name: player.name ?? "",
    classId: player.classId,
    x: player.x,
    y: player.y,
    mode: state.mode,
    direction: state.direction ?? 0,
    framePrecise: state.framePrecise ?? null,
    frameCountPrecise: state.frameCountPrecise ?? null,
    motionActive: state.framePrecise !== undefined,
    selected: false,
    clientRoomLevel: player.clientRoomLevel ?? 0,
    anchorX: Math.round(anchor[0]),
    anchorY: Math.round(anchor[1]),
    drawn: evidence !== null,
    cel: evidence,
    evidence,
    error,
  });
}

export function drawCorpse(stage: Stage, { ctx, snapshot }: WorldFrame, corpse: SnapshotEntity, anchor: Point): void {
  const { classId: playerClass, mode, direction = 0 } = corpse;
  const { tick, act } = snapshot;
  try {
    const look = { playerClass, mode, direction, tick, act };
    const evidence = stage.chrome.corpseRenderer?.draw(ctx, ...anchor, look) ?? null;
    stage.frame.corpseEvidence = corpseRecord(corpse, anchor, { evidence });
  } catch (error) {
    stage.frame.corpseEvidence = { error: String(error) };
  }
}

const corpseRecord = ({ id, classId, mode, direction = 0 }: SnapshotEntity, [x, y]: Point, result: object) => ({
  id,
  classId,
  mode,
  engineDirection: direction,
  x: Math.round(x),
  y: Math.round(y),
  ...result,
});
