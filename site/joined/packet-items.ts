/**
 * Tracks where items are from the server's item packets: the fall-back for engines that can't list their items. Also
 * keeps each item's bits, for its tooltip.
 */
import { type ItemHead, readItemHead } from "../engine/item-bits.ts";
import { codeNumber, GOLD_CODE } from "../engine/item-code.ts";
import { onOpcode, onPacket, packetDispatcher } from "../engine/packets/packet-dispatcher.ts";
import { AIM_KIND, AIM_WORD, ITEM_ACTION, SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import { ITEM_FLAG, ITEM_MODE, UNIT_TYPE } from "../engine/values.ts";
import { isOnGround, type PlacedItem } from "./item-view.ts";
import type { ItemTable } from "./tables/items.ts";

/** An item as its packet described it. */
export interface PacketItem extends PlacedItem {
  readonly bits: Uint8Array;
}

/** Amount of a gold pile; −1 for any other item. */
export const goldAmountOf = ({ code, flags, gold }: ItemHead): number =>
  code === GOLD_CODE && (flags & ITEM_FLAG.compact) !== 0 ? gold : -1;

/** The item that the cursor aims with. */
export interface ItemInUse {
  readonly id: number;
  readonly kind: number;
}

const OWN_ACTIONS: ReadonlySet<number> = new Set([0, 1, 2, 3, 4, 10, 11, 12, 13, 14, 15, 16, 18]);
const OWNED_ACTIONS: ReadonlySet<number> = new Set([5, 6, 7, 8, 9, 17, 19, 20, 21, 22, 23]);

/** These say nothing of where a player's item is. */
const SHOP_AND_SOCKET: ReadonlySet<number> = new Set([
  ITEM_ACTION.stockShop,
  ITEM_ACTION.emptyShop,
  ITEM_ACTION.intoSocket,
]);
const REMOVALS: ReadonlySet<number> = new Set([
  ITEM_ACTION.fromGrid,
  ITEM_ACTION.fromBody,
  ITEM_ACTION.fromBelt,
  ITEM_ACTION.fallsFromBody,
]);

/** Kinds of use that pick their target in the inventory. */
const TARGETS_INVENTORY: ReadonlySet<number> = new Set([0, 2]);

export function createPacketItems(table: Pick<ItemTable, "byCode">) {
  let items = new Map<number, PacketItem>();
  let ownGuid: number | null = null;
  let cursorId = 0;
  let inUse: ItemInUse | null = null;
  let packetsSeen = 0;
  let inventoryRequests = 0;

  const isOwn = ({ owner }: PlacedItem) => owner === null || owner === ownGuid;

  function remove(id: number): void {
    items.delete(id);
    if (cursorId === id) cursorId = 0;
    if (inUse?.id === id) inUse = null;
  }
  const removeAll = (wanted: (item: PacketItem) => boolean) => {
    for (const item of [...items.values()].filter(wanted)) remove(item.id);
  };

  function put(id: number, owner: number | null, head: ItemHead, bits: Uint8Array): void {
    const entry = table.byCode(codeNumber(head.code));
    if (!entry) {
      remove(id);
      return;
    }
    const item: PacketItem = { ...head, id, owner, entry, goldAmount: goldAmountOf(head), bits };
    if (item.mode === ITEM_MODE.worn) {
      const isThere = ({ mode, bodyLoc }: PlacedItem) => mode === ITEM_MODE.worn && bodyLoc === item.bodyLoc;
      removeAll((other) => other.id !== id && other.owner === owner && isThere(other));
    }
    items.set(id, item);
    if (item.mode === ITEM_MODE.cursor && isOwn(item)) cursorId = id;
    else if (cursorId === id) cursorId = 0;
  }

  function takeItem(id: number, owner: number | null, action: number, bits: Uint8Array): void {
    packetsSeen++;
    const known = owner === null ? OWN_ACTIONS : OWNED_ACTIONS;
    if (!known.has(action) || SHOP_AND_SOCKET.has(action)) return;
    const head = readItemHead(bits);
    const held = items.get(id);
    const isRemoval = REMOVALS.has(action);
    if (!head || head.mode === ITEM_MODE.socketed) remove(id);
    // One that lies on the ground by now has left its owner's keeping before.
    else if (isRemoval && owner !== null && held && isOnGround(held)) return;
    else if (isRemoval && head.mode !== ITEM_MODE.cursor) remove(id);
    else put(id, owner, head, bits);
  }

  function aim(kind: number, id: number, word: number): void {
    const item = items.get(id);
    const mark = (flags: number) => item && items.set(id, { ...item, flags });
    if (kind === AIM_KIND.disarmed && word === AIM_WORD) {
      mark((item?.flags ?? 0) & ~ITEM_FLAG.aiming);
      inUse = null;
      return;
    }
    if (!item) return;
    if (word === AIM_WORD) mark(item.flags | ITEM_FLAG.aiming);
    inUse = { id, kind };
    if (TARGETS_INVENTORY.has(kind)) inventoryRequests++;
  }

  const take = packetDispatcher(
    onPacket(SERVER_PACKETS.item, ({ guid, action, bits }) => takeItem(guid, null, action, bits)),
    onPacket(SERVER_PACKETS.ownedItem, ({ guid, owner, action, bits }) => takeItem(guid, owner, action, bits)),
    onPacket(SERVER_PACKETS.removeUnit, ({ type, guid }) => {
      if (type === UNIT_TYPE.item) remove(guid);
    }),
    onPacket(SERVER_PACKETS.aimItem, ({ kind, guid, word }) => aim(kind, guid, word)),
    onPacket(SERVER_PACKETS.clearCursor, ({ type, guid }) => {
      if (type === UNIT_TYPE.player && guid === ownGuid && cursorId !== 0) remove(cursorId);
    }),
    onPacket(SERVER_PACKETS.corpseTakesItems, ({ on: taken, owner }) => {
      const isOwned = (item: PacketItem) => item.owner === owner || (item.owner === null && owner === ownGuid);
      if (taken) removeAll((item) => item.mode === ITEM_MODE.worn && isOwned(item));
    }),
    // What lies in the new act, and what the others wear, comes again.
    onOpcode(SERVER_PACKETS.loadAct, () => removeAll((item) => !isOwn(item) || isOnGround(item))),
  );

  return {
    reset(): void {
      items = new Map();
      cursorId = 0;
      inUse = null;
      packetsSeen = 0;
      inventoryRequests = 0;
    },
    setOwner(guid: number | null): void {
      ownGuid = guid;
    },
    take,
    get: (id: number): PacketItem | undefined => items.get(id),
    own: (): PacketItem[] => [...items.values()].filter(isOwn),
    /** What a player wears; null is the own hero. */
    wornBy: (owner: number | null): PacketItem[] =>
      [...items.values()].filter(
        (item) => item.mode === ITEM_MODE.worn && (owner === null ? isOwn(item) : item.owner === owner),
      ),
    get cursorId(): number {
      return cursorId;
    },
    get inUse(): ItemInUse | null {
      return inUse;
    },
    get packetsSeen(): number {
      return packetsSeen;
    },
    takeInventoryAsks(): number {
      const asks = inventoryRequests;
      inventoryRequests = 0;
      return asks;
    },
  };
}
