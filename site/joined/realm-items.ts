/**
 * The items of a joined game: on the ground, on the hero and on the other players. They come from the engine's client,
 * with the server's item packets as the fall-back for an engine that can't list them.
 */
import { readItemHead } from "../engine/item-bits.ts";
import { codeNumber } from "../engine/item-code.ts";
import { cutPackets, type PacketSizer } from "../engine/packets/packet-run.ts";
import { STAT } from "../engine/packets/server-packets.ts";
import type { ItemSockets } from "../engine/parsers/item-presentations.ts";
import { pairWeaponClass } from "../engine/player-weapon-class.ts";
import { BODY_LOC, ITEM_MODE, NO_BELT } from "../engine/values.ts";
import { type ItemState, isOnGround, type PlacedItem, presentItem, type RealmItemView } from "./item-view.ts";
import { createPacketItems, goldAmountOf, type ItemInUse } from "./packet-items.ts";
import type { WornItems } from "./realm-player-state.ts";
import type { ItemTable } from "./tables/items.ts";

/** An item as the engine's client returns it. */
export interface EngineItem extends ItemState {
  readonly guid: number;
  readonly code: number;
  /** Amount of a gold pile on the ground, else −1. */
  readonly gold?: number;
}

/** Optional engine queries; each returns null when unsupported. */
export interface RealmWorldOptions {
  readonly items: Pick<ItemTable, "byCode">;
  /** What a player holds, by his guid; 0 is the own hero. */
  readonly heldItems?: (owner: number) => readonly EngineItem[] | null;
  readonly groundItems?: () => readonly EngineItem[] | null;
  readonly useItemState?: () => ItemInUse | null;
  readonly heroStat?: (stat: number) => number;
  /** How the own items' sockets are drawn, by item. */
  readonly sockets?: () => ReadonlyMap<number, ItemSockets> | null;
}

export type RealmWorld = ReturnType<typeof createRealmWorld>;

const BARE_HANDS = "hth";

/** The leading fields of an item's bits; null for an ear and for bits that are cut short. */
export function decodeItemHeader(bytes: Uint8Array) {
  const head = readItemHead(bytes);
  if (!head) return null;
  const { code, gold: _, filled, ...fields } = head;
  return { ...fields, code: codeNumber(code), goldAmount: goldAmountOf(head), socketCount: filled };
}

export function createRealmWorld({
  items,
  heldItems = () => null,
  groundItems = () => null,
  useItemState,
  heroStat = () => 0,
  sockets = () => null,
}: RealmWorldOptions) {
  const packets = createPacketItems(items);
  let ownGuid: number | null = null;
  /** The engine listed the ground items at the last delivery, so it is the source for all items. */
  let engineDecides = false;
  let held = new Map<number, readonly PlacedItem[] | null>();
  /** Asked for until the next delivery. */
  let drawnSockets: ReadonlyMap<number, ItemSockets> | null = null;

  const place = (list: readonly EngineItem[], owner: number | null, goldOf: (item: EngineItem) => number) =>
    list.flatMap((item): PlacedItem[] => {
      const entry = items.byCode(item.code);
      return entry ? [{ ...item, id: item.guid, owner, entry, goldAmount: goldOf(item) }] : [];
    });

  /** Cached per player until the next delivery; null when the engine can't list them. */
  function heldBy(owner: number | null): readonly PlacedItem[] | null {
    const key = owner === null || owner === ownGuid ? 0 : owner;
    const known = held.get(key);
    if (known !== undefined) return known;
    const list = heldItems(key);
    const goldOf = ({ guid }: EngineItem) => packets.get(guid)?.goldAmount ?? -1;
    const result = list && place(list, key === 0 ? ownGuid : key, goldOf);
    held.set(key, result);
    return result;
  }

  function ownItems(): readonly PlacedItem[] {
    const ground = engineDecides ? groundItems() : null;
    if (ground) return [...place(ground, null, ({ gold = -1 }) => gold), ...(heldBy(null) ?? [])];
    const inHand = heldBy(null);
    return inHand ? [...packets.own().filter(isOnGround), ...inHand] : packets.own();
  }

  function withSockets(view: RealmItemView): RealmItemView {
    if (!view.socketed) return view;
    drawnSockets ??= sockets() ?? new Map();
    const drawn = drawnSockets.get(view.id);
    return drawn ? { ...view, sockets: drawn } : view;
  }

  const wornItems = (owner: number | null): readonly PlacedItem[] =>
    heldBy(owner)?.filter(({ mode }) => mode === ITEM_MODE.worn) ?? packets.wornBy(owner);

  function weaponsOf(owner: number | null) {
    const weapons = wornItems(owner).filter(({ entry }) => entry.kind === "weapons");
    const right = weapons.find(({ bodyLoc }) => bodyLoc === BODY_LOC.rightArm);
    const left = weapons.find(({ bodyLoc }) => bodyLoc === BODY_LOC.leftArm);
    return { right, left, leading: right ?? left };
  }

  /** What a player's hands hold, as art files name it. */
  function weaponClassOf(owner: number | null = null): string {
    const { right, left, leading } = weaponsOf(owner);
    if (!leading) return BARE_HANDS;
    if (right && left && !right.entry.twoHanded && !left.entry.twoHanded) {
      const pair = pairWeaponClass(left.entry.wclass.toLowerCase(), right.entry.wclass.toLowerCase());
      if (pair) return pair;
    }
    const { twoHanded, twoHandedWclass, wclass } = leading.entry;
    return ((twoHanded && twoHandedWclass) || wclass || BARE_HANDS).toLowerCase();
  }

  const weaponIdOf = (owner: number | null) => weaponsOf(owner).leading?.id ?? 0;
  const wornBy = (owner: number | null = null): RealmItemView[] => wornItems(owner).map(presentItem);

  return {
    reset(): void {
      packets.reset();
      held = new Map();
    },
    setOwner(guid?: number | null): void {
      ownGuid = guid == null ? null : guid >>> 0;
      packets.setOwner(ownGuid);
    },
    /** Takes a delivery that the engine's client has had already. */
    feed(bytes: Uint8Array, sizeOf: PacketSizer): void {
      held = new Map();
      drawnSockets = null;
      engineDecides = groundItems() !== null;
      if (engineDecides) return;
      for (const { bytes: packet } of cutPackets(bytes, sizeOf).packets) packets.take(packet);
    },
    /** What the hero has, and what lies on the ground. */
    itemViews: (): RealmItemView[] => ownItems().map(presentItem).map(withSockets),
    /** What a player wears; without a guid the own hero, as in the next two. */
    wornBy,
    weaponClassOf,
    /** All that decides how a player is dressed and armed. */
    lookOf: (owner: number | null = null): WornItems => ({
      weaponClass: weaponClassOf(owner),
      primaryWeaponId: weaponIdOf(owner),
      items: wornBy(owner),
    }),
    /** An item's bits as the server sent them. */
    rawItem: (id: number): Uint8Array | null => packets.get(id)?.bits ?? null,
    get gold(): number {
      return heroStat(STAT.gold) >>> 0;
    },
    get stashGold(): number {
      return heroStat(STAT.stashGold) >>> 0;
    },
    /** The item on the cursor, 0 for none. */
    get cursorId(): number {
      const inHand = heldBy(null);
      return inHand ? (inHand.find(({ mode }) => mode === ITEM_MODE.cursor)?.id ?? 0) : packets.cursorId;
    },
    get useItem(): ItemInUse | null {
      return engineDecides && useItemState ? useItemState() : packets.inUse;
    },
    beltRecord(): number {
      const belt = wornItems(null).find(({ bodyLoc, entry }) => bodyLoc === BODY_LOC.belt && entry.belt >= 0);
      return belt?.entry.belt ?? NO_BELT;
    },
    /** The hero's weapon, 0 for none. */
    get weaponId(): number {
      return weaponIdOf(null);
    },
    // For automation.
    get itemPacketsSeen(): number {
      return packets.packetsSeen;
    },
    get ownItemCount(): number {
      return ownItems().length;
    },
    takeInventoryAsks: packets.takeInventoryAsks,
  };
}
