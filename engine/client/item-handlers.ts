/** Handlers of item packets: items of the hero, of other players, and on the ground. */
import { type ItemBits, readItem } from "../../site/engine/item-bits.ts";
import { ITEM_ACTION } from "../../site/engine/packets/server-packets.ts";
import { ITEM_MODE } from "../../site/engine/values.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import type { ClientState } from "./state.ts";

const bitsOf = (client: ClientState, bits: Uint8Array): ItemBits | undefined =>
  readItem(bits, "wire", client.staticData.tables.itemBits)?.item;

/** Shop stock has no owner; the page reads those packets itself. */
const SHOP: ReadonlySet<number> = new Set([ITEM_ACTION.stockShop, ITEM_ACTION.emptyShop]);
/** These actions remove an item from its place: it moves to the cursor if its bits say so, and is deleted otherwise. */
const TAKEN: ReadonlySet<number> = new Set([ITEM_ACTION.fromBelt, ITEM_ACTION.fromGrid, ITEM_ACTION.fromBody]);

function put(client: ClientState, guid: number, action: number, bits: ItemBits, holder: number | null): void {
  if (TAKEN.has(action) && bits.mode !== ITEM_MODE.cursor) client.items.delete(guid);
  else client.items.set(guid, { guid, bits, holder });
}

export const ITEM_HANDLERS = {
  item(client, { action, guid, bits: packed }) {
    const bits = SHOP.has(action) ? undefined : bitsOf(client, packed);
    if (!bits || !client.hero) return;
    const lies = bits.mode === ITEM_MODE.ground || bits.mode === ITEM_MODE.dropping;
    put(client, guid, action, bits, lies ? null : client.hero.guid);
  },
  ownedItem(client, { action, guid, owner, bits: packed }) {
    const bits = bitsOf(client, packed);
    if (!bits) return;
    // What another player holds on his cursor is not seen.
    if (owner !== client.hero?.guid && TAKEN.has(action)) client.items.delete(guid);
    else put(client, guid, action, bits, owner);
  },
  clearCursor(client) {
    for (const { guid, bits, holder } of client.items.values()) {
      if (bits.mode === ITEM_MODE.cursor && holder === client.hero?.guid) client.items.delete(guid);
    }
  },

  corpseTakesItems(client, { on, owner }) {
    if (!on) return;
    for (const { guid, bits, holder } of client.items.values()) {
      if (bits.mode === ITEM_MODE.worn && holder === owner) client.items.delete(guid);
    }
  },
  corpse({ corpses }, { on, owner, corpse }) {
    if (on) corpses.set(corpse, owner);
    else corpses.delete(corpse);
  },
} satisfies PacketHandlers;
