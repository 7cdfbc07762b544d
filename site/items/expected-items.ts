/**
 * What the hero's things will be once the server has answered all that was sent. It takes requests in order, and each
 * names the item that it moves: what follows from a refused one is refused too, and nothing is lost.
 */
import { CLIENT_PACKET_BY_OPCODE, type CLIENT_PACKETS } from "../engine/packets/client-packets.ts";
import type { PacketOf } from "../engine/packets/packet.ts";
import { BODY_LOC, ITEM_FLAG, ITEM_MODE, ITEM_PAGE, OTHER_ARM, OTHER_SET } from "../engine/values.ts";
import type { RealmItemView } from "../joined/item-view.ts";

export type Things = readonly RealmItemView[];

export interface ItemRules {
  isPotion(item: RealmItemView): boolean;
  /** Its spell waits for a target. */
  identifies(item: RealmItemView): boolean;
  mayWear(item: RealmItemView, bodyLoc: number): boolean;
  fitsCube(item: RealmItemView, things: Things): boolean;
}

type Outcome<Packet> = (things: Things, packet: Packet, rules: ItemRules) => Things;
type Outcomes = {
  readonly [Name in keyof typeof CLIENT_PACKETS]?: Outcome<PacketOf<(typeof CLIENT_PACKETS)[Name]>>;
};

const BELT_COLUMNS = 4;

type Place = Pick<RealmItemView, "mode" | "gridX" | "gridY" | "invPage" | "bodyLoc">;

const IN_HAND: Place = { mode: ITEM_MODE.cursor, gridX: 0, gridY: 0, invPage: ITEM_PAGE.none, bodyLoc: BODY_LOC.none };
const inGrid = (at: Pick<Place, "gridX" | "gridY" | "invPage">): Place => ({
  ...IN_HAND,
  mode: ITEM_MODE.stored,
  ...at,
});
const inBelt = (slot: number): Place => ({ ...IN_HAND, mode: ITEM_MODE.belt, gridX: slot });
const wornOn = (bodyLoc: number): Place => ({ ...IN_HAND, mode: ITEM_MODE.worn, bodyLoc });

export const itemInHand = (things: Things) => things.find(({ mode }) => mode === ITEM_MODE.cursor);
export const itemInBelt = (things: Things, slot: number) =>
  things.find(({ mode, gridX }) => mode === ITEM_MODE.belt && gridX === slot);
/** The one whose spell waits for a target. */
export const armedItem = (things: Things) => things.find(({ itemFlags }) => itemFlags & ITEM_FLAG.aiming);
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
  return layDown(things, id, wornOn(bodyLoc), worn ?? rival);
};

const use: Outcome<{ item: number }> = (things, { item: id }, rules) => {
  const item = itemOf(things, id);
  if (item && rules.identifies(item)) return change(things, id, { itemFlags: item.itemFlags | ITEM_FLAG.aiming });
  return item && rules.isPotion(item) ? closeColumn(remove(things, id), item) : things;
};

/** The belt takes potions and scrolls. */
function toBelt(things: Things, held: number, slot: number, rules: ItemRules, other?: RealmItemView): Things {
  const item = itemOf(things, held);
  const fits = item && (rules.isPotion(item) || item.typeCode === "scro");
  return fits ? layDown(things, held, inBelt(slot), other) : things;
}

/** The item in hand goes into another one. */
const mergeInto: Outcome<{ cursor: number }> = (things, { cursor }) =>
  itemInHand(things)?.id === cursor ? remove(things, cursor) : things;

/** What each request leads to if the server does it. Only the server knows what comes of those that are missing here. */
const OUTCOMES: Outcomes = {
  fromGrid: (things, { item }) => lift(things, itemOf(things, item)),
  beltLift: (things, { item }) => lift(things, itemOf(things, item)),
  unequip: (things, { bodyLoc }) => lift(things, itemOn(things, bodyLoc)),

  toGrid: (things, { item, x, y, page }) => layDown(things, item, inGrid({ gridX: x, gridY: y, invPage: page })),
  swapCursorBuffer(things, { cursor, target, x, y }) {
    const other = itemOf(things, target);
    return other ? layDown(things, cursor, inGrid({ gridX: x, gridY: y, invPage: other.invPage }), other) : things;
  },
  beltPlace: (things, { cursor, slot }, rules) => toBelt(things, cursor, slot, rules),
  beltSwap(things, { cursor, target }, rules) {
    const other = itemOf(things, target);
    return other ? toBelt(things, cursor, other.gridX, rules, other) : things;
  },
  equip: wear,
  swapWithBody: wear,
  swapWeapons: (things) => things.map((item) => ({ ...item, bodyLoc: OTHER_SET[item.bodyLoc] ?? item.bodyLoc })),

  dropCursor: (things, { item }) => (itemInHand(things)?.id === item ? remove(things, item) : things),
  stackItems: mergeInto,
  socketItem: mergeInto,
  scrollToBook: mergeInto,
  itemToCube(things, packet, rules) {
    const item = itemOf(things, packet.cursor);
    return item && rules.fitsCube(item, things) ? mergeInto(things, packet, rules) : things;
  },
  sell: (things, { item }) => remove(things, item),

  useItem: use,
  useBeltItem: use,
  useOnItem(things, { target, armed }) {
    const [item, leaf] = [itemOf(things, target), itemOf(things, armed)];
    // Clicking the scroll itself puts it away.
    const isDone = target === armed || !((item?.itemFlags ?? 0) & ITEM_FLAG.identified);
    return leaf && isDone ? change(things, armed, { itemFlags: leaf.itemFlags & ~ITEM_FLAG.aiming }) : things;
  },
};

function after(things: Things, packet: Uint8Array, rules: ItemRules): Things {
  const known = CLIENT_PACKET_BY_OPCODE.get(packet[0] ?? -1);
  const outcome = known && (OUTCOMES[known.name] as Outcome<unknown> | undefined);
  return outcome ? outcome(things, known.packet.read(packet), rules) : things;
}

const stateOf = (item: RealmItemView | undefined) =>
  item && [item.mode, item.gridX, item.gridY, item.invPage, item.bodyLoc, item.itemFlags].join();

/** The ids of those that are elsewhere in `later`, or gone. */
const changes = (things: Things, later: Things): readonly number[] =>
  things.filter((item) => stateOf(item) !== stateOf(itemOf(later, item.id))).map(({ id }) => id);

/** Without an answer by then, the server has probably refused. */
const ANSWER_MS = 2000;

export function createItemRequests() {
  let open: readonly { readonly packet: Uint8Array; readonly until: number }[] = [];
  /** As the server had confirmed them when `open` was last looked through. */
  let before: Things = [];

  /** The server answers in order: one request that it has done ends the wait for all before it. */
  function forgetAnswered(now: Things, rules: ItemRules): void {
    let things = before;
    let answered = 0;
    for (const [i, { packet }] of open.entries()) {
      const next = after(things, packet, rules);
      const [wanted, seen, missing] = [changes(things, next), changes(before, now), changes(next, now)];
      things = next;
      if (!wanted.some((id) => seen.includes(id)) || wanted.some((id) => missing.includes(id))) continue;
      answered = i + 1;
      before = next;
    }
    open = open.slice(answered);
    before = now;
  }

  return {
    note(packet: Uint8Array, now: number): void {
      open = [...open, { packet, until: now + ANSWER_MS }];
    },
    expected(things: Things, rules: ItemRules, now: number): Things {
      open = open.filter(({ until }) => until > now);
      forgetAnswered(things, rules);
      return open.reduce((before, { packet }) => after(before, packet, rules), things);
    },
  };
}
