/** The other players of a joined game: who they are, the party screen, and the trade with one of them. */
import type { PartyDraw, PartyPanelRenderer } from "../../../social/party/party-panel.ts";
import { Roster } from "../../../social/skar-roster.ts";
import type { RealmTrade } from "../../../social/trade/realm-trade.ts";
import type { TradeRenderers } from "../../../social/trade/trade-panel.ts";
import { type PanelSlot, panelSlot } from "./items-state.ts";

/** Ends with the game. */
export interface GamePlayers {
  readonly gameRoster: Roster;
  /** Made on first use. */
  trade: RealmTrade | null;
}

export interface SocialState extends GamePlayers {
  readonly partyPanel: PanelSlot<PartyPanelRenderer, PartyDraw>;
  readonly tradePanel: PanelSlot<TradeRenderers, ReturnType<TradeRenderers["draw"]>>;
}

export const newGamePlayers = (): GamePlayers => ({
  gameRoster: new Roster(),
  trade: null,
});

export const createSocialState = (): SocialState => ({
  ...newGamePlayers(),
  partyPanel: panelSlot(),
  tradePanel: panelSlot(),
});
