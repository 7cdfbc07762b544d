/** Collects what the combat sounds need to know of one client tick in a joined game. */

import { realmMonsterAnimationActor } from "../../engine/parsers/monster-animations.ts";
import type { SessionSnapshot, SnapshotEntity, SnapshotPlayer } from "../../engine/parsers/session-snapshot.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import type { JoinedMonster } from "../../online/protocol/monsters.ts";
import type { PlayerRenderSource } from "../realm-player-state.ts";

const FIRST_SHRINE = 1;
const LAST_SHRINE = 22;

/** A unit without `hp` is heard by its changes of mode alone. */
export type CombatSoundUnit = Pick<SnapshotEntity, "type" | "id" | "classId" | "mode"> & Partial<SnapshotEntity>;

export interface CombatSoundFrame {
  readonly entities: readonly CombatSoundUnit[];
  readonly frame: Omit<SessionSnapshot, "player" | "playerId"> & {
    /** Life that drops in this frame was taken by a shrine, not by a hit. */
    readonly directHpLoss: boolean;
    readonly playerId?: number;
    readonly player: SnapshotPlayer & { readonly castSkillId: number; readonly framePrecise?: number | undefined };
  };
}

type UnitReader<T> = ((type: number, guid: number) => T) | undefined;

/** What the snapshot doesn't tell. */
export interface CombatClues {
  readonly castSkillId: number;
  readonly hitClassOf?: UnitReader<number>;
  readonly hitOf?: UnitReader<number | undefined>;
  readonly directHpLoss?: boolean;
}

export const shrineDirectHpLoss = (events?: readonly { readonly shrine: number }[] | null): boolean =>
  events?.some(({ shrine }) => shrine >= FIRST_SHRINE && shrine <= LAST_SHRINE) ?? false;

/** The snapshot is rebuilt once per drawn frame and the views at every tick: with a stale clock one hit sounds twice. */
function upToDate({ hp: _, ...unit }: SnapshotEntity, view: JoinedMonster | undefined): CombatSoundUnit {
  if (unit.type !== UNIT_TYPE.monster) return unit;
  if (!view) return { ...unit, typeFlags: 0 };
  return {
    ...unit,
    mode: view.mode,
    animation: unit.animation && realmMonsterAnimationActor(view, unit.animation.gameFrame),
    typeFlags: view.typeFlags,
    ...(Boolean(view.hpMax) && { hp: view.hp ?? 0 }),
  };
}

export function realmCombatSoundFrame(
  snapshot: SessionSnapshot,
  views: readonly JoinedMonster[],
  hero: PlayerRenderSource,
  { castSkillId, hitClassOf, hitOf, directHpLoss = false }: CombatClues,
): CombatSoundFrame {
  const viewOf = new Map(views.map((view) => [view.guid, view]));
  const units = snapshot.entities
    .filter(({ type }) => type === UNIT_TYPE.player || type === UNIT_TYPE.monster)
    .map((unit) => upToDate(unit, viewOf.get(unit.id)));

  const { guid = 0, classId = 0 } = hero;
  const heroState = hero.source === "realm" ? hero.renderState : undefined;
  if (heroState) units.push({ type: UNIT_TYPE.player, id: guid, classId, mode: heroState.mode });

  const { playerId: _, ...fields } = snapshot;
  return {
    entities: units.map((unit) => ({
      ...unit,
      ...(hitClassOf && { lastHitClass: hitClassOf(unit.type, unit.id) }),
      ...(hitOf?.(unit.type, unit.id) !== undefined && { hitPacket: true as const }),
    })),
    frame: {
      ...fields,
      directHpLoss,
      ...(heroState && { playerId: guid }),
      player: { ...snapshot.player, castSkillId, framePrecise: heroState?.framePrecise },
    },
  };
}
