/** The trade screen's controller: it feeds packets and presses to the trade's rules, and carries out what they return. */

import type { HudTip } from "../../hud/hud-tips.ts";
import { type StashGeometry, storageGrid } from "../../items/storage-layout.ts";
import type { CanvasPoint } from "../../lib/scene.ts";
import { onGrid } from "../../panel-basics/grid-cell.ts";
import { framePoint, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { rowLines } from "../../panel-basics/row-lines.ts";
import {
  type HeroCondition,
  type TradeOutcome,
  tradeAnswer,
  tradeGoldClose,
  tradeGoldOpen,
  tradeItemAction,
  tradeMouseDown,
  tradeMouseUp,
  tradeSetGold,
  tradeTick,
} from "./skar-game-trade.ts";
import {
  BOX_LINES,
  TRADE_BOX,
  TRADE_ORIGIN,
  tradeBoxLayout,
  tradeButtonAt,
  tradePoint,
  tradeTip,
} from "./trade-layout.ts";
import { applyTradePacket, type TradeEnv } from "./trade-packets.ts";
import { isCancelling, newTrade, type Packets, type TradeEvent, takeTradeEvents } from "./trade-record.ts";

export interface RealmTradeOptions {
  send(packet: Uint8Array): void;
  now(): number;
  string(index: number): string;
  /** The gold that the hero carries. */
  carried(): number;
  /** The width of a text of the request box. */
  measure(text: string): number;
  byFinger(): boolean;
  /** The own offer's grid; null when the tables have none. */
  ownGrid(): StashGeometry | null;
  /** The panel has come up. */
  onOpen(): void;
  /** The panel has gone. */
  onClose(): void;
  /** The server has not answered a cancel, and the game must end. */
  onLeave(): void;
  onEvent(event: TradeEvent): void;
}

export type RealmTrade = ReturnType<typeof createRealmTrade>;

export function createRealmTrade(options: RealmTradeOptions) {
  const { now, string } = options;
  const trade = newTrade();

  /** Runs an operation and does all that follows from it. */
  function settle<T extends Partial<TradeOutcome>>(operation: () => T): T {
    const { panel } = trade;
    const outcome = operation();
    for (const packet of outcome.send ?? []) options.send(packet);
    if (trade.panel && !panel) options.onOpen();
    if (panel && !trade.panel) options.onClose();
    for (const event of takeTradeEvents(trade)) options.onEvent(event);
    if (outcome.leave) options.onLeave();
    return outcome;
  }

  const step = (operation: () => Packets): void => void settle(() => ({ send: operation() }));
  const answer = (accept: boolean) => step(() => tradeAnswer(trade, accept, now()));

  /** The request box that is up, laid out in the frame. */
  function boxLayout() {
    if (!trade.box) return null;
    const texts = BOX_LINES[trade.box].map((line) => ({ text: string(line.string), accept: line.accept }));
    const widths = texts.map(({ text }) => options.measure(text));
    const layout = tradeBoxLayout(widths, rowLines(options.byFinger()));
    return { ...layout, lines: layout.lines.map((line, i) => ({ ...line, ...texts[i]! })) };
  }

  return {
    state: trade as Readonly<typeof trade>,
    get open() {
      return trade.panel;
    },
    get box() {
      return trade.box;
    },
    boxLayout,
    answer,
    feed: (packet: Uint8Array, env: Omit<TradeEnv, "now"> = {}) =>
      step(() => applyTradePacket(trade, packet, { ...env, now: now() })),
    /** The answer that a press on the request box gives; null beside both. For a finger the answers fill the box. */
    boxAnswerAt(at: CanvasPoint): boolean | null {
      const [x, y] = framePoint(...at);
      const box = boxLayout();
      const byFinger = options.byFinger();
      const spare = (TRADE_BOX.pitch * (rowLines(byFinger) - 1)) / 2;
      const line = box?.lines.find((line) => {
        const row = byFinger ? box : line;
        const isInRow = y > line.y - TRADE_BOX.pitch - spare && y <= line.y + spare;
        return isInRow && x >= row.x && x < row.x + row.width;
      });
      return line?.accept ?? null;
    },
    press: (at: CanvasPoint, cursorItem = false) =>
      step(() => tradeMouseDown(trade, tradeButtonAt(...tradePoint(...at)), cursorItem)),
    /** A press that ends in any other way than by its release counts as dragged off its button. */
    dropPress(): void {
      if (trade.origin) step(() => tradeMouseUp(trade, null, now()));
    },
    release(at: CanvasPoint): void {
      const grid = options.ownGrid();
      const isOnGrid = grid && onGrid(storageGrid(grid), ...framePoint(...at));
      step(() => tradeMouseUp(trade, isOnGrid ? "ownGrid" : tradeButtonAt(...tradePoint(...at)), now()));
    },
    /** The player closes the panel, which stays until the server has answered. Returns whether that sent a cancel. */
    close(): boolean {
      if (!trade.panel || isCancelling(trade)) return false;
      step(() => tradeMouseUp(trade, "close", now()));
      return true;
    },
    goldPress: () => step(() => tradeMouseDown(trade, "gold")),
    /** Returns whether the dialog for the gold offer may open. */
    goldOpen: (cursorItem = false): boolean => settle(() => tradeGoldOpen(trade, cursorItem)).open,
    goldClosed: () => tradeGoldClose(trade),
    setGold(amount: number): void {
      if (trade.panel) step(() => tradeSetGold(trade, amount, options.carried()));
    },
    /** Returns whether an item action may be sent now. */
    itemAction: (): boolean => settle(() => tradeItemAction(trade, now())).allowed,
    tick: (hero: HeroCondition): void => void settle(() => tradeTick(trade, now(), hero)),
    tip(at: CanvasPoint): HudTip | null {
      const tip = tradeTip(trade, ...tradePoint(...at));
      if (!tip) return null;
      const { scale, x, y } = hudOrigin(at[2], at[3]);
      const [left, row] = [TRADE_ORIGIN.x + tip.x, TRADE_ORIGIN.y + tip.y];
      return { text: string(tip.string), x: x + left * scale, y: y + row * scale, left: true };
    },
    /** Forgets the trade without telling the server. */
    reset: () =>
      step(() => {
        Object.assign(trade, newTrade());
        return [];
      }),
  };
}
