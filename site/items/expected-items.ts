/**
 * What the hero's things will be once the server has answered all that was sent. It takes requests in order, and each
 * names the item that it moves: what follows from a refused one is refused too, and nothing is lost.
 */
import { CLIENT_PACKET_BY_OPCODE, type CLIENT_PACKETS } from "../engine/packets/client-packets.ts";
import type { PacketOf } from "../engine/packets/packet.ts";
import { BODY_LOC, ITEM_FLAG, ITEM_MODE, OTHER_ARM, OTHER_SET } from "../engine/values.ts";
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

const BELT_COLUMNS = 4;

type Place = Partial<Pick<RealmItemView, "mode" | "gridX" | "gridY" | "invPage" | "bodyLoc">>;

const IN_HAND: Place = { mode: ITEM_MODE.cursor, bodyLoc: BODY_LOC.none };
const inBelt = (slot: number): Place => ({ mode: ITEM_MODE.belt, gridX: slot });

/** What tells where an item in this mode is. */
const PLACE: Readonly<Record<number, readonly (keyof Place)[]>> = {
  [ITEM_MODE.stored]: ["gridX", "gridY", "invPage"],
  [ITEM_MODE.worn]: ["bodyLoc"],
  [ITEM_MODE.belt]: ["gridX"],
};

const isArmed = ({ itemFlags }: RealmItemView): boolean => (itemFlags & ITEM_FLAG.aiming) !== 0;

export const itemInHand = (things: Things) => things.find(({ mode }) => mode === ITEM_MODE.cursor);
export const itemInBelt = (things: Things, slot: number) =>
  things.find(({ mode, gridX }) => mode === ITEM_MODE.belt && gridX === slot);
/** The one whose spell waits for a target. */
export const armedItem = (things: Things) => things.find(isArmed);
const itemOn = (things: Things, at: number | undefined) =>
  things.find(({ mode, bodyLoc }) => mode === ITEM_MODE.worn && bodyLoc === at);
const itemOf = (things: Things, id: number) => things.find((item) => item.id === id);

const change = (things: Things, id: number, to: Partial<RealmItemView>): Things =>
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
  item && !itemInHand(things) ? closeColumn(change(things, item.id, IN_HAND), item) : things;

/** Lays the item in hand down, and takes up what was there. */
function layDown(things: Things, held: number, to: Place, other?: RealmItemView): Things {
  if (itemInHand(things)?.id !== held) return things;
  return change(other ? change(things, other.id, IN_HAND) : things, held, to);
}

/** Who takes up a weapon for both hands lays down what they hold, if that is one item. */
const wear: Outcome<{ item: number; bodyLoc: number }> = (things, { item: id, bodyLoc }, rules) => {
  const [item, worn, beside] = [itemOf(things, id), itemOn(things, bodyLoc), itemOn(things, OTHER_ARM[bodyLoc])];
  const rival = item?.twoHanded || beside?.twoHanded ? beside : undefined;
  if (!item || !rules.mayWear(item, bodyLoc) || (worn && rival)) return things;
  return layDown(things, id, { mode: ITEM_MODE.worn, bodyLoc }, worn ?? rival);
};

const use: Outcome<{ item: number }> = (things, { item: id }, { identifies }) => {
  const item = itemOf(things, id);
  if (item && identifies(item)) return change(things, id, { itemFlags: item.itemFlags | ITEM_FLAG.aiming });
  // Beside scrolls, the belt has only potions.
  return item?.mode === ITEM_MODE.belt && item.typeCode !== "scro" ? closeColumn(remove(things, id), item) : things;
};

/** The item in hand leaves it for good. */
const spend = (things: Things, id: number): Things => (itemInHand(things)?.id === id ? remove(things, id) : things);

/** What each request leads to if the server does it. Only the server knows what comes of those that are missing here. */
const OUTCOMES: Outcomes = {
  fromGrid: (things, { item }) => lift(things, itemOf(things, item)),
  beltLift: (things, { item }) => lift(things, itemOf(things, item)),
  unequip: (things, { bodyLoc }) => lift(things, itemOn(things, bodyLoc)),

  toGrid: (things, { item, x, y, page }) =>
    layDown(things, item, { mode: ITEM_MODE.stored, gridX: x, gridY: y, invPage: page }),
  swapCursorBuffer(things, { cursor, target, x, y }) {
    const other = itemOf(things, target);
    return other
      ? layDown(things, cursor, { mode: other.mode, gridX: x, gridY: y, invPage: other.invPage }, other)
      : things;
  },
  beltPlace: (things, { cursor, slot }) => layDown(things, cursor, inBelt(slot)),
  beltSwap(things, { cursor, target }) {
    const other = itemOf(things, target);
    return other ? layDown(things, cursor, inBelt(other.gridX), other) : things;
  },
  equip: wear,
  swapWithBody: wear,
  swapWeapons: (things) =>
    things.map((item) => (OTHER_SET[item.bodyLoc] ? { ...item, bodyLoc: OTHER_SET[item.bodyLoc]! } : item)),

  dropCursor: (things, { item }) => spend(things, item),
  stackItems: (things, { cursor }) => spend(things, cursor),
  socketItem: (things, { cursor }) => spend(things, cursor),
  scrollToBook: (things, { cursor }) => spend(things, cursor),
  itemToCube: (things, { cursor }) => spend(things, cursor),
  sell: (things, { item }) => remove(things, item),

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
    /** To be called with each packet that goes out, and the things that the server has confirmed. */
    note(packet: Uint8Array, things: Things, rules: ItemRules, now: number): void {
      const known = CLIENT_PACKET_BY_OPCODE.get(packet[0] ?? -1);
      const outcome = known && (OUTCOMES[known.name] as Outcome<unknown> | undefined);
      if (!outcome) return;
      const before = expected(things, now);
      const after = outcome(before, known.packet.read(packet), rules);
      const moved = before.filter((item) => !after.includes(item));
      moves = [...moves, ...moved.map((from) => ({ from, to: itemOf(after, from.id), until: now + ANSWER_MS }))];
    },
  };
}
