/** Exports that feed deliveries to a joined game, tick it, and list its players. */
import { REALM_PLAYER_MOTION, REALM_PLAYER_RECORD } from "../../../site/engine/records/joined-units.ts";
import { MONSTER_ANIMATION_RECORD } from "../../../site/engine/records/sprites.ts";
import { frameFields } from "../../client/animation-clocks.ts";
import { playerForm } from "../../client/shape-shifting.ts";
import { isRevealed, type Player } from "../../client/state.ts";
import { roomCorner, roomKey } from "../../map/ground.ts";
import { subtileOf } from "../../map/pathfinding.ts";
import { keptRecords } from "../../memory.ts";
import type { EngineContext, Exports } from "../exports.ts";

export const joinedPlayerExports = ({ memory, joined }: EngineContext): Exports => {
  const ownState = keptRecords(memory, REALM_PLAYER_RECORD);
  const playerState = keptRecords(memory, REALM_PLAYER_RECORD);
  const motion = keptRecords(memory, REALM_PLAYER_MOTION);

  /** The hero first, then the others in the order in which they came. */
  function playerAt(index: number): Player | undefined {
    const { hero, players } = joined.client;
    if (index === 0 || !hero) return hero ?? undefined;
    return [...players.values()].filter((player) => player !== hero)[index - 1];
  }

  function playerRecord(player: Player) {
    const { guid, classId, name, reassignments, reassignValue, firstMode, direction } = player;
    const at = subtileOf(player.at);
    const room = roomKey(at.x, at.y);
    const corner = roomCorner(room);
    return {
      active: true,
      guid,
      ...at,
      classId,
      name,
      reassignments,
      reassignValue,
      clientRoomActive: isRevealed(joined.client, at),
      clientRoomLevel: joined.client.rooms.get(room) ?? 0,
      clientRoomTileX: corner.x,
      clientRoomTileY: corner.y,
      initialMode: firstMode,
      initialDirection: direction,
    };
  }

  return {
    q9_realm_client_player_feed: (packets, length) => joined.receive(memory.HEAPU8.slice(packets, packets + length)),
    q9_realm_client_player_reset: () => joined.reset(),
    q9_realm_client_set_difficulty: (difficulty) => joined.setDifficulty(difficulty),
    q9_realm_client_motion_tick() {
      joined.tick();
      return joined.client.tick;
    },

    q9_realm_client_player_state() {
      const { hero } = joined.client;
      return hero ? ownState(playerRecord(hero)) : 0n;
    },
    q9_realm_client_player_count: () => (joined.client.hero ? joined.client.players.size : 0),
    q9_realm_client_player_at(index) {
      const player = playerAt(index);
      return player ? playerState(playerRecord(player)) : 0n;
    },
    q9_realm_client_player_motion_at(index) {
      const player = playerAt(index);
      if (!player) return 0n;
      const { mode, direction, clock } = player;
      const { x, y } = subtileOf(player.at);
      return motion({
        active: true,
        mode,
        direction,
        positionHintX: x,
        positionHintY: y,
        seqMode: mode,
        ...frameFields(clock, joined.client.tick),
      });
    },
    q9_realm_client_player_used_skill_at: (index) => playerAt(index)?.usedSkill ?? 0,
    q9_realm_client_player_form_at(index, out) {
      const player = playerAt(index);
      const form = player && playerForm(joined.client, player);
      if (form) memory.HEAPU8.set(MONSTER_ANIMATION_RECORD.bytes(form), out);
      return Number(Boolean(form));
    },
  };
};
