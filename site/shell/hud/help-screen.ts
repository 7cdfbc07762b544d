/** The Help screen over a game. It takes every press, and only its close box answers. */
import { HELP_LAYOUT } from "../../hud/help/help-layout.ts";
import { createHelpOverlayRenderer } from "../../hud/help/help-overlay.ts";
import { canvasCentre } from "../../panel-basics/hud-origin.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { langStr } from "../display/snap-or.ts";
import { closeHelp } from "../panels/closing.ts";
import { armButton, isPressed, pressedToken } from "../state/buttons.ts";
import { type ControlAt, isPrimary, type Press } from "../state/owners.ts";
import { canvasSize, readerOf, type Shell } from "../state/shell.ts";
import { slotFiller } from "../state/slices/chrome-state.ts";
import { attemptDraw } from "../state/slices/frame-state.ts";

const CLOSE_TOKEN = "help-close";

export function buildHelpScreen(shell: Shell, fresh: boolean): void {
  const build = () => createHelpOverlayRenderer(readerOf(shell), (key) => langStr(shell, key), shell.page.document);
  try {
    slotFiller(shell.chrome, fresh)("helpRenderer", build);
    shell.hud.helpError = "";
  } catch (error) {
    shell.chrome.helpRenderer = null;
    shell.hud.helpError = String(error);
  }
}

const shownHelp = ({ panels, chrome }: Shell) => (panels.helpVisible ? chrome.helpRenderer : null);

export const dimUnderHelp = (shell: Shell, { ctx, w, h }: GameFrame): void => shownHelp(shell)?.dim(ctx, w, h);

export function drawHelpScreen(shell: Shell, { ctx, w, h }: GameFrame): void {
  const help = shownHelp(shell);
  const closePressed = pressedToken(shell) === CLOSE_TOKEN;
  if (help) shell.frame.helpEvidence = attemptDraw(() => help.draw(ctx, w, h, { closePressed }));
}

const isOverClose = (shell: Shell, x: number, y: number): boolean =>
  shownHelp(shell)?.hitClose(x, y, ...canvasSize(shell)) ?? false;

export const helpScreenControlAt: ControlAt = (shell, x, y) => (isOverClose(shell, x, y) ? "close" : null);

export function pressHelpScreen(shell: Shell, press: Press): boolean {
  // Without its art the screen has no close box.
  if (!shownHelp(shell)) return closeHelp(shell);
  const isOver = (x: number, y: number) => isOverClose(shell, x, y);
  const onClose = isOver(press.x, press.y);
  press.record.spent = onClose ? CLOSE_TOKEN : "help";
  if (onClose && isPrimary(press) && !isPressed(shell, "momentary")) {
    armButton(shell, press, "momentary", { token: CLOSE_TOKEN, isOver, act: () => closeHelp(shell) });
  }
  return true;
}

export const helpTargets = (shell: Shell, w: number, h: number) =>
  shownHelp(shell) ? { help: { close: canvasCentre(HELP_LAYOUT.closeBox, w, h) } } : {};
