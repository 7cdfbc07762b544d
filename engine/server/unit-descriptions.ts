/** Builds the packets that describe a unit to a client when it comes into view. */
import { writeItem } from "../../site/engine/item-bits.ts";
import {
  AS_IT_IS,
  FALLEN,
  ITEM_ACTION,
  MOVE_KIND,
  NOBODY,
  PET,
  SERVER_PACKETS,
} from "../../site/engine/packets/server-packets.ts";
import { ITEM_MODE, UNIT_TYPE } from "../../site/engine/values.ts";
import { clamp } from "../../site/lib/numbers.ts";
import { type Corpse, type Game, type Hero, type Item, type Monster, subtile, type Unit } from "./game.ts";
import { hasNews } from "./quest-record.ts";

const TYPES: Readonly<Record<Unit["kind"], number>> = {
  hero: UNIT_TYPE.player,
  corpse: UNIT_TYPE.player,
  monster: UNIT_TYPE.monster,
  object: UNIT_TYPE.object,
  item: UNIT_TYPE.item,
  exit: UNIT_TYPE.tile,
};

/** The type and guid by which packets identify a unit. */
export const unitIdFields = (unit: Unit) => ({ type: TYPES[unit.kind], guid: unit.guid });

/** Life as packets carry it, 0 to 128; 0 only when dead. */
export const lifeByte = ({ life, lifeMax }: Pick<Monster, "life" | "lifeMax">): number =>
  clamp(Math.ceil((128 * life) / lifeMax), 0, 128);

const packed = ({ tables }: Game, { bits, fillings }: Item): Uint8Array =>
  writeItem({ ...bits, filled: fillings.length }, "wire", tables.itemBits);

export const itemPacket = (game: Game, action: number, item: Item): Uint8Array =>
  SERVER_PACKETS.item.compose({ action, guid: item.guid, bits: packed(game, item) });

export const ownedItemPacket = (game: Game, action: number, owner: Unit, item: Item): Uint8Array =>
  SERVER_PACKETS.ownedItem.compose({
    action,
    guid: item.guid,
    ownerType: TYPES[owner.kind],
    owner: owner.guid,
    bits: packed(game, item),
  });

/** What isn't given stays as it is. */
export const modePacket = (unit: Unit, { mode = AS_IT_IS, direction = AS_IT_IS }): Uint8Array =>
  SERVER_PACKETS.unitMode.compose({ ...unitIdFields(unit), mode, direction });

/** Puts a unit where it is now, without a walk. */
export const placePacket = (unit: Unit, fades = false): Uint8Array =>
  SERVER_PACKETS.reassignUnit.compose({ ...unitIdFields(unit), ...subtile(unit), value: Number(fades) });

/** The packet for a unit's current walk, if it is walking. */
export function movePacket(unit: Hero | Monster): Uint8Array {
  const from = subtile(unit);
  const goal = unit.walk?.corners.at(-1);
  const runs = unit.kind === "hero" ? unit.runs : unit.owner?.runs;
  const kind = runs ? MOVE_KIND.run : MOVE_KIND.walk;
  return SERVER_PACKETS.moveUnit.compose({
    ...unitIdFields(unit),
    kind: goal ? kind : MOVE_KIND.stop,
    fromX: from.x,
    fromY: from.y,
    toX: goal ? Math.floor(goal.x) : from.x,
    toY: goal ? Math.floor(goal.y) : from.y,
  });
}

const gearOf = (unit: Monster): readonly Item[] => {
  const hireling = unit.owner?.hireling;
  return hireling?.unit === unit ? hireling.gear : [];
};

/** What tells a client a hireling's name and whose he is. */
export function petPackets(unit: Monster): readonly Uint8Array[] {
  const { guid, row, owner } = unit;
  if (owner?.hireling?.unit !== unit) return [];
  const { seed, name } = owner.hireling;
  const entry = { kind: PET.hireling, classId: row.classId, owner: owner.guid, guid, seed, name };
  return [SERVER_PACKETS.assignPet.compose(entry)];
}

export function spawnPackets(game: Game, unit: Unit, to: Hero): readonly Uint8Array[] {
  const { guid } = unit;
  const { x, y } = subtile(unit);
  switch (unit.kind) {
    case "hero":
      return introduceHero(game, unit);
    case "corpse":
      return introduceCorpse(unit);
    case "monster":
      return [
        SERVER_PACKETS.assignMonster.compose({
          guid,
          x,
          y,
          classId: unit.row.classId,
          mode: unit.mode,
          direction: unit.direction,
          life: lifeByte(unit),
          typeFlags: unit.typeFlags,
          superUnique: 0xff,
          nameSeed: unit.nameSeed,
          owner: unit.owner?.guid ?? NOBODY,
          modifiers: new Uint8Array(3),
        }),
        // His own hero has heard it already.
        ...(unit.owner === to ? [] : petPackets(unit)),
        ...gearOf(unit).map((item) => ownedItemPacket(game, ITEM_ACTION.wornByOther, unit, item)),
        ...(unit.walk ? [movePacket(unit)] : []),
        ...(hasNews(game, to, unit) ? [SERVER_PACKETS.speechMark.compose(unitIdFields(unit))] : []),
      ];
    case "object":
      return [
        SERVER_PACKETS.assignObject.compose({
          guid,
          x,
          y,
          classId: unit.row.classId,
          mode: unit.mode,
          detail: unit.detail,
        }),
      ];
    case "item":
      return [itemPacket(game, ITEM_ACTION.drop, unit.item)];
    case "exit":
      return [
        SERVER_PACKETS.assignExit.compose({
          guid,
          x,
          y,
          level: unit.level,
          destination: unit.destination,
          warpId: unit.warpId,
        }),
      ];
  }
}

export function assignPlayer(unit: Hero | Corpse): Uint8Array {
  const { name, playerClass } = unit.kind === "corpse" ? unit.owner : unit;
  return SERVER_PACKETS.assignPlayer.compose({ guid: unit.guid, classId: playerClass, name, ...subtile(unit) });
}

function introduceHero(game: Game, hero: Hero): readonly Uint8Array[] {
  const worn = [...hero.items.values()].filter((item) => item.bits.mode === ITEM_MODE.worn);
  return [
    assignPlayer(hero),
    modePacket(hero, { mode: hero.mode, direction: hero.direction }),
    ...worn.map((item) => ownedItemPacket(game, ITEM_ACTION.wornByOther, hero, item)),
    ...(hero.walk ? [movePacket(hero)] : []),
    ...game.tables.states
      .filter(({ name }) => hero.states.has(name))
      .map(({ id }) => SERVER_PACKETS.unitState.compose({ ...unitIdFields(hero), state: id, on: 1 })),
  ];
}

const introduceCorpse = (corpse: Corpse): readonly Uint8Array[] => [
  assignPlayer(corpse),
  SERVER_PACKETS.playerDown.compose({ ...unitIdFields(corpse), selector: FALLEN.lying, ...subtile(corpse) }),
  modePacket(corpse, { direction: corpse.direction }),
  SERVER_PACKETS.corpse.compose({ on: 1, owner: corpse.owner.guid, corpse: corpse.guid }),
];
