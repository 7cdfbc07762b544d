/** Items of the joined game, their prices, and the hero's stats including equipment. */
import { recordsAt } from "../../engine/engine-records.ts";
import { codeNumber, GOLD_CODE } from "../../engine/item-code.ts";
import { beforeNul } from "../../engine/packets/message.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { ITEM_APPLIED, REALM_ITEM_RECORD, type RealmItemRecord } from "../../engine/records/items-people-quests.ts";
import { MOST_RECORDS } from "../../engine/records/limits.ts";
import { CHARACTER_SCREEN_VALUES } from "../../engine/records/session-hero.ts";
import { latin1 } from "../../lib/tables.ts";
import type { ProtocolMemory } from "./memory.ts";

type ItemFields = Omit<RealmItemRecord, "fill">;

export interface HeldItem extends ItemFields {
  /** How many of its sockets are filled. */
  readonly fillers: number;
  readonly applied: boolean;
}

export interface GroundItem extends ItemFields {
  /** Amount of a gold pile, else −1. */
  readonly gold: number;
}

export interface RepairInfo {
  readonly needs: boolean;
  /** The two words that the request for a repair carries. */
  readonly mode: number;
  readonly durability: number;
}

const GOLD = codeNumber(GOLD_CODE);
const LONGEST_FILE_NAME = 64;

export function itemMembers({ engine, pass, writtenCount }: ProtocolMemory) {
  function readItems(name: "q9_realm_client_items" | "q9_realm_client_ground_items", ...owner: [guid: number] | []) {
    const most = MOST_RECORDS[name];
    return engine.withScratch(most * REALM_ITEM_RECORD.size, (address) => {
      const count = writtenCount(Math.max(0, engine.call(name, ...owner, BigInt(address), most)), most, "item");
      return recordsAt(engine, REALM_ITEM_RECORD, address, count);
    });
  }

  const q9gsClientHeroStat = (stat: number, layer = 0, base = false): number =>
    engine.has("q9_realm_client_hero_stat") ? engine.call("q9_realm_client_hero_stat", stat, layer, base ? 1 : 0) : 0;

  return {
    /** What a player holds, the cursor item first; guid 0 is the own hero. Null when this engine doesn't support it. */
    q9gsClientItems(ownerGuid = 0): HeldItem[] | null {
      if (!engine.has("q9_realm_client_items")) return null;
      return readItems("q9_realm_client_items", ownerGuid).map(({ fill, ...item }) => ({
        ...item,
        fillers: fill & 0xff,
        applied: (fill & ITEM_APPLIED) !== 0,
      }));
    },
    /** Null when this engine doesn't support it. */
    q9gsClientGroundItems(): GroundItem[] | null {
      if (!engine.has("q9_realm_client_ground_items")) return null;
      return readItems("q9_realm_client_ground_items").map(({ fill: _, ...item }) => ({
        ...item,
        gold: item.code === GOLD ? engine.call("q9_realm_client_item_gold", item.guid) : -1,
      }));
    },
    /** `BOX_STATE` bits; 0 when this engine doesn't support it. */
    q9gsClientItemBoxState: (guid: number): number =>
      engine.has("q9_realm_client_item_box_state") ? engine.call("q9_realm_client_item_box_state", guid) >>> 0 : 0,
    /** The picture that an item draws in a grid. */
    q9gsClientItemInvFile(guid: number): string | null {
      if (!engine.has("q9_realm_client_item_inventory_file")) return null;
      const address = engine.address("q9_realm_client_item_inventory_file", guid);
      return address === 0 ? null : latin1(beforeNul(engine.copy(address, LONGEST_FILE_NAME)));
    },
    /** A stat of the hero with what he wears, or his own alone. */
    q9gsClientHeroStat,
    /** Sixteen values in the order of `CHARACTER_SCREEN_VALUES`, then the stamina he has without items. */
    q9gsClientCharacterScreen(expansion: boolean): number[] | null {
      if (!engine.has("q9_realm_client_character_screen")) return null;
      const { size } = CHARACTER_SCREEN_VALUES;
      const values = engine.withScratch(size, (address) => {
        const result = engine.call("q9_realm_client_character_screen", expansion ? 1 : 0, BigInt(address));
        return result === 0 ? null : [...new Int32Array(engine.copy(address, size).buffer)];
      });
      return values && [...values, q9gsClientHeroStat(STAT.staminaMax, 0, true) >> 8];
    },
    /** −1 when the engine can't price it. */
    q9gsClientItemPrice: (itemGuid: number, vendorId: number, transaction: number): number =>
      engine.call("q9_realm_client_item_price", itemGuid, vendorId, transaction),
    /** The same for an item of a shop, given by its bits. */
    q9gsClientStockPrice: (bits: Uint8Array, vendorId: number, transaction: number): number =>
      engine.call("q9_realm_client_stock_price", ...pass(bits), vendorId, transaction),
    q9gsClientSellValue(itemGuid: number, npcClass: number): number | null {
      if (!engine.has("q9_realm_client_item_sell_value")) return null;
      const value = engine.call("q9_realm_client_item_sell_value", itemGuid, npcClass);
      return value < 0 ? null : value;
    },
    q9gsClientRepairInfo(itemGuid: number): RepairInfo | null {
      const field = "q9_realm_client_item_repair_field";
      const mode = engine.has(field) ? engine.call(field, itemGuid, 0) : -1;
      if (mode < 0) return null;
      const needs = engine.call("q9_realm_client_item_needs_repair", itemGuid) !== 0;
      return { needs, mode, durability: engine.call(field, itemGuid, 1) };
    },
  };
}
