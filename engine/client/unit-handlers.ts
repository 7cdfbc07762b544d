/** Handlers of the packets about units: appearing, moving, changing and leaving. */

import type { PacketOf } from "../../site/engine/packets/packet.ts";
import {
  AS_IT_IS,
  FALLEN,
  MOVE_KIND,
  POINT_TARGET,
  type SERVER_PACKETS,
  unpackPoint,
} from "../../site/engine/packets/server-packets.ts";
import { UNIT_FX_KIND } from "../../site/engine/records/joined-units.ts";
import { MOST_RECORDS } from "../../site/engine/records/limits.ts";
import { PLAYER_MODE, UNIT_TYPE } from "../../site/engine/values.ts";
import { standingAt } from "../map/pathfinding.ts";
import { withWeapon } from "../rules/skill-values.ts";
import { UNSTARTED } from "./animation-clocks.ts";
import { weaponOfPlayer } from "./gear-and-stats.ts";
import { setObjectMode } from "./map-object-animation.ts";
import { follow, halt, putAt, setMode, standingMode } from "./motion.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import { showEffect, showHit, useSkill } from "./skill-effects.ts";
import { announce, type ClientState, type Monster, type Named, type Player } from "./state.ts";

/** The player, person or monster that a packet names. */
export function moverOf(client: ClientState, { type, guid }: Named): Player | Monster | undefined {
  if (type === UNIT_TYPE.player) return client.players.get(guid);
  return type === UNIT_TYPE.monster ? client.monsters.get(guid) : undefined;
}

function unitsOf(client: ClientState, type: number): Map<number, unknown> | undefined {
  const { players, monsters, objects, items, exits } = client;
  return new Map<number, Map<number, unknown>>([
    [UNIT_TYPE.player, players],
    [UNIT_TYPE.monster, monsters],
    [UNIT_TYPE.object, objects],
    [UNIT_TYPE.item, items],
    [UNIT_TYPE.tile, exits],
  ]).get(type);
}

function meetPlayer(client: ClientState, packet: PacketOf<typeof SERVER_PACKETS.assignPlayer>): void {
  const { guid, classId, name, x, y } = packet;
  const known = client.players.get(guid);
  if (known) {
    putAt(client, known, { x, y });
    return;
  }
  if (client.staticData.tables.classes[classId] === undefined) return;
  const player: Player = {
    kind: "player",
    guid,
    classId,
    name,
    at: standingAt({ x, y }),
    walk: null,
    runs: false,
    mode: -1,
    direction: 0,
    clock: UNSTARTED,
    hitClass: 0,
    states: new Set(),
    firstMode: 0,
    reassignments: 0,
    reassignValue: 0,
    usedSkill: 0,
  };
  const mode = standingMode(client, player);
  const met = { ...player, firstMode: mode };
  setMode(client, met, mode);
  client.players.set(guid, met);
}

const EFFECT_KINDS: Readonly<Record<number, number>> = { 1: UNIT_FX_KIND.sound, 2: UNIT_FX_KIND.overlay };

export const UNIT_HANDLERS = {
  assignPlayer: meetPlayer,

  assignMonster(client, packet) {
    const { guid, classId, x, y, mode, direction, life, typeFlags, superUnique, nameSeed, owner } = packet;
    if (client.staticData.tables.monsters[classId] === undefined) return;
    const monster: Monster = {
      kind: "monster",
      guid,
      classId,
      at: standingAt({ x, y }),
      walk: null,
      runs: false,
      mode: -1,
      direction: direction & 63,
      clock: UNSTARTED,
      hitClass: 0,
      states: new Set(),
      life,
      typeFlags,
      superUnique,
      nameSeed,
      owner,
    };
    setMode(client, monster, mode);
    client.monsters.set(guid, monster);
  },

  assignObject(client, { guid, classId, x, y, mode, detail }) {
    if (client.staticData.tables.objects[classId] === undefined) return;
    const object = { guid, classId, at: standingAt({ x, y }), mode, detail, clock: UNSTARTED, changedAt: 0 };
    setObjectMode(client, object, mode);
    client.objects.set(guid, object);
  },

  assignExit(client, { guid, level, destination, warpId, x, y }) {
    client.exits.set(guid, { guid, level, destination, warpId, at: standingAt({ x, y }) });
  },

  removeUnit(client, { type, guid }) {
    if (type === UNIT_TYPE.player && guid === client.hero?.guid) return;
    unitsOf(client, type)?.delete(guid);
    // The server sends a unit's state again when it comes back into view.
    if (type === UNIT_TYPE.player) client.corpses.delete(guid);
    if (type === UNIT_TYPE.monster) client.people.alerts.delete(guid);
    for (const item of client.items.values()) if (item.holder === guid) client.items.delete(item.guid);
  },

  moveUnit(client, { kind, fromX, fromY, toX, toY, ...named }) {
    const unit = moverOf(client, named);
    if (!unit) return;
    unit.runs = kind === MOVE_KIND.run;
    if (kind === MOVE_KIND.stop) halt(client, unit, { x: fromX, y: fromY });
    else follow(client, unit, { x: fromX, y: fromY }, { x: toX, y: toY });
  },

  unitMode(client, { mode, direction, ...named }) {
    const unit = moverOf(client, named);
    if (!unit) return;
    // On a slow line, his player may have him do something else by now.
    const isBusy = unit === client.hero && unit.mode !== standingMode(client, unit);
    if (direction !== AS_IT_IS && !isBusy) unit.direction = direction & 63;
    if (mode !== AS_IT_IS) setMode(client, unit, mode);
  },

  hitUnit(client, { hitClass, life, mode, ...named }) {
    const unit = moverOf(client, named);
    if (!unit) return;
    unit.hitClass = hitClass;
    showHit(client, unit, hitClass);
    if (unit.kind === "monster") {
      unit.life = life;
      if (mode !== AS_IT_IS) unit.walk = null;
    }
    if (mode !== AS_IT_IS) setMode(client, unit, mode);
  },

  playerDown(client, { type, guid, selector, x, y }) {
    const player = type === UNIT_TYPE.player ? client.players.get(guid) : undefined;
    if (!player) return;
    player.at = standingAt({ x, y });
    player.walk = null;
    setMode(client, player, selector === FALLEN.lying ? PLAYER_MODE.DD : PLAYER_MODE.DT);
  },

  objectMode(client, { guid, mode, user, soundRow }) {
    const object = client.objects.get(guid);
    if (!object) return;
    setObjectMode(client, object, mode);
    if (user === 0) return;
    const shrine = client.staticData.tables.objects[object.classId]?.operate === "shrine" ? object.detail : 0;
    const activation = { objectId: guid, playerId: user, shrine, soundRow, effect: 0 };
    announce(client.news.activations, activation, MOST_RECORDS.q9_realm_client_take_object_events);
  },

  useSkill(client, { skill: id, targetType, target, ...named }) {
    const player = moverOf(client, named);
    const chosen = client.staticData.tables.skills[id];
    if (player?.kind !== "player" || player === client.hero || !chosen) return;
    const skill = withWeapon(chosen, weaponOfPlayer(client, player.guid));
    if (targetType === POINT_TARGET) useSkill(client, player, skill, standingAt(unpackPoint(target)), null);
    else {
      const unit = moverOf(client, { type: targetType, guid: target });
      if (unit) useSkill(client, player, skill, unit.at, unit);
    }
  },

  unitEffect(client, { kind, row, delay, ...named }) {
    const unit = moverOf(client, named);
    const effect = EFFECT_KINDS[kind];
    if (unit && effect) showEffect(client, unit, { kind: effect, row, delay });
  },

  unitState(client, { state, on, ...named }) {
    const unit = moverOf(client, named);
    if (on) unit?.states.add(state);
    else unit?.states.delete(state);
  },
} satisfies PacketHandlers;
