/**
 * What the hero's things will be once the server has answered all that was sent. It takes requests in order, and each
 * names the item that it moves: what follows from a refused one is refused too, and nothing is lost.
 */
import { CLIENT_PACKET_BY_OPCODE, type CLIENT_PACKETS } from "../engine/packets/client-packets.ts";
import type { PacketOf } from "../engine/packets/packet.ts";
import { BELT_COLUMNS, BODY_LOC, ITEM_FLAG, ITEM_MODE, OTHER_ARM, OTHER_SET } from "../engine/values.ts";
import type { RealmItemView } from "../joined/item-view.ts";

export type Things = readonly RealmItemView[];

export interface ItemRules {
  /** Its spell waits for a target. */
  identifies(item: RealmItemView): boolean;
  mayWear(item: RealmItemView, bodyLoc: number): boolean;
}

type Outcome<Packet> = (things: Things, packet: Packet, rules: ItemRules) => Things;
type Outcomes = {
  readonly [Name in keyof typeof CLIENT_PACKETS]?: Outcome<PacketOf<(typeof CLIENT_PACKETS)[Name]>>;
};

const IN_HAND = { mode: ITEM_MODE.cursor, bodyLoc: BODY_LOC.none };

const isArmed = ({ itemFlags }: RealmItemView): boolean => (itemFlags & ITEM_FLAG.aiming) !== 0;

export const itemInHand = (things: Things) => things.find(({ mode }) => mode === ITEM_MODE.cursor);
export const itemInBelt = (things: Things, slot: number) =>
  things.find(({ mode, gridX }) => mode === ITEM_MODE.belt && gridX === slot);
/** The one whose spell waits for a target. */
export const armedItem = (things: Things) => things.find(isArmed);
const itemOn = (things: Things, at: number | undefined) =>
  things.find(({ mode, bodyLoc }) => mode === ITEM_MODE.worn && bodyLoc === at);
const itemOf = (things: Things, id: number) => things.find((item) => item.id === id);

const change = (things: Things, id: number | undefined, to: Partial<RealmItemView>): Things =>
  things.map((item) => (item.id === id ? { ...item, ...to } : item));
const remove = (things: Things, id: number): Things => things.filter((item) => item.id !== id);

/** The potions above a box of the belt that the item has left move down. */
function closeColumn(things: Things, { mode, gridX: slot }: RealmItemView): Things {
  const isAbove = (item: RealmItemView) =>
    item.mode === ITEM_MODE.belt && item.gridX > slot && (item.gridX - slot) % BELT_COLUMNS === 0;
  if (mode !== ITEM_MODE.belt) return things;
  return things.map((item) => (isAbove(item) ? { ...item, gridX: item.gridX - BELT_COLUMNS } : item));
}

const lift = (things: Things, item: RealmItemView | undefined): Things =>
  item ? closeColumn(change(things, item.id, IN_HAND), item) : things;

/** Who takes up a weapon for both hands lays down what they hold, if that is one item. */
const wear: Outcome<{ item: number; bodyLoc: number }> = (things, { item: id, bodyLoc }, rules) => {
  const [item, worn, beside] = [itemOf(things, id), itemOn(things, bodyLoc), itemOn(things, OTHER_ARM[bodyLoc])];
  const rival = item?.twoHanded || beside?.twoHanded ? beside : undefined;
  if (!item || !rules.mayWear(item, bodyLoc) || (worn && rival)) return things;
  return change(change(things, (worn ?? rival)?.id, IN_HAND), id, { mode: ITEM_MODE.worn, bodyLoc });
};

const use: Outcome<{ item: number }> = (things, { item: id }, { identifies }) => {
  const item = itemOf(things, id);
  if (item && identifies(item)) return change(things, id, { itemFlags: item.itemFlags | ITEM_FLAG.aiming });
  // Beside scrolls, the belt has only potions.
  return item?.mode === ITEM_MODE.belt && item.typeCode !== "scro" ? closeColumn(remove(things, id), item) : things;
};

const spend: Outcome<{ cursor: number }> = (things, { cursor }) => remove(things, cursor);

/**
 * What each request leads to if the server does it; only the server knows what comes of those that are missing here. The
 * player has made it with these things in mind: what he lays down is in his hand, and what he takes up finds it empty.
 */
const OUTCOMES: Outcomes = {
  fromGrid: (things, { item }) => lift(things, itemOf(things, item)),
  beltLift: (things, { item }) => lift(things, itemOf(things, item)),
  unequip: (things, { bodyLoc }) => lift(things, itemOn(things, bodyLoc)),

  toGrid: (things, { item, x, y, page }) =>
    change(things, item, { mode: ITEM_MODE.stored, gridX: x, gridY: y, invPage: page }),
  swapCursorBuffer(things, { cursor, target, x, y }) {
    const to = { mode: ITEM_MODE.stored, gridX: x, gridY: y, invPage: itemOf(things, target)?.invPage ?? 0 };
    return change(change(things, target, IN_HAND), cursor, to);
  },
  beltPlace: (things, { cursor, slot }) => change(things, cursor, { mode: ITEM_MODE.belt, gridX: slot }),
  beltSwap(things, { cursor, target }) {
    const to = { mode: ITEM_MODE.belt, gridX: itemOf(things, target)?.gridX ?? 0 };
    return change(change(things, target, IN_HAND), cursor, to);
  },
  equip: wear,
  swapWithBody: wear,
  swapWeapons: (things) =>
    things.map((item) => (OTHER_SET[item.bodyLoc] ? { ...item, bodyLoc: OTHER_SET[item.bodyLoc]! } : item)),

  dropCursor: (things, { item }) => remove(things, item),
  sell: (things, { item }) => remove(things, item),
  socketItem: spend,
  scrollToBook: spend,
  itemToCube: spend,

  useItem: use,
  useBeltItem: use,
  useOnItem(things, { target, armed }) {
    const [item, leaf] = [itemOf(things, target), itemOf(things, armed)];
    // Clicking the scroll itself puts it away.
    const isDone = item === leaf || !((item?.itemFlags ?? 0) & ITEM_FLAG.identified);
    return leaf && isDone ? change(things, armed, { itemFlags: leaf.itemFlags & ~ITEM_FLAG.aiming }) : things;
  },
};

/** From where a request takes an item, and where to; undefined for one that is gone then. */
interface Move {
  readonly from: RealmItemView;
  readonly to: RealmItemView | undefined;
  readonly until: number;
}

/** What tells where an item in this mode is. */
const PLACE: Readonly<Record<number, readonly (keyof RealmItemView)[]>> = {
  [ITEM_MODE.stored]: ["gridX", "gridY", "invPage"],
  [ITEM_MODE.worn]: ["bodyLoc"],
  [ITEM_MODE.belt]: ["gridX"],
};
const isThere = (item: RealmItemView, from: RealmItemView): boolean =>
  item.id === from.id &&
  item.mode === from.mode &&
  (PLACE[item.mode] ?? []).every((key) => item[key] === from[key]) &&
  isArmed(item) === isArmed(from);

/** Without an answer by then, the server has probably refused. */
const ANSWER_MS = 2000;

export function createItemRequests() {
  let moves: readonly Move[] = [];

  /** An item that some answers have moved goes on from there, and so each may come at any time. */
  function expected(things: Things, now: number): Things {
    moves = moves.filter(({ until }) => until > now);
    return moves.reduce(
      (things, { from, to }) => things.flatMap((item) => (isThere(item, from) ? (to ?? []) : item)),
      things,
    );
  }

  return {
    expected,
    /** The shop has refused this item, which the hero keeps. */
    keep(item: number): void {
      moves = moves.filter(({ from, to }) => to !== undefined || from.id !== item);
    },
    /** To be called with each packet that goes out, and the things that the server has confirmed. */
    note(packet: Uint8Array, things: Things, rules: ItemRules, now: number): void {
      const known = CLIENT_PACKET_BY_OPCODE.get(packet[0] ?? -1);
      const outcome = known && (OUTCOMES[known.name] as Outcome<unknown> | undefined);
      if (!outcome) return;
      const before = expected(things, now);
      const after = outcome(before, known.packet.read(packet), rules);
      const moved = before.filter((item) => !after.includes(item));
      // What is taken from where the server has it has all its earlier requests answered.
      const isSettled = ({ from: { id } }: Move) => moved.some((item) => item.id === id && things.includes(item));
      const made = moved.map((from) => ({ from, to: itemOf(after, from.id), until: now + ANSWER_MS }));
      moves = [...moves.filter((move) => !isSettled(move)), ...made];
    },
  };
}
