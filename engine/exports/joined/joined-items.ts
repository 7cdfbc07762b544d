/** Exports for the items of a joined game: their locations, names and prices. */
import { type ItemBits, readItem } from "../../../site/engine/item-bits.ts";
import { codeNumber } from "../../../site/engine/item-code.ts";
import {
  ITEM_APPLIED,
  REALM_ITEM_RECORD,
  type RealmItemRecord,
} from "../../../site/engine/records/items-people-quests.ts";
import { BOX_STATE, ITEM_FLAG, TRANSACTION } from "../../../site/engine/values.ts";
import { heldBy, heroGear, onGround } from "../../client/gear-and-stats.ts";
import type { Item } from "../../client/state.ts";
import { itemLines, itemTitle } from "../../language/item-texts.ts";
import { writeLines, writeRecords } from "../../memory.ts";
import { buyPrice, gamblePrice, needsRepair, repairPrice, sellValue } from "../../rules/prices.ts";
import { meetsRequirements, statsFor } from "../../rules/requirements.ts";
import type { EngineContext, Exports } from "../exports.ts";

const NONE = -1;
const REPAIR_FIELD = { mode: 0, durability: 1 };

export const joinedItemExports = ({ memory, joined }: EngineContext): Exports => {
  const itemOf = (guid: number) => joined.client.items.get(guid >>> 0)?.bits;
  const tables = () => joined.client.staticData.tables;

  /** The item's own flags, and what they are to this hero. */
  const flagsOf = ({ guid, bits }: Item, gear: readonly ItemBits[]) =>
    bits.flags |
    (meetsRequirements(bits, joined.client.stats, gear, tables()) ? 0 : ITEM_FLAG.requirementsNotMet) |
    (joined.client.aim?.guid === guid ? ITEM_FLAG.aiming : 0);

  function itemRecord(item: Item, gear: readonly ItemBits[]): RealmItemRecord {
    const { guid, bits, holder } = item;
    return {
      guid,
      holder: holder ?? 0,
      code: codeNumber(bits.code),
      classId: tables().items.get(bits.code)?.classId ?? 0,
      mode: bits.mode,
      x: bits.x,
      y: bits.y,
      page: bits.page,
      bodyLoc: bits.bodyLoc,
      quality: bits.quality,
      flags: flagsOf(item, gear),
      fill: bits.filled | (gear.includes(bits) ? ITEM_APPLIED : 0),
    };
  }

  function list(items: readonly Item[], out: number, capacity: number) {
    const gear = heroGear(joined.client);
    const records = items.slice(0, capacity).map((item) => itemRecord(item, gear));
    return writeRecords(memory, out, REALM_ITEM_RECORD, records);
  }

  const price = (item: ItemBits | undefined, deal: number): number => {
    if (!item || !tables().items.has(item.code)) return NONE;
    if (deal === TRANSACTION.repair) return repairPrice(item, tables());
    return deal === TRANSACTION.gamble ? gamblePrice(item, tables()) : buyPrice(item, tables());
  };

  return {
    q9_realm_client_items(owner, out, capacity) {
      const holder = owner === 0 ? joined.client.hero?.guid : owner >>> 0;
      return list(holder === undefined ? [] : heldBy(joined.client, holder), out, capacity);
    },
    q9_realm_client_ground_items: (out, capacity) => list(onGround(joined.client), out, capacity),
    q9_realm_client_item_gold: (guid) => itemOf(guid)?.gold ?? 0,

    q9_realm_client_item_title(guid, out, capacity) {
      const item = itemOf(guid);
      return writeLines(memory, out, capacity, item ? itemTitle(item, joined.client.staticData) : "");
    },
    q9_realm_client_item_lines(guid, out, capacity) {
      const item = itemOf(guid);
      const { stats, staticData } = joined.client;
      const lines = item ? itemLines(item, statsFor(item, stats, heroGear(joined.client)), staticData) : "";
      return writeLines(memory, out, capacity, lines);
    },

    q9_realm_client_item_box_state(guid) {
      const item = joined.client.items.get(guid >>> 0);
      if (!item) return 0;
      const flags = flagsOf(item, heroGear(joined.client));
      const { itemFound, identified, requirementsNotMet, aiming } = BOX_STATE;
      return (
        itemFound |
        (flags & ITEM_FLAG.identified ? identified : 0) |
        (flags & ITEM_FLAG.requirementsNotMet ? requirementsNotMet : 0) |
        (flags & ITEM_FLAG.aiming ? aiming : 0)
      );
    },

    q9_realm_client_item_price: (guid, _vendor, deal) => price(itemOf(guid), deal),
    q9_realm_client_stock_price(bits, length, _vendor, deal) {
      const ware = readItem(memory.HEAPU8.slice(bits, bits + length), "wire", tables().itemBits);
      return price(ware?.item, deal);
    },
    q9_realm_client_item_sell_value(guid) {
      const item = itemOf(guid);
      const row = item && tables().items.get(item.code);
      return !item || !row || row.isQuestItem ? NONE : sellValue(item, tables());
    },
    q9_realm_client_item_repair_field(guid, field) {
      const item = itemOf(guid);
      if (!item || item.durabilityMax === 0) return NONE;
      return field === REPAIR_FIELD.mode ? item.mode : item.durability;
    },
    q9_realm_client_item_needs_repair(guid) {
      const item = itemOf(guid);
      return Number(item !== undefined && needsRepair(item));
    },
  };
};
