/** Units that come into sight, move, change and leave. */

import type { PacketOf } from "../../site/engine/packets/packet.ts";
import { AS_IT_IS, MOVE_KIND, type SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { PLAYER_MODE, UNIT_TYPE } from "../../site/engine/values.ts";
import { standingAt } from "../map/walking.ts";
import { STOPPED, started } from "./clocks.ts";
import type { Hearing } from "./hearing.ts";
import { follow, halt, putAt, setMode, standingMode } from "./motion.ts";
import type { Monster, Player, RealmClient } from "./state.ts";

interface Named {
  readonly type: number;
  readonly guid: number;
}

/** The player, person or monster that a packet names. */
export function moverOf(client: RealmClient, { type, guid }: Named): Player | Monster | undefined {
  if (type === UNIT_TYPE.player) return client.players.get(guid);
  return type === UNIT_TYPE.monster ? client.monsters.get(guid) : undefined;
}

function meetPlayer(client: RealmClient, packet: PacketOf<typeof SERVER_PACKETS.assignPlayer>): void {
  const { guid, classId, name, x, y } = packet;
  const known = client.players.get(guid);
  if (known) {
    putAt(client, known, { x, y });
    return;
  }
  if (client.knows.tables.classes[classId] === undefined) return;
  const player: Player = {
    ...{ kind: "player", guid, classId, name, at: standingAt({ x, y }), walk: null, runs: false },
    ...{ mode: -1, direction: 0, clock: STOPPED, hitClass: 0, states: new Set() },
    ...{ firstMode: 0, reassignments: 0, reassignValue: 0, usedSkill: 0 },
  };
  const mode = standingMode(client, player);
  const met = { ...player, firstMode: mode };
  setMode(client, met, mode);
  client.players.set(guid, met);
}

const SELECTOR_LYING = 9;

export const UNIT_HEARING: Hearing = {
  assignPlayer: meetPlayer,

  assignMonster(client, packet) {
    const { guid, classId, x, y, mode, direction, life, typeFlags, superUnique, nameSeed, owner } = packet;
    if (client.knows.tables.monsters[classId] === undefined) return;
    const monster: Monster = {
      ...{ kind: "monster", guid, classId, at: standingAt({ x, y }), walk: null, mode: -1, direction: direction & 63 },
      ...{ clock: STOPPED, hitClass: 0, states: new Set(), life, typeFlags, superUnique, nameSeed, owner },
    };
    setMode(client, monster, mode);
    client.monsters.set(guid, monster);
  },

  assignObject(client, { guid, classId, x, y, mode, detail }) {
    if (client.knows.tables.objects[classId] === undefined) return;
    const clock = started(client.knows.objectPace(classId, mode));
    client.objects.set(guid, {
      ...{ guid, classId, at: standingAt({ x, y }), mode, detail, clock, changedAt: client.tick },
    });
  },

  assignExit(client, { guid, level, destination, warpId, x, y }) {
    client.exits.set(guid, { guid, level, destination, warpId, at: standingAt({ x, y }) });
  },

  removeUnit(client, { type, guid }) {
    if (type === UNIT_TYPE.player && guid !== client.hero?.guid) client.players.delete(guid);
    else if (type === UNIT_TYPE.monster) client.monsters.delete(guid);
    else if (type === UNIT_TYPE.object) client.objects.delete(guid);
    else if (type === UNIT_TYPE.item) client.items.delete(guid);
    else if (type === UNIT_TYPE.tile) client.exits.delete(guid);
  },

  moveUnit(client, { kind, fromX, fromY, toX, toY, ...named }) {
    const unit = moverOf(client, named);
    if (!unit) return;
    if (unit.kind === "player") unit.runs = kind === MOVE_KIND.run;
    if (kind === MOVE_KIND.stop) halt(client, unit, { x: fromX, y: fromY });
    else follow(client, unit, { x: fromX, y: fromY }, { x: toX, y: toY });
  },

  unitMode(client, { mode, direction, ...named }) {
    const unit = moverOf(client, named);
    if (!unit) return;
    if (direction !== AS_IT_IS) unit.direction = direction & 63;
    if (mode !== AS_IT_IS) setMode(client, unit, mode);
  },

  hitUnit(client, { hitClass, life, mode, ...named }) {
    const unit = moverOf(client, named);
    if (!unit) return;
    unit.hitClass = hitClass;
    if (unit.kind === "monster") unit.life = life;
    if (mode === AS_IT_IS) return;
    unit.walk = null;
    setMode(client, unit, mode);
  },

  playerDown(client, { type, guid, selector, x, y }) {
    const player = type === UNIT_TYPE.player ? client.players.get(guid) : undefined;
    if (!player) return;
    player.at = standingAt({ x, y });
    player.walk = null;
    setMode(client, player, selector === SELECTOR_LYING ? PLAYER_MODE.DD : PLAYER_MODE.DT);
  },

  unitState(client, { state, on, ...named }) {
    const unit = moverOf(client, named);
    if (on) unit?.states.add(state);
    else unit?.states.delete(state);
  },
};
