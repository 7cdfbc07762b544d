/** The scene that a joined game's clicks act on, and what lies under a point of it. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { SessionWarp } from "../../engine/parsers/session-world.ts";
import { ITEM_MODE, isDeadMonsterMode, UNIT_TYPE } from "../../engine/values.ts";
import { chebyshev } from "../../lib/numbers.ts";
import type { Xy } from "../../lib/scene.ts";
import type { RealmWarp } from "../../online/protocol/scene.ts";
import type { BeltScene } from "../belt-and-hotkeys.ts";
import { type CorpseView, corpseLootable, PLAYER_DEAD } from "../realm-death.ts";
import type { DrawnMonster, DrawnPlayer } from "../view/scene-record.ts";

/** Positions are world subtiles; `px` and `py` are canvas pixels. */
export interface RealmInputScene extends BeltScene {
  readonly player: Xy;
  /** The monsters, townspeople and other players as they were last drawn. */
  readonly monsters: readonly DrawnMonster[];
  readonly players: readonly DrawnPlayer[];
  readonly corpses: readonly CorpseView[];
  /** The id of the ground item whose label is at the canvas point, while labels are shown. */
  readonly labelAt?: (px: number, py: number) => number | undefined;
  readonly objects: readonly ObjectPresentation[];
  readonly items: readonly ItemPresentation[];
  readonly warps: readonly RealmWarp[];
  /** The run toggle. */
  readonly run: boolean;
  warpAt(px: number, py: number): SessionWarp | null;
  /** Picks by the drawn box; without it objects are picked by their position. */
  readonly objectAt: ((px: number, py: number) => ObjectPresentation | null) | null;
  isNpc(classId: number): boolean;
  /** Whether an offset from a unit's anchor lies on the unit. */
  hoverBox(dx: number, dy: number): boolean;
  toScreen(x: number, y: number): Xy;
  pointerWorld(px: number, py: number): Xy;
  /** The code of the item on the cursor, 0 for none. */
  cursorCode(): number;
}

export type UnitPick =
  | { readonly kind: "monster" | "npc"; readonly unit: DrawnMonster }
  | { readonly kind: "player"; readonly unit: DrawnPlayer }
  | { readonly kind: "corpse"; readonly unit: CorpseView }
  | { readonly kind: "item"; readonly unit: ItemPresentation }
  | { readonly kind: "object"; readonly unit: ObjectPresentation }
  | { readonly kind: "warp"; readonly unit: RealmWarp };

export type RealmPick = UnitPick | { readonly kind: "ground" };

/** A unit as packets name it. */
export interface UnitRef {
  readonly type: number;
  readonly guid: number;
}

const LOCK_TYPE: Readonly<Record<UnitPick["kind"], number>> = Object.freeze({
  monster: UNIT_TYPE.monster,
  npc: UNIT_TYPE.monster,
  player: UNIT_TYPE.player,
  corpse: UNIT_TYPE.player,
  item: UNIT_TYPE.item,
  object: UNIT_TYPE.object,
  warp: UNIT_TYPE.tile,
});

/** Pixels around a world point in which a corpse, an item or an object is picked. */
const PICK_BOX = Object.freeze({ side: 22, above: 40, below: 12 });
/** How far the interact key reaches, in subtiles. */
const INTERACT_RANGE = 7;

export const refOf = ({ kind, unit }: UnitPick): UnitRef => ({
  type: LOCK_TYPE[kind],
  guid: "guid" in unit ? unit.guid : unit.id,
});

/** Everything that can be a target, by kind. */
const TARGETS = {
  monsters: (scene: RealmInputScene) =>
    scene.monsters
      .filter(({ mode }) => !isDeadMonsterMode(mode))
      .map((unit) => ({ kind: scene.isNpc(unit.classId) ? "npc" : "monster", unit }) as const),
  players: ({ players, corpses }: RealmInputScene) =>
    players
      .filter(({ guid }) => !corpses.some((corpse) => corpse.guid === guid))
      .map((unit) => ({ kind: "player", unit }) as const),
  corpses: ({ corpses }: RealmInputScene) =>
    corpses
      .filter((corpse) => corpse.mode === PLAYER_DEAD && corpseLootable(corpse))
      .map((unit) => ({ kind: "corpse", unit }) as const),
  items: ({ items }: RealmInputScene) =>
    items.filter(({ mode }) => mode === ITEM_MODE.ground).map((unit) => ({ kind: "item", unit }) as const),
  objects: ({ objects }: RealmInputScene) => objects.map((unit) => ({ kind: "object", unit }) as const),
  warps: ({ warps }: RealmInputScene) => warps.map((unit) => ({ kind: "warp", unit }) as const),
};

/** What lies under a canvas point; a label lies over everything. Within one kind, the unit nearest to the hero wins. */
export function pickAt(scene: RealmInputScene, px: number, py: number): RealmPick {
  const distance = ({ unit }: UnitPick) => (unit.x - scene.player.x) ** 2 + (unit.y - scene.player.y) ** 2;
  const nearest = (picks: UnitPick[]) => picks.sort((a, b) => distance(a) - distance(b))[0];
  const onBody = ({ unit }: { unit: DrawnMonster | DrawnPlayer }) =>
    unit.drawn && scene.hoverBox(px - unit.anchorX, py - unit.anchorY);
  const onSpot = ({ unit }: UnitPick) => {
    const { x, y } = scene.toScreen(unit.x, unit.y);
    return Math.abs(px - x) <= PICK_BOX.side && py - y >= -PICK_BOX.above && py - y <= PICK_BOX.below;
  };
  const object = (): UnitPick | undefined => {
    if (!scene.objectAt) return nearest(TARGETS.objects(scene).filter((pick) => pick.unit.selectable && onSpot(pick)));
    const unit = scene.objectAt(px, py);
    return unit ? { kind: "object", unit } : undefined;
  };
  const warp = (): UnitPick | undefined => {
    const exit = scene.warpAt(px, py);
    return exit?.id === undefined ? undefined : { kind: "warp", unit: { ...exit, id: exit.id } };
  };
  const labelled = scene.labelAt?.(px, py);
  return (
    TARGETS.items(scene).find(({ unit }) => unit.id === labelled) ??
    nearest(TARGETS.monsters(scene).filter(onBody)) ??
    nearest(TARGETS.players(scene).filter(onBody)) ??
    nearest(TARGETS.corpses(scene).filter(onSpot)) ??
    nearest(TARGETS.items(scene).filter(onSpot)) ??
    object() ??
    warp() ?? { kind: "ground" }
  );
}

/** Looks a unit up again; null when it is gone or no longer a target. */
export function findUnit(scene: RealmInputScene, { type, guid }: UnitRef): UnitPick | null {
  const isIt = (pick: UnitPick) => LOCK_TYPE[pick.kind] === type && refOf(pick).guid === guid;
  return (
    Object.values(TARGETS)
      .flatMap((list): UnitPick[] => list(scene))
      .find(isIt) ?? null
  );
}

/** The target of the interact key: the nearest townsperson in range, or else the nearest object. */
export function nearestInteractive(scene: RealmInputScene): UnitPick | undefined {
  const distance = ({ unit }: UnitPick) => chebyshev(unit, scene.player);
  const nearest = (picks: UnitPick[]) =>
    picks
      .filter((pick) => distance(pick) <= INTERACT_RANGE)
      .sort((a, b) => distance(a) - distance(b) || refOf(a).guid - refOf(b).guid)[0];
  return (
    nearest(TARGETS.monsters(scene).filter(({ kind }) => kind === "npc")) ??
    nearest(TARGETS.objects(scene).filter(({ unit }) => unit.selectable))
  );
}
