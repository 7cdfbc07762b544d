/** Exports for the units of a joined game: people, monsters, map objects, missiles and corpses. */
import { LOCKED, NOBODY } from "../../../site/engine/packets/server-packets.ts";
import {
  JOINED_CORPSE,
  JOINED_CORPSE_LIST,
  REALM_MISSILE_RECORD,
  REALM_MISSILE_SOUND_RECORD,
  REALM_MONSTER_RECORD,
  REALM_OBJECT_EVENT,
  REALM_OBJECT_UNIT,
  REALM_UNIT_FX_RECORD,
  REALM_UNIT_INFO,
  type RealmUnitInfo,
  UNIT_LIFE,
  UNIT_PRECISE,
} from "../../../site/engine/records/joined-units.ts";
import { MONSTER_TYPE_FLAG } from "../../../site/engine/values.ts";
import { type Fields, joinBytes, type RecordLayout } from "../../../site/lib/record.ts";
import type { Xy } from "../../../site/lib/scene.ts";
import { frameFields } from "../../client/animation-clocks.ts";
import { isHostile, mayHurt, ownerOf } from "../../client/friend-or-foe.ts";
import { glowOf, isSelectable } from "../../client/map-object-animation.ts";
import { isRevealed, levelOf, type MapObject, type Monster, type Player } from "../../client/state.ts";
import { moverOf } from "../../client/unit-handlers.ts";
import { subtileOf } from "../../map/pathfinding.ts";
import { keptBlock, keptRecords, writeRecords } from "../../memory.ts";
import { QUEST } from "../../rules/house-rules.ts";
import type { EngineContext, Exports } from "../exports.ts";

/** A point as 16.16 words. */
export const precise = ({ x, y }: Xy) => ({ x: Math.round(x * 65536), y: Math.round(y * 65536) });

/** Every unit is drawn as a single sprite. */
const WHOLE_BODY = ["", "LIT"];
const MONSTER_LIFE = 0x8000;
const ADDITIVE = 1;
const EVERY_COMPONENT = 0xffff;

export const joinedUnitExports = ({ memory, data, joined }: EngineContext): Exports => {
  const monsters = keptRecords(memory, REALM_MONSTER_RECORD);
  const missiles = keptRecords(memory, REALM_MISSILE_RECORD);
  const unitInfo = keptRecords(memory, REALM_UNIT_INFO);
  const corpseBlock = keptBlock(memory);

  /** Writes as many queued records as fit, and removes them from the queue. */
  const take = <F extends Fields>(
    layout: RecordLayout<F>,
    queue: Parameters<RecordLayout<F>["write"]>[2][],
    out: number,
    room: number,
  ) => writeRecords(memory, out, layout, queue.splice(0, room));

  const unitOf = (type: number, guid: number) => moverOf(joined.client, { type, guid: guid >>> 0 });
  const seenMonsters = () => [...joined.client.monsters.values()].filter(({ at }) => isRevealed(joined.client, at));

  const monsterRecord = ({ guid, classId, mode, clock, direction, at, life, typeFlags }: Monster) => ({
    guid,
    classId,
    mode,
    direction,
    ...subtileOf(at),
    hpPct: life,
    typeFlags,
    code: joined.client.staticData.table("monstats").text(classId, "Code"),
    components: WHOLE_BODY,
    ...frameFields(clock, joined.client.tick),
  });

  const objectRecord = (object: MapObject) => {
    const { client } = joined;
    const { guid: id, classId, mode, at, clock, detail } = object;
    const operate = client.staticData.tables.objects[classId]?.operate;
    const overlays = glowOf(client, object);
    return {
      object: {
        id,
        classId,
        mode,
        ...subtileOf(at),
        componentMask: EVERY_COMPONENT,
        direction: 0,
        token: client.staticData.table("objects").text(classId, "token"),
        ...frameFields(clock, joined.client.tick),
        selectable: isSelectable(client, object),
        portalLevel: operate === "portal" ? detail : 0,
        locked: operate === "open" && detail === LOCKED,
        inClientRoom: isRevealed(client, at),
      },
      overlayCount: overlays.length,
      overlays,
      overlayAges: overlays.map(() => client.tick - object.changedAt),
    };
  };

  /** Whose side a unit is on, as its own kind and its player's relations decide. */
  function standing(unit: Player | Monster): Partial<RealmUnitInfo> {
    const { client } = joined;
    const owner = ownerOf(unit);
    if (owner === NOBODY) {
      const isEnemy = mayHurt(client, unit);
      return { selectable: isEnemy, enemy: isEnemy, enemyIfHostile: isEnemy, rosterGuid: NOBODY };
    }
    const pet = client.people.pets.get(unit.guid);
    return {
      selectable: isHostile(client, owner),
      enemy: false,
      enemyIfHostile: owner !== client.hero?.guid,
      rosterGuid: owner,
      ...(pet && { isPet: true, petType: pet.kind, petOwner: pet.owner, petNameId: pet.name }),
    };
  }

  /** A hireling has a name of his own, and so has the quest's champion, who is shown as a unique monster. */
  function plateOf({ guid, typeFlags, at }: Monster): Partial<RealmUnitInfo> {
    const pet = joined.client.people.pets.get(guid);
    if (pet) return { name: data.strings.byIndex(pet.name) };
    const isQuestFoe = typeFlags !== 0 && levelOf(joined.client, at)?.id === QUEST.level;
    return isQuestFoe ? { typeFlags: MONSTER_TYPE_FLAG.unique, ...QUEST.foe } : { typeFlags };
  }

  return {
    q9_realm_client_monster_count: () => seenMonsters().length,
    q9_realm_client_monsters() {
      const seen = seenMonsters();
      return seen.length > 0 ? monsters(...seen.map(monsterRecord)) : 0n;
    },

    q9_realm_client_unit_info(type, guid) {
      const unit = unitOf(type, guid);
      if (!unit) return 0n;
      return unitInfo({
        unitType: type,
        guid: unit.guid,
        superUnique: -1,
        ...standing(unit),
        ...(unit.kind === "player"
          ? { name: unit.name }
          : { ...plateOf(unit), nameSeed: unit.nameSeed, ownerGuid: unit.owner }),
      });
    },
    q9_realm_client_unit_precise(type, guid, out) {
      const unit = unitOf(type, guid);
      return unit && isRevealed(joined.client, unit.at)
        ? writeRecords(memory, out, UNIT_PRECISE, [precise(unit.at)])
        : 0;
    },
    q9_realm_client_unit_life(type, guid, out) {
      const unit = unitOf(type, guid);
      if (unit?.kind !== "monster") return 0;
      return writeRecords(memory, out, UNIT_LIFE, [
        { hp: unit.life * 256, hpMax: MONSTER_LIFE, lastHitClass: unit.hitClass },
      ]);
    },
    q9_realm_client_unit_hit_class: (type, guid) => unitOf(type, guid)?.hitClass ?? 0,
    q9_realm_client_unit_state: (type, guid, state) => Number(unitOf(type, guid)?.states.has(state) ?? false),

    q9_realm_client_object_units(out, capacity) {
      const objects = [...joined.client.objects.values()].slice(0, capacity);
      return writeRecords(memory, out, REALM_OBJECT_UNIT, objects.map(objectRecord));
    },
    q9_realm_client_take_object_events: (out, room) =>
      take(REALM_OBJECT_EVENT, joined.client.news.activations, out, room),

    q9_realm_client_missile_count: () => joined.client.missiles.size,
    q9_realm_client_missiles() {
      const records = [...joined.client.missiles].map(
        ({ id, classId, clock, direction, at, owner, skill, ticksLeft }) => {
          const { x: preciseX, y: preciseY } = precise(at);
          return {
            id,
            classId,
            direction,
            trans: ADDITIVE,
            preciseX,
            preciseY,
            ownerGuid: owner.guid,
            skill,
            ...frameFields(clock, joined.client.tick),
            level: levelOf(joined.client, at)?.id ?? 0,
            remaining: ticksLeft,
          };
        },
      );
      return records.length > 0 ? missiles(...records) : 0n;
    },
    q9_realm_client_take_missile_sounds: (out, room) =>
      take(REALM_MISSILE_SOUND_RECORD, joined.client.news.missileSounds, out, room),
    q9_realm_client_take_unit_fx: (out, room) => take(REALM_UNIT_FX_RECORD, joined.client.news.effects, out, room),
    q9_realm_client_unit_fx_tick: () => joined.client.tick,

    q9_realm_client_corpses() {
      const corpses = [...joined.client.corpses].map(([corpse, owner]) => ({ corpse, owner }));
      const count = JOINED_CORPSE_LIST.bytes({ count: corpses.length });
      return corpseBlock(joinBytes([count, ...corpses.map(JOINED_CORPSE.bytes)]));
    },
  };
};
