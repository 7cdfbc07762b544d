/** The gold dialog: the coins that open it, its keys and buttons, and the request that it ends in. */

import { WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import type { GoldControl, GoldMode } from "../../items/gold-dialog-renderer.ts";
import { startSpinnerRepeat } from "../../items/stash-spinner-repeat.ts";
import { clamp } from "../../lib/numbers.ts";
import { inRect } from "../../panel-basics/grid-cell.ts";
import { createTouchTextEntry } from "../../phone/touch-text-entry.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { realmInput } from "../joined/action-sender.ts";
import { isOpen } from "../panels/side-panels.ts";
import { armButton, pressedToken } from "../state/buttons.ts";
import { clientView, commandButton } from "../state/client-view.ts";
import {
  type ControlAt,
  isPrimary,
  type KeyPress,
  type KeyResult,
  type PointerInput,
  type Press,
} from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { closeStashGold, drawSlot } from "../state/slices/items-state.ts";
import { selectedPlayerSource } from "../world/hero-source.ts";
import { heldItem } from "./held-item.ts";
import { openInventory, openStash, panelPoint } from "./layouts.ts";

function openStashGold(shell: Shell, mode: GoldMode): void {
  const available = clientView(shell).goldStat(mode === "withdraw" ? STAT.stashGold : STAT.gold);
  shell.items.stashGoldDialog = { mode, available, amount: mode === "deposit" ? available : 0, isSuggested: true };
  shell.links.redraw();
}

/** The inventory's coin offers gold in a trade, deposits it beside the stash, and else drops it. */
function openInventoryGold(shell: Shell): void {
  const { trade } = shell.social;
  if (!trade?.open) openStashGold(shell, isOpen(shell, "stash") ? "deposit" : "drop");
  else if (trade.goldOpen(heldItem(shell) !== null)) openStashGold(shell, "trade");
}

function changeAmount({ items: { stashGoldDialog: dialog } }: Shell, change: (amount: number) => number): void {
  if (!dialog) return;
  const amount = clamp(change(dialog.amount), 0, dialog.available);
  if (amount !== dialog.amount) Object.assign(dialog, { amount, isSuggested: false });
}

/** The server checks the amount again; the new balances come back with the hero's stats. */
function submitStashGold(shell: Shell): void {
  const dialog = shell.items.stashGoldDialog;
  if (!dialog) return;
  switch (dialog.mode) {
    case "deposit":
      commandButton(shell, WINDOW_BUTTON.depositGold, dialog.amount);
      break;
    case "withdraw":
      commandButton(shell, WINDOW_BUTTON.withdrawGold, dialog.amount);
      break;
    case "drop":
      realmInput(shell).dropGold(selectedPlayerSource(shell).guid ?? 0, dialog.amount);
      break;
    case "trade":
      shell.social.trade?.setGold(dialog.amount);
      break;
  }
  closeStashGold(shell);
}

/** Returns the coin of an open panel at a canvas point: "deposit" is the inventory's, "withdraw" the stash's. */
export function goldCoinAt(shell: Shell, x: number, y: number): "deposit" | "withdraw" | null {
  const coins = shell.items.gold.object?.coins;
  if (!coins || shell.items.stashGoldDialog) return null;
  const point = panelPoint(shell, x, y);
  if (openInventory(shell) && inRect(coins.deposit, ...point)) return "deposit";
  return openStash(shell) && inRect(coins.withdraw, ...point) ? "withdraw" : null;
}

export function pressGoldCoin(shell: Shell, press: Press): boolean {
  const coin = clientView(shell).live && goldCoinAt(shell, press.x, press.y);
  if (!coin) return false;
  press.record.spent = isOpen(shell, "trade") ? "trade" : "stashGold";
  if (coin === "withdraw") openStashGold(shell, "withdraw");
  else if (isPrimary(press) && shell.items.inventoryPanelEvidence?.gold.blit) {
    shell.social.trade?.goldPress();
    armButton(shell, press, "momentary", {
      token: "inventory-gold",
      isOver: (x, y) => goldCoinAt(shell, x, y) === "deposit",
      act: () => openInventoryGold(shell),
    });
  }
  return true;
}

const goldControlAt = (shell: Shell, x: number, y: number): GoldControl | null =>
  shell.items.gold.object?.controlAt(...panelPoint(shell, x, y)) ?? null;

export const goldDialogControlAt: ControlAt = (shell, x, y) => {
  const control = goldControlAt(shell, x, y);
  return control && `${control} to ${shell.items.stashGoldDialog?.mode}`;
};

/** A finger's or a pen's tap on the amount raises a phone's keyboard. Who has a mouse has a keyboard. */
function typeAmount(shell: Shell, { event }: PointerInput): void {
  const { items, page, links } = shell;
  if (event.pointerType === "mouse") return;
  items.amountEntry ??= createTouchTextEntry({
    documentObject: page.document,
    digits: true,
    typeKey: (code, key) => void goldDialogKey(shell, { code, typed: key }),
    getValue: () => items.stashGoldDialog && String(items.stashGoldDialog.amount || ""),
    onChange: links.redraw,
    onBlur: () => page.canvas.focus(),
  });
  items.amountEntry.open(event.clientY);
}

/** The open dialog takes every press. */
export function pressGoldDialog(shell: Shell, press: Press): boolean {
  const { items } = shell;
  if (!items.stashGoldDialog) return false;
  press.record.spent = "stashGoldDialog";
  const control = isPrimary(press) && goldControlAt(shell, press.x, press.y);
  if (!control) return true;
  const direction = { increase: 1, decrease: -1, submit: 0, close: 0, amount: 0 }[control];
  changeAmount(shell, (amount) => amount + direction);
  armButton(shell, press, "gold-dialog", {
    token: control,
    isOver: (x, y) => direction === 0 && goldControlAt(shell, x, y) === control,
    act(release) {
      if (control === "amount") typeAmount(shell, release);
      else if (control === "submit") submitStashGold(shell);
      else closeStashGold(shell);
    },
    end() {
      items.stashGoldSpinnerRepeat = null;
    },
  });
  if (direction !== 0) {
    const stepAt = startSpinnerRepeat(shell.page.now());
    items.stashGoldSpinnerRepeat = (now) => direction * stepAt(now);
  }
  return true;
}

/** The open dialog takes every key. */
export function goldDialogKey(shell: Shell, { code, typed }: Pick<KeyPress, "code" | "typed">): KeyResult {
  const dialog = shell.items.stashGoldDialog;
  if (!dialog) return "free";
  if (code === "Escape") closeStashGold(shell);
  else if (code === "Enter") submitStashGold(shell);
  else if (code === "Backspace") changeAmount(shell, (amount) => Math.floor(amount / 10));
  else if (/^\d$/.test(typed)) {
    changeAmount(shell, (amount) => (dialog.isSuggested ? 0 : amount * 10) + Number(typed));
    dialog.isSuggested = false;
  } else return "ended";
  shell.items.amountEntry?.follow();
  return "used";
}

export function drawGoldDialog(shell: Shell, frame: GameFrame): void {
  const { gold, stashGoldDialog: dialog, stashGoldSpinnerRepeat: repeat } = shell.items;
  const now = shell.page.now();
  if (repeat) {
    changeAmount(shell, (amount) => amount + repeat(now));
    shell.loop.hasMoved = true;
  }
  drawSlot(gold, (renderer) => dialog && renderer.draw(frame, dialog, pressedToken(shell, "gold-dialog"), now));
}
