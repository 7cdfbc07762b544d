/** A trade with another player in a game: its controller, its presses and its drawing. */
import { resolveUnitSound } from "../../audio/unit-sound-resolver.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { isTownLevel } from "../../engine/towns.ts";
import { ITEM_PAGE, isDeadPlayerMode, UNIT_TYPE } from "../../engine/values.ts";
import type { StorageClick } from "../../items/realm-storage-input.ts";
import { stashGeometry } from "../../items/storage-layout.ts";
import type { CanvasPoint } from "../../lib/scene.ts";
import { createRealmTrade, type RealmTrade } from "../../social/trade/realm-trade.ts";
import { tradeButtonAt, tradePoint } from "../../social/trade/trade-layout.ts";
import { createTradeRenderers, type TradeGrids } from "../../social/trade/trade-panel.ts";
import type { TradeEvent } from "../../social/trade/trade-record.ts";
import { playSoundRow } from "../audio/play.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { langIdx } from "../display/snap-or.ts";
import { expectedThings } from "../items/expected.ts";
import { gridBoxHover } from "../items/held-item.ts";
import { realmWorldData } from "../joined/game-models.ts";
import { closePanel, isShown, openPanel } from "../panels/side-panels.ts";
import { armButton, isPressed } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { heroLevel } from "../state/current-game.ts";
import { ensure } from "../state/lazy.ts";
import { type ControlAt, isPrimary, type PointerInput, type Press } from "../state/owners.ts";
import { canvasSize, engineOf, readerOf, type Shell } from "../state/shell.ts";
import { sendToGame } from "../state/slices/connection-state.ts";
import { attemptDraw } from "../state/slices/frame-state.ts";
import { drawSlot } from "../state/slices/items-state.ts";

/** The width of a character until the font is there. */
const CHARACTER_WIDTH = 8;

export function realmTrade(shell: Shell): RealmTrade {
  const { social, game } = shell;
  social.trade ??= createRealmTrade({
    send: (packet) => void sendToGame(shell, packet),
    now: shell.page.now,
    string: (index) => langIdx(shell, index),
    carried: () => clientView(shell).goldStat(STAT.gold),
    byFinger: () => shell.input.byFinger,
    measure: (text) => social.tradePanel.object?.measure(game.snapshot.act, text) ?? text.length * CHARACTER_WIDTH,
    ownGrid: () => tradeGrids(shell)?.own ?? null,
    onOpen: () => openPanel(shell, "trade"),
    onClose: () => closePanel(shell, "trade"),
    onLeave: () => clientView(shell).commands.saveAndExit(),
    onEvent: (event) => playTradeEvent(shell, event),
  });
  return social.trade;
}

function playTradeEvent(shell: Shell, event: TradeEvent): void {
  const row = "sound" in event ? event.sound : voiceRow(shell, event);
  if (row !== null) playSoundRow(shell, row, { source: "trade", ...event });
}

function voiceRow(shell: Shell, { speech, who, guid }: Extract<TradeEvent, { speech: number }>): number | null {
  const isLocalPlayer = who === "own";
  const classId = isLocalPlayer ? shell.game.snapshot.playerClass : shell.social.gameRoster.get(guid)?.cls;
  if (classId === undefined) return null;
  return resolveUnitSound({ unitType: UNIT_TYPE.player, classId, soundEvent: speech, isLocalPlayer }, engineOf(shell));
}

export function tradeGrids({ joined }: Shell): TradeGrids | null {
  const records = joined.realmReads?.panelRows.trade;
  const [theirs, own] = [stashGeometry(records?.theirs), stashGeometry(records?.own)];
  return theirs && own && { theirs, own };
}

export function tickTrade(shell: Shell): void {
  const { trade } = shell.social;
  if (!trade) return;
  const mode = shell.game.snapshot.mode;
  trade.tick({ dead: isDeadPlayerMode(mode), inTown: heroInTown(shell) });
}

export const heroInTown = (shell: Shell): boolean => isTownLevel(heroLevel(shell));

const onCanvas = (shell: Shell, x: number, y: number): CanvasPoint => [x, y, ...canvasSize(shell)];

const tradeAnswerAt = (shell: Shell, x: number, y: number): boolean | null =>
  shell.social.trade?.boxAnswerAt(onCanvas(shell, x, y)) ?? null;

export const tradeRequestControlAt: ControlAt = (shell, x, y) => {
  const accept = tradeAnswerAt(shell, x, y);
  return accept === null ? null : `${shell.social.trade?.box} ${accept}`;
};

/** A request box takes every press. */
export function pressTradeRequest(shell: Shell, press: Press): boolean {
  const accept = isPrimary(press) ? tradeAnswerAt(shell, press.x, press.y) : null;
  press.record.spent = "trade-request";
  if (accept !== null) shell.social.trade?.answer(accept);
  return true;
}

/** Refuses another player's request, or takes back the player's own. */
export const refuseTradeRequest = ({ social }: Shell): void => social.trade?.answer(false);

/** The open trade's panel, as a storage window for this press. */
export function openTrade(shell: Shell, press: Press): StorageClick["trade"] {
  const { trade, tradePanel } = shell.social;
  const geometry = tradeGrids(shell)?.own;
  if (!trade || !isShown(shell, "trade") || !tradePanel.object || !geometry) return null;
  return {
    geometry,
    panel: tradePanel.object.panelRect(geometry),
    press() {
      const point = onCanvas(shell, press.x, press.y);
      // The trade acts in `releaseTrade`.
      const button = { isOver: () => false, act() {}, end: trade.dropPress };
      if (tradeButtonAt(...tradePoint(...point))) {
        press.record.spent = "trade";
        armButton(shell, press, "momentary", button);
      }
      trade.press(point, expectedThings(shell).held !== null);
    },
  };
}

/**
 * Names what a press on the Accept button does now: it agrees to the current offer, shown or not, or takes that back.
 */
export function acceptButton(shell: Shell): string {
  const { latch, theirGold } = shell.social.trade?.state ?? {};
  const items = realmWorldData(shell).itemViews();
  const offered = items.filter(({ invPage }) => invPage === ITEM_PAGE.partnerOffer).map(({ id }) => id);
  return `accept ${[latch, theirGold, ...offered]}`;
}

/** Names the trade's button at a point. The cells of the two offers are found like all other item cells. */
export const tradeButtonUnder: ControlAt = (shell, x, y) => {
  const button = isShown(shell, "trade") ? tradeButtonAt(...tradePoint(...onCanvas(shell, x, y))) : null;
  return button === "accept" ? acceptButton(shell) : button;
};

/**
 * Passes every left release to the trade, also one beside its panel, and lets other owners have it too. Releases on the
 * message log and the icon row aren't passed on, as they may open or close the log.
 */
export function releaseTrade(shell: Shell, release: PointerInput): boolean {
  const isTheirs = isPressed(shell, "mini-panel") || shell.input.clicks.at(-1)?.spent === "message-log";
  if (isShown(shell, "trade") && !isTheirs && isPrimary(release)) {
    shell.social.trade?.release(onCanvas(shell, release.x, release.y));
  }
  return false;
}

export function drawRealmTrade(shell: Shell, { ctx, w, h, snapshot, realmWorld }: GameFrame): void {
  const { trade, tradePanel } = shell.social;
  tradePanel.drawn = null;
  if (!realmWorld || !trade || !(isShown(shell, "trade") || trade.box)) return;
  ensure(tradePanel, () => createTradeRenderers(readerOf(shell), shell.page.document));
  drawSlot(tradePanel, (renderers) =>
    renderers.draw(ctx, w, h, trade, {
      items: snapshot.items,
      act: snapshot.act || 1,
      layout: tradeGrids(shell),
      hover: gridBoxHover(shell),
      ownName: shell.game.hero.name,
      string: (index) => langIdx(shell, index),
    }),
  );
}

export function drawTradeRequest({ social }: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  const { trade, tradePanel } = social;
  if (trade?.box) attemptDraw(() => tradePanel.object?.drawRequest(ctx, w, h, trade, snapshot.act || 1));
}
