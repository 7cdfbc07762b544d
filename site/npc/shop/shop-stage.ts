/** The stage of a shop: a left press on an offer asks first, a right press buys at once. */

import { servicesOf } from "../../engine/townsperson-services.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import type { Point } from "../../lib/scene.ts";
import type { RealmNpc } from "../realm-npc-state.ts";
import type { StageFactory, StageFrame } from "../stage.ts";
import { priceQuestion } from "./questions.ts";
import { type ShopButton, type ShopState, type VendorItem, vendorItemsFrom } from "./shop-window.ts";

/** A double click buys only once. */
const BUY_COOLDOWN_MS = 500;

const BUTTON_ACTIONS: Readonly<Record<ShopButton, (npc: RealmNpc) => unknown>> = {
  sell: (npc) => npc.setSellMode(!npc.view()?.sellMode),
  repair: (npc) => npc.setRepairMode(!npc.view()?.repairMode),
  repairAll: (npc) => npc.repairAll(),
  exit: (npc) => npc.end(),
};

export const shopStage: StageFactory = (options, { classId }, ask) => {
  const { npc, vendor, canvas, now } = options;
  const name = options.nameOf(classId);
  let boughtAt = Number.NEGATIVE_INFINITY;
  vendor.reset();

  function describe(id: number) {
    const offer = npc()
      .view()
      ?.stock.find(({ guid }) => guid === id);
    return offer ? options.describe(offer) : { lines: [], colours: [] };
  }

  function shopState({ act, pointer, pressed }: Partial<StageFrame> = {}): ShopState {
    const { stock = [], sellMode, repairMode } = npc().view() ?? {};
    return {
      items: vendorItemsFrom(stock, options.itemTable),
      playerItems: options.playerItems(),
      name,
      smith: servicesOf(classId).includes("tradeAndRepair"),
      act: act ?? 1,
      pointer: pointer ?? null,
      downButtons: [pressed ?? null, sellMode ? "sell" : null, repairMode ? "repair" : null],
      gold: options.gold(),
      stashGold: options.stashGold(),
      priceOf: npc().priceOf,
      describe,
    };
  }

  const hitAt = (point: Point) => vendor.hitAt(point, canvas, shopState());

  function buy(id: number): void {
    if (npc().buy(id)) boughtAt = now();
  }

  function pressOffer({ id, invPage }: VendorItem, button: number): void {
    // The page stays when its last offer is sold: one of the next page would lie under his hand.
    vendor.setTab?.(invPage);
    if (button === RIGHT_BUTTON && now() - boughtAt >= BUY_COOLDOWN_MS) buy(id);
    if (button !== LEFT_BUTTON) return;
    const question = priceQuestion(options.string, "Buy", describe(id).lines[0] ?? "", npc().priceOf(id));
    ask({ ...question, yes: () => buy(id) });
  }

  return {
    draw: (frame) => vendor.draw(frame.ctx, shopState(frame)),
    drawOverlay: (frame) => vendor.drawOverlay?.(frame.ctx, shopState(frame)),
    press(point, button) {
      const hit = hitAt(point);
      if (hit?.kind === "tab") vendor.setTab?.(hit.tab);
      if (hit?.kind === "offer") pressOffer(hit.item, button);
      if (hit?.kind === "mine" && button === LEFT_BUTTON) options.sell(hit.item.id);
      if (hit?.kind === "shelf" && button === LEFT_BUTTON) options.layOnShelf();
      return hit !== null;
    },
    controlAt(point) {
      const hit = hitAt(point);
      if (hit?.kind === "tab") return `tab ${hit.tab}`;
      if (hit?.kind === "button") return hit.button;
      // With an empty hand, a finger there means the offer beside it.
      if (hit?.kind === "shelf" && options.holdsItem()) return "shelf";
      return hit && "item" in hit ? hit.item.id : null;
    },
    click(point) {
      const hit = hitAt(point);
      if (hit?.kind === "button") BUTTON_ACTIONS[hit.button](npc());
    },
    scroll(rows) {
      vendor.scrollBy?.(rows);
      return vendor.scrollBy !== undefined;
    },
    targets: () => vendor.targets(canvas, shopState()),
    offerAt(point) {
      const hit = hitAt(point);
      return hit?.kind === "offer" ? hit.item.id : 0;
    },
  };
};
