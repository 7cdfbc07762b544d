/** Selling and repairing what the hero carries, while a shop is open. */

import { ITEM_MODE, TRANSACTION } from "../../engine/values.ts";
import { inventoryItemAt } from "../../items/inventory-panel.ts";
import type { ItemClick } from "../../items/realm-storage-input.ts";
import { inventoryClickAction, shopModeOf } from "../../items/shop-click-route.ts";
import { priceQuestion } from "../../npc/shop/questions.ts";
import { expectedThings } from "../items/expected.ts";
import { itemName } from "../items/item-tips.ts";
import { mayMoveItem } from "../joined/action-sender.ts";
import { engineOf, gameText, type Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";
import { realmShopView } from "../state/slices/npc-state.ts";
import { realmNpc } from "./conversation.ts";

/** Returns whether the request went out. */
export function sellItem(shell: Shell, itemId: number, mode: number = ITEM_MODE.stored): boolean {
  const shop = realmShopView(shell);
  if (!shop) return false;
  return realmNpc(shell).sell(itemId, mode, protocolOf(shell)?.q9gsClientSellValue(itemId, shop.classId) ?? 0);
}

/** Whoever has chosen Repair hands the item over to have it repaired. */
export function layOnShelf(shell: Shell): void {
  const { held } = expectedThings(shell);
  if (!held) return;
  if (realmShopView(shell)?.repairMode) realmCarriedClick(shell, held.id, "repair");
  else if (mayMoveItem(shell)) sellItem(shell, held.id, ITEM_MODE.cursor);
}

/** Asks for the player's consent to the price. Returns false for an item that needs no repair. */
function askRepair(shell: Shell, itemId: number, vendorClass: number): boolean {
  const protocol = protocolOf(shell);
  const info = protocol?.q9gsClientRepairInfo(itemId);
  if (!protocol || !info?.needs) return false;
  const npc = realmNpc(shell);
  const price = Math.max(0, protocol.q9gsClientItemPrice(itemId, vendorClass, TRANSACTION.repair));
  const item = shell.game.snapshot.items.find(({ id }) => id === itemId);
  const name = item ? itemName(shell, item).name : "";
  const question = priceQuestion((index) => gameText(shell, index), "Repair", name, price);
  const yes = () => npc.repair(itemId, info.mode, info.durability);
  return shell.npc.screen.object?.ask({ ...question, yes, no: () => npc.setRepairMode(false) }) ?? false;
}

/** A click on one of the hero's items. "sell" is a sale in sell mode, which it ends. Returns whether it was taken. */
export function realmCarriedClick(shell: Shell, itemId: number, act: "repair" | "sell" | "sell-direct"): boolean {
  const shop = realmShopView(shell);
  if (!shop) return false;
  if (act === "repair") return askRepair(shell, itemId, shop.classId);
  const sent = sellItem(shell, itemId);
  if (sent && act === "sell") realmNpc(shell).setSellMode(false);
  return sent;
}

/** Offers a click on the inventory to the open shop. Returns whether the shop took it. */
export function clickForShop(
  shell: Shell,
  { x, y, primary, held, items, inventory }: ItemClick,
  ctrl: boolean,
): boolean {
  const shop = realmShopView(shell);
  if (!shop || !primary || held || !inventory) return false;
  const item = inventoryItemAt(inventory, items, x, y);
  if (!item) return false;
  const mode = shopModeOf({ shopOpen: true, sell: shop.sellMode, repair: shop.repairMode });
  const action = inventoryClickAction((...args) => engineOf(shell).call("q9_client_inv_click_route", ...args), {
    bodyLoc: item.bodyLoc,
    mode,
    ctrl,
  });
  if (action !== "repair" && action !== "sell" && action !== "sell-direct") return false;
  // It may be on its way to where the player still sees another one. Where he sees none, he has just laid it down.
  const seen = inventoryItemAt(inventory, shell.game.snapshot.items, x, y);
  if (!seen || seen.id === item.id) realmCarriedClick(shell, item.id, action);
  return true;
}
