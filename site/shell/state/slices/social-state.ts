/** The other players of a joined game: who they are, the party screen, and the trade with one of them. */
import type { PartyDraw, PartyPanelRenderer } from "../../../social/party/party-panel.ts";
import { Roster } from "../../../social/skar-roster.ts";
import type { RealmTrade } from "../../../social/trade/realm-trade.ts";
import type { TradeRenderers } from "../../../social/trade/trade-panel.ts";
import { none } from "../lazy.ts";
import { panelSlot } from "./items-state.ts";

/** Ends with the game. */
export const newGamePlayers = () => ({
  gameRoster: new Roster(),
  /** Made on first use. */
  trade: none<RealmTrade>(),
});

export const createSocialState = () => ({
  ...newGamePlayers(),
  partyPanel: panelSlot<PartyPanelRenderer, PartyDraw>(),
  tradePanel: panelSlot<TradeRenderers, ReturnType<TradeRenderers["draw"]>>(),
});

export type SocialState = ReturnType<typeof createSocialState>;
