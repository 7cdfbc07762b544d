/** The players of the joined game, read back from the engine's client. */
import { recordAt } from "../../engine/engine-records.ts";
import { type MonsterAnimation, parseMonsterAnimations } from "../../engine/parsers/monster-animations.ts";
import {
  REALM_PLAYER_MOTION,
  REALM_PLAYER_RECORD,
  type RealmPlayerMotion,
  type RealmPlayerRecord,
} from "../../engine/records/joined-units.ts";
import { MONSTER_ANIMATION_RECORD } from "../../engine/records/sprites.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import type { ProtocolMemory } from "./memory.ts";
import { type PrecisePlace, preciseOf } from "./units.ts";

export interface PlayerMotion extends RealmPlayerMotion {
  readonly usedSkill: number;
}

export interface JoinedPlayer extends RealmPlayerRecord, PrecisePlace {
  /** Only an active player has these two. */
  readonly motion?: PlayerMotion | null;
  /** The monster that he has turned into. */
  readonly form?: MonsterAnimation | null;
}

export function playerMembers(memory: ProtocolMemory) {
  const { engine, input } = memory;

  const q9gsClientPlayerCount = (): number => engine.call("q9_realm_client_player_count");

  const recordOf = (index: number): JoinedPlayer | null =>
    recordAt(engine, REALM_PLAYER_RECORD, engine.address("q9_realm_client_player_at", index));

  function q9gsClientPlayerMotionAt(index: number): PlayerMotion | null {
    const motion = recordAt(engine, REALM_PLAYER_MOTION, engine.address("q9_realm_client_player_motion_at", index));
    return motion && { ...motion, usedSkill: engine.call("q9_realm_client_player_used_skill_at", index) };
  }

  function q9gsClientPlayerFormAt(index: number): MonsterAnimation | null {
    const { size } = MONSTER_ANIMATION_RECORD;
    engine.write(Number(input), new Uint8Array(size));
    if (engine.call("q9_realm_client_player_form_at", index, input) === 0) return null;
    return parseMonsterAnimations(engine.view(Number(input), size), 1)[0] ?? null;
  }

  const animated = (player: JoinedPlayer, index: number): JoinedPlayer => ({
    ...player,
    motion: q9gsClientPlayerMotionAt(index),
    form: q9gsClientPlayerFormAt(index),
  });
  const placed = (player: JoinedPlayer): JoinedPlayer => ({
    ...player,
    ...preciseOf(memory, UNIT_TYPE.player, player.guid),
  });

  function q9gsClientPlayerAt(index: number): JoinedPlayer | null {
    const player = recordOf(index);
    return player?.active ? animated(player, index) : player;
  }

  return {
    /** The player whom the server gave this client. */
    q9gsClientPlayerState(): JoinedPlayer | null {
      const player = recordAt(engine, REALM_PLAYER_RECORD, engine.address("q9_realm_client_player_state"));
      if (!player?.active) return player;
      const indices = Array.from({ length: q9gsClientPlayerCount() }, (_, index) => index);
      const index = indices.find((candidate) => recordOf(candidate)?.guid === player.guid);
      return placed(index === undefined ? player : animated(player, index));
    },
    q9gsClientPlayers(): JoinedPlayer[] {
      const indices = Array.from({ length: q9gsClientPlayerCount() }, (_, index) => index);
      return indices.flatMap((index) => {
        const player = q9gsClientPlayerAt(index);
        return player?.active ? [placed(player)] : [];
      });
    },
    q9gsClientPlayerAt,
    q9gsClientPlayerCount,
    q9gsClientPlayerMotionAt,
    q9gsClientPlayerFormAt,
  };
}
