/** The other players of a joined game: who they are, the party screen, and the trade with one of them. */
import type { PartyDraw, PartyPanelRenderer } from "../../../social/party/party-panel.ts";
import { Roster } from "../../../social/skar-roster.ts";
import type { RealmTrade } from "../../../social/trade/realm-trade.ts";
import type { TradeRenderers } from "../../../social/trade/trade-panel.ts";
import type { Shell } from "../shell.ts";
import { type PanelSlot, panelSlot } from "./items-state.ts";

export interface SocialState {
  readonly gameRoster: Roster;
  readonly partyPanel: PanelSlot<PartyPanelRenderer, PartyDraw>;
  /** The trade controller of the current game connection; made on first use. */
  trade: RealmTrade | null;
  readonly tradePanel: PanelSlot<TradeRenderers, ReturnType<TradeRenderers["draw"]>>;
}

export const createSocialState = (): SocialState => ({
  gameRoster: new Roster(),
  partyPanel: panelSlot(),
  trade: null,
  tradePanel: panelSlot(),
});

/** Forgets the players of the game that has ended, and closes what was open about them. */
export function forgetPlayers({ social }: Shell): void {
  social.gameRoster.clear();
  social.trade?.reset();
  social.trade = null;
}
