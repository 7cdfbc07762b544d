/** Builds a joined game's snapshot in the shape of the engine session's, so that one frame composer draws both. */
import { realmMonsterAnimationActor } from "../../engine/parsers/monster-animations.ts";
import type { JoinedMissile } from "../../engine/parsers/realm-missiles.ts";
import type { JoinedObject } from "../../engine/parsers/realm-objects.ts";
import { normalizeSnapshot, type SessionSnapshot, type SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import type { RealmResources } from "../../engine/records/joined-game.ts";
import type { Q9SessionRoom } from "../../engine/records/session-world.ts";
import { isTownLevel } from "../../engine/towns.ts";
import { isDeadMonsterMode, PLAYER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import type { JoinedMonster } from "../../online/protocol/monsters.ts";
import type { JoinedQuests } from "../../online/protocol/people.ts";
import type { JoinedWarp } from "../../online/protocol/scene.ts";
import type { RealmItemView } from "../item-view.ts";
import type { RealmWorld } from "../realm-items.ts";
import type { PlayerRenderState } from "../realm-player-state.ts";
import type { RealmUnits, UnitClassKind } from "./unit-kinds.ts";

/** The base of the snapshot until the server has assigned a player. */
const EMPTY: SessionSnapshot = Object.freeze(normalizeSnapshot({ mode: PLAYER_MODE.NU, area: "" }));

export interface OtherPlayer {
  readonly guid: number;
  readonly name: string;
  readonly classId: number;
  readonly x: number;
  readonly y: number;
  readonly preciseX: number | null;
  readonly preciseY: number | null;
  readonly clientRoomLevel: number;
  readonly renderState: PlayerRenderState;
}

export interface JoinedEntity extends SnapshotEntity {
  // Monsters.
  readonly dead?: boolean;
  readonly unitClass?: UnitClassKind;
  // Other players.
  readonly name?: string;
  readonly clientRoomLevel?: number;
  readonly playerRender?: PlayerRenderState;
}

export interface RealmViewSnapshot extends SessionSnapshot {
  /** Monsters, then other players, then missiles. */
  readonly entities: readonly JoinedEntity[];
  readonly objects: readonly JoinedObject[];
  readonly items: readonly RealmItemView[];
  readonly warps: readonly JoinedWarp[];
  readonly quests: JoinedQuests | null;
  /** Always empty, for scripts: a joined game's units are among the entities. */
  readonly units: readonly [];
  readonly town: boolean;
  /** What the hero carries. */
  readonly gold: number;
}

export interface SnapshotSources {
  /** The client's own snapshot: the game and the hero, without any lists. */
  readonly base: SessionSnapshot | null;
  readonly resources: RealmResources | null;
  readonly monsters: readonly JoinedMonster[];
  readonly missiles: readonly JoinedMissile[];
  readonly players: readonly OtherPlayer[];
  /** The level that is shown; missiles of other levels are left out. */
  readonly level: number;
  /** Client ticks since the join. */
  readonly frame: number;
  readonly world: Pick<RealmWorld, "itemViews" | "weaponClassOf" | "weaponId" | "gold">;
  readonly classOf: RealmUnits["classOf"];
  readonly objects: readonly JoinedObject[];
  /** Guids of the townspeople who have something to say. */
  readonly alerts: readonly number[];
  readonly warps: readonly JoinedWarp[];
  readonly rooms: readonly Q9SessionRoom[];
  readonly quests: JoinedQuests | null;
  /** The local server's tick; null keeps the client's own count. */
  readonly tick: number | null;
}

const NOT_A_MONSTER = Object.freeze({ hp: 0, hpMax: 0, hostile: false, roomOrdinal: 0, animation: null });

/** The server reports a nearly dead monster as 0 %, so only its mode says whether it is dead. */
function monsterLife({ hp = 0, hpMax = 0, hpPct }: JoinedMonster, dead: boolean) {
  const [left, full] = hpMax > 0 ? [hp, hpMax] : [hpPct, 100];
  return { hp: dead ? 0 : Math.max(1, left), hpMax: full };
}

function monsterEntity(monster: JoinedMonster, { classOf, alerts, frame }: SnapshotSources): JoinedEntity {
  const { guid, classId, mode, x, y, direction, preciseX = null, preciseY = null } = monster;
  const { kind, hostile } = classOf(monster);
  const dead = isDeadMonsterMode(mode);
  const { hp, hpMax } = monsterLife(monster, dead);
  return {
    kind: "monster",
    type: UNIT_TYPE.monster,
    id: guid,
    classId,
    mode,
    x,
    y,
    preciseX,
    preciseY,
    direction,
    dead,
    hp,
    hpMax,
    hostile,
    npc: kind === "npc",
    unitClass: kind,
    speechPending: alerts.includes(guid),
    roomOrdinal: 0,
    animation: realmMonsterAnimationActor(monster, frame),
    missile: null,
  };
}

const playerEntity = ({ guid, renderState, ...player }: OtherPlayer): JoinedEntity => ({
  ...NOT_A_MONSTER,
  ...player,
  kind: "player",
  type: UNIT_TYPE.player,
  id: guid,
  mode: renderState.mode,
  direction: renderState.direction ?? 0,
  playerRender: renderState,
  missile: null,
});

const missileEntity = (missile: JoinedMissile): JoinedEntity => ({
  ...NOT_A_MONSTER,
  kind: "missile",
  type: UNIT_TYPE.missile,
  id: missile.id,
  classId: missile.classId,
  mode: missile.mode,
  direction: missile.direction,
  x: Math.floor(missile.x),
  y: Math.floor(missile.y),
  preciseX: missile.preciseX,
  preciseY: missile.preciseY,
  missile,
});

export function realmViewSnapshot(sources: SnapshotSources): RealmViewSnapshot {
  const { resources, world, objects, warps, rooms, quests } = sources;
  const base = sources.base ?? EMPTY;
  return {
    ...base,
    tick: sources.tick ?? base.tick,
    entities: [
      ...sources.monsters.map((monster) => monsterEntity(monster, sources)),
      ...sources.players.map(playerEntity),
      ...sources.missiles.filter(({ level }) => level === sources.level).map(missileEntity),
    ],
    objects,
    items: world.itemViews(),
    warps,
    rooms,
    quests,
    units: [],
    town: isTownLevel(base.level),
    gold: world.gold,
    player: {
      ...base.player,
      weaponClass: world.weaponClassOf(),
      primaryWeaponId: world.weaponId,
      hp: resources?.hp ?? base.player.hp,
      hpMax: resources?.hpMax ?? base.player.hpMax,
      mana: resources?.mana ?? 0,
      manaMax: resources?.manaMax ?? 0,
    },
  };
}
