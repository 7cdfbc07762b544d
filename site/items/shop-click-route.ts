/** What a click on a carried item means while a shop is open. The engine's route decides. */

const SHOP_MODE = Object.freeze({ neutral: 1, sell: 3, repair: 4 });

const NORMAL_CURSOR = 1;
const ROUTE = Object.freeze({ pickup: 1, trade: 2, identify: 3, sellDirect: 4 });

export type InventoryAction = "identify" | "sell-direct" | "pickup" | "sell" | "repair" | "none";

type Route = (cursor: number, mode: number, bodyLoc: number, hasItem: number, ctrl: number, npcOpen: number) => number;

export function shopModeOf(shop: {
  readonly shopOpen: boolean;
  readonly sell: boolean;
  readonly repair: boolean;
}): number {
  if (!shop.shopOpen) return SHOP_MODE.neutral;
  if (shop.repair) return SHOP_MODE.repair;
  return shop.sell ? SHOP_MODE.sell : SHOP_MODE.neutral;
}

interface ItemClick {
  /** 0 for an item in the grid. */
  readonly bodyLoc: number;
  readonly mode: number;
  readonly ctrl: boolean;
}

/** For a click on an item, with a shop open. */
export function inventoryClickAction(route: Route, { bodyLoc, mode, ctrl }: ItemClick): InventoryAction {
  switch (route(NORMAL_CURSOR, mode, bodyLoc, 1, Number(ctrl), 1)) {
    case ROUTE.pickup:
      return "pickup";
    case ROUTE.trade:
      if (mode === SHOP_MODE.sell) return "sell";
      return mode === SHOP_MODE.repair ? "repair" : "none";
    case ROUTE.identify:
      return "identify";
    case ROUTE.sellDirect:
      return "sell-direct";
    default:
      return "none";
  }
}
