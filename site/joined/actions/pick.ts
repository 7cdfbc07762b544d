/**
 * What the pointer means at a point of the world. Clicks, highlights, name plates and the aim of fingers and
 * controllers all ask here, so that they agree.
 */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import { isDeadMonsterMode, isDeadPlayerMode, UNIT_TYPE } from "../../engine/values.ts";
import { chebyshev } from "../../lib/numbers.ts";
import type { Point, Xy } from "../../lib/scene.ts";
import type { JoinedWarp } from "../../online/protocol/scene.ts";
import { isOnGround } from "../item-view.ts";
import { type CorpseView, corpseLootable, PLAYER_DEAD } from "../realm-death.ts";
import { hostileUnitHoverHit, inCel, inUnitHoverBox, nativeDccHoverContains } from "../targets/hover-boxes.ts";
import { cheapest, squaredDistance } from "../targets/target-rules.ts";
import type { DrawnMonster, DrawnPlayer } from "../view/scene-record.ts";
import type { RealmInputScene } from "./input-scene.ts";

export type UnitPick =
  | { readonly kind: "monster"; readonly unit: DrawnMonster }
  | { readonly kind: "npc"; readonly unit: DrawnMonster }
  | { readonly kind: "ally"; readonly unit: DrawnMonster }
  | { readonly kind: "player"; readonly unit: DrawnPlayer; readonly hostile: boolean }
  | { readonly kind: "corpse"; readonly unit: CorpseView }
  | { readonly kind: "item"; readonly unit: ItemPresentation }
  | { readonly kind: "object"; readonly unit: ObjectPresentation }
  | { readonly kind: "warp"; readonly unit: JoinedWarp };

export type JoinedPick = UnitPick | { readonly kind: "ground" };

/** A unit as packets name it. */
export interface UnitRef {
  readonly type: number;
  readonly guid: number;
}

const LOCK_TYPE: Readonly<Record<UnitPick["kind"], number>> = Object.freeze({
  monster: UNIT_TYPE.monster,
  npc: UNIT_TYPE.monster,
  ally: UNIT_TYPE.monster,
  player: UNIT_TYPE.player,
  corpse: UNIT_TYPE.player,
  item: UNIT_TYPE.item,
  object: UNIT_TYPE.object,
  warp: UNIT_TYPE.tile,
});

export const refOf = ({ kind, unit }: UnitPick): UnitRef => ({
  type: LOCK_TYPE[kind],
  guid: "guid" in unit ? unit.guid : unit.id,
});

const isUnit = (pick: JoinedPick, { type, guid }: UnitRef): boolean =>
  pick.kind !== "ground" && LOCK_TYPE[pick.kind] === type && refOf(pick).guid === guid;

/** Whether it is a friend, a hireling or another harmless creature. */
export const isOwnSide = (pick: JoinedPick): boolean =>
  pick.kind === "ally" || (pick.kind === "player" && !pick.hostile);

/** Whether a click on it is a blow. */
export const isEnemy = (pick: JoinedPick): pick is UnitPick & ({ kind: "monster" } | { hostile: true }) =>
  pick.kind === "monster" || (pick.kind === "player" && pick.hostile);

/** Whether the right hand's skill is used on it, and not at the point. */
export const isSkillTarget = (pick: JoinedPick): pick is UnitPick => isEnemy(pick) || pick.kind === "npc";

/** Whether a left click only walks there. */
export const isWalkedTo = (pick: JoinedPick): pick is Extract<JoinedPick, { kind: "ground" | "ally" }> =>
  pick.kind === "ground" || pick.kind === "ally";

/** Everything that can be a target, by kind. */
const TARGETS = {
  monsters: (scene: RealmInputScene) =>
    scene.monsters.filter(({ mode }) => !isDeadMonsterMode(mode)).map((unit) => ({ kind: unit.kind, unit }) as const),
  players: ({ players, corpses, isFoe }: RealmInputScene) =>
    players
      .filter(({ guid }) => !corpses.some((corpse) => corpse.guid === guid))
      .map((unit) => ({ kind: "player", unit, hostile: isFoe(unit.guid) }) as const)
      .filter(({ unit, hostile }) => !hostile || !isDeadPlayerMode(unit.mode)),
  corpses: ({ corpses }: RealmInputScene) =>
    corpses
      .filter((corpse) => corpse.mode === PLAYER_DEAD && corpseLootable(corpse))
      .map((unit) => ({ kind: "corpse", unit }) as const),
  items: ({ items }: RealmInputScene) => items.filter(isOnGround).map((unit) => ({ kind: "item", unit }) as const),
  objects: ({ objects }: RealmInputScene) =>
    objects.filter(({ selectable }) => selectable).map((unit) => ({ kind: "object", unit }) as const),
  warps: ({ warps }: RealmInputScene) => warps.map((unit) => ({ kind: "warp", unit }) as const),
};

const allTargets = (scene: RealmInputScene): UnitPick[] =>
  Object.values(TARGETS).flatMap((list): UnitPick[] => list(scene));

/** Pixels around a world point in which an item or a corpse is picked. */
const PICK_BOX = Object.freeze({ side: 22, above: 40, below: 12 });

const middleOf = ({ anchorX, anchorY, cel }: DrawnMonster | DrawnPlayer): Xy =>
  cel
    ? { x: anchorX + cel.xOffset + cel.width / 2, y: anchorY + cel.yOffset + cel.height / 2 }
    : { x: anchorX, y: anchorY };

/**
 * A label lies over everything. Then comes what can be fought, talked to, taken, opened or entered, and one's own side
 * only where there is nothing else. Of several alike, one whose picture is at the point comes first, then the one whose
 * middle is nearest.
 */
export function pickAt(scene: RealmInputScene, px: number, py: number): JoinedPick {
  const off = ({ unit }: UnitPick) =>
    squaredDistance("anchorX" in unit ? middleOf(unit) : scene.toScreen(unit.x, unit.y), { x: px, y: py });
  const nearest = (picks: readonly UnitPick[]) => cheapest(picks, off);

  const isDrawnHere = ({ cel, anchorX, anchorY }: DrawnMonster | DrawnPlayer) =>
    cel !== null && inCel(px, py, cel, anchorX, anchorY);
  function bodyAt(bodies: readonly (UnitPick & { unit: DrawnMonster | DrawnPlayer })[]) {
    const hit = bodies.filter((body) => {
      const { drawn, anchorX, anchorY } = body.unit;
      return drawn && inUnitHoverBox(px - anchorX, py - anchorY, isEnemy(body));
    });
    return nearest(hit.filter(({ unit }) => isDrawnHere(unit))) ?? nearest(hit);
  }
  const onSpot = ({ unit }: UnitPick) => {
    const { x, y } = scene.toScreen(unit.x, unit.y);
    return Math.abs(px - x) <= PICK_BOX.side && py - y >= -PICK_BOX.above && py - y <= PICK_BOX.below;
  };
  const onCorpse = (pick: UnitPick & { kind: "corpse" }) => {
    const body = scene.players.find(({ guid }) => guid === pick.unit.guid);
    return onSpot(pick) || (body !== undefined && nativeDccHoverContains(px, py, body.cel, body.anchorX, body.anchorY));
  };

  const labelled = scene.labelAt?.(px, py);
  const monsters = TARGETS.monsters(scene);
  const players = TARGETS.players(scene);
  const object = () => {
    const unit = scene.objectAt(px, py);
    return unit && ({ kind: "object", unit } as const);
  };
  const warp = () => {
    const exit = scene.warpAt(px, py);
    return exit?.id === undefined ? null : ({ kind: "warp", unit: { ...exit, id: exit.id } } as const);
  };
  return (
    TARGETS.items(scene).find(({ unit }) => unit.id === labelled) ??
    bodyAt([...monsters, ...players].filter(isEnemy)) ??
    bodyAt(monsters.filter(({ kind }) => kind === "npc")) ??
    nearest([...TARGETS.corpses(scene).filter(onCorpse), ...TARGETS.items(scene).filter(onSpot)]) ??
    object() ??
    warp() ??
    bodyAt([...monsters, ...players].filter(isOwnSide)) ?? { kind: "ground" }
  );
}

/** A dead monster is no target, but a few skills need one. */
export function deadMonsterAt({ monsters }: RealmInputScene, px: number, py: number): UnitPick | null {
  const here = monsters.filter(
    ({ mode, drawn, cel, anchorX, anchorY }) =>
      drawn && isDeadMonsterMode(mode) && hostileUnitHoverHit(px - anchorX, py - anchorY, cel),
  );
  const unit = cheapest(here, (monster) => squaredDistance(middleOf(monster), { x: px, y: py }));
  return unit && { kind: "monster", unit };
}

/** Looks a unit up again; null when it is gone or no longer a target. */
export const findUnit = (scene: RealmInputScene, unit: UnitRef): UnitPick | null =>
  allTargets(scene).find((pick) => isUnit(pick, unit)) ?? null;

/** How far the interact key reaches, in subtiles. */
const INTERACT_RANGE = 7;

/** The target of the interact key: the nearest townsperson in range, or else the nearest object. */
export function nearestInteractive(scene: RealmInputScene): UnitPick | undefined {
  const distance = ({ unit }: UnitPick) => chebyshev(unit, scene.player);
  const nearest = (picks: UnitPick[]) =>
    picks
      .filter((pick) => distance(pick) <= INTERACT_RANGE)
      .sort((a, b) => distance(a) - distance(b) || refOf(a).guid - refOf(b).guid)[0];
  return nearest(TARGETS.monsters(scene).filter(({ kind }) => kind === "npc")) ?? nearest(TARGETS.objects(scene));
}

/** From a unit's anchor to its feet, body and head. In a pack the anchor alone often means a neighbour. */
export const AIM_OFFSETS = [
  [0, 0],
  [-2, -32],
  [0, -16],
  [-2, -56],
  [-2, -8],
] as const;

export interface ClickTarget extends Xy {
  readonly kind: Exclude<UnitPick["kind"], "ally">;
  readonly id: number;
  /** The canvas point to click. */
  readonly screen: Point;
}

function anchorOf(scene: RealmInputScene, { kind, unit }: UnitPick): Xy {
  if (kind !== "warp") return "anchorX" in unit ? { x: unit.anchorX, y: unit.anchorY } : scene.toScreen(unit.x, unit.y);
  const { originX, originY, select } = unit;
  const { x, y } = scene.toScreen(originX, originY);
  return select
    ? { x: Math.round(x + select.x + select.dx / 2), y: Math.round(y + select.y + select.dy / 2) }
    : { x, y };
}

/** What a click can act on near the hero, except what is covered by something else at all points. */
export const clickTargets = (scene: RealmInputScene, range: number): ClickTarget[] =>
  allTargets(scene).flatMap((target) => {
    const { kind, unit } = target;
    if (kind === "ally" || squaredDistance(unit, scene.player) > range ** 2) return [];
    const ref = refOf(target);
    const anchor = anchorOf(scene, target);
    const points = AIM_OFFSETS.map(([dx, dy]): Point => [anchor.x + dx, anchor.y + dy]);
    const screen = points.find(([px, py]) => isUnit(pickAt(scene, px, py), ref));
    return screen ? { kind, id: ref.guid, x: unit.x, y: unit.y, screen } : [];
  });
