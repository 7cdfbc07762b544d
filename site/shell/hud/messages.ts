/** The message log, the chat bar and the newest message on the game screen. */
import { createBubbleRenderer } from "../../hud/messages/bubbles.ts";
import type { ListAction } from "../../hud/messages/list-press.ts";
import { CLOSE_RECT, clampMessageScroll, createMessageLogRenderer } from "../../hud/messages/message-log.ts";
import { canvasCentre, framePoint } from "../../panel-basics/hud-origin.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { langStr } from "../display/snap-or.ts";
import { dismissPanel, isOpen, isShown } from "../panels/side-panels.ts";
import { runsHere } from "../state/current-game.ts";
import { type ControlAt, isPrimary, type PointerInput, type Press } from "../state/owners.ts";
import { canvasSize, gameText, readerOf, type Shell } from "../state/shell.ts";
import { slotFiller } from "../state/slices/chrome-state.ts";

/** How long the newest message stays over the game. */
const POSTED_MS = 10_000;

export function buildMessages(shell: Shell, fresh: boolean): void {
  const fill = slotFiller(shell.chrome, fresh);
  fill("messageLogRenderer", () => createMessageLogRenderer(readerOf(shell), shell.page.document));
  fill("bubbleRenderer", () => createBubbleRenderer(readerOf(shell), shell.page.document));
}

const shownLog = (shell: Shell) => (isShown(shell, "messageLog") ? shell.chrome.messageLogRenderer : null);

export function setMessageScroll({ messages }: Shell, scroll: number): number {
  messages.messageScroll = clampMessageScroll(scroll, messages.messageLines.length);
  return messages.messageScroll;
}

function applyListAction(shell: Shell, action: ListAction | null): void {
  if (action && "scroll" in action) setMessageScroll(shell, shell.messages.messageScroll + action.scroll);
}

export function drawMessageLog(shell: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  const { messageLines: lines, messageScroll: scroll, listPress } = shell.messages;
  const log = shownLog(shell);
  if (!log) {
    listPress.cancel();
    return;
  }
  const labels = { title: langStr(shell, "strMsgLog"), close: langStr(shell, "strClose") };
  shell.frame.messageEvidence = log.draw(
    ctx,
    w,
    h,
    { ...labels, lines, scroll, arrows: listPress.frames() },
    snapshot.act,
  );
  const { pointer } = shell.input;
  applyListAction(shell, listPress.tick(...framePoint(pointer.x, pointer.y, w, h)));
  if (listPress.armed) shell.loop.hasMoved = true;
}

export function drawChatBar({ chrome, messages, frame }: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  if (messages.chat === null || !chrome.messageLogRenderer) return;
  frame.chatEvidence = chrome.messageLogRenderer.drawChatBar(ctx, w, h, messages.chat, snapshot.act);
}

/** The newest message; when its time is up, why the game is ending or stands still, if it does. */
function postedLine(shell: Shell): string | undefined {
  const { messages, page, connection } = shell;
  if (page.now() - messages.postedAt < POSTED_MS) return messages.messageLines.at(-1);
  const { q9gsLife, q9gsKeepAlive } = connection.realmFlow ?? {};
  if (q9gsLife?.notice) return gameText(shell, q9gsLife.notice);
  // A local game's server stands still under the game menu.
  return q9gsKeepAlive?.isSilent && !runsHere(shell) ? "Waiting for the game to answer." : undefined;
}

export function drawPostedLine(shell: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  const { chrome, messages } = shell;
  if (!chrome.messageLogRenderer || isOpen(shell, "messageLog") || messages.chat !== null) return;
  const line = postedLine(shell);
  if (line !== undefined) {
    shell.frame.postedEvidence = chrome.messageLogRenderer.drawPosted(ctx, w, h, line, snapshot.act);
  }
}

export const messageLogControlAt: ControlAt = (shell, x, y) => {
  const point = [x, y, ...canvasSize(shell)] as const;
  const log = shownLog(shell);
  return log?.hitClose(...point) ? "close" : (log?.hitScroll(...point) ?? null);
};

/** The open log takes every primary press that reaches it. */
export function pressMessageLog(shell: Shell, press: Press): boolean {
  const log = shownLog(shell);
  if (!log || !isPrimary(press)) return false;
  const { messages } = shell;
  const point = [press.x, press.y, ...canvasSize(shell)] as const;
  press.record.spent = "message-log";
  if (log.hitClose(...point)) dismissPanel(shell, "messageLog");
  else if (messages.listPress.down(...framePoint(...point))) messages.messagePressPointer = press.event.pointerId;
  shell.links.redraw();
  return true;
}

const holdsList = ({ messages }: Shell, pointerId = messages.messagePressPointer) =>
  messages.listPress.armed && messages.messagePressPointer === pointerId;

export function releaseMessageLog(shell: Shell, { event, x, y }: PointerInput): boolean {
  if (!holdsList(shell, event.pointerId)) return false;
  applyListAction(shell, shell.messages.listPress.up(...framePoint(x, y, ...canvasSize(shell))));
  return true;
}

export function cancelMessagePress(shell: Shell, pointerId?: number): boolean {
  const held = holdsList(shell, pointerId);
  if (held) shell.messages.listPress.cancel();
  return held;
}

export const messageLogTargets = (shell: Shell, w: number, h: number) =>
  shownLog(shell) ? { messageLog: { close: canvasCentre(CLOSE_RECT, w, h) } } : {};
