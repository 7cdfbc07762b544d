/** The other players of a joined game: who they are, the party screen, and the trade with one of them. */
import type { PartyDraw, PartyPanelRenderer } from "../../../social/party/party-panel.ts";
import { Roster } from "../../../social/skar-roster.ts";
import type { RealmTrade } from "../../../social/trade/realm-trade.ts";
import type { TradeRenderers } from "../../../social/trade/trade-panel.ts";
import { none } from "../lazy.ts";
import { type PanelSlot, panelSlot } from "./items-state.ts";

/** Ends with the game. */
export const newGamePlayers = () => ({
  gameRoster: new Roster(),
  /** Made on first use. */
  trade: none<RealmTrade>(),
});

export interface SocialState extends ReturnType<typeof newGamePlayers> {
  readonly partyPanel: PanelSlot<PartyPanelRenderer, PartyDraw>;
  readonly tradePanel: PanelSlot<TradeRenderers, ReturnType<TradeRenderers["draw"]>>;
}

export const createSocialState = (): SocialState => ({
  ...newGamePlayers(),
  partyPanel: panelSlot(),
  tradePanel: panelSlot(),
});
