/** The hireling screen in a game. */
import { type HirelingRosterEntry, readSessionHirelingRoster } from "../../engine/session/read-hireling.ts";
import type { HirelingSource } from "../../joined/view/game-reads.ts";
import { canvasCentre } from "../../panel-basics/hud-origin.ts";
import { HIRELING_CLOSE_BOX, hirelingCloseAt } from "../../panels/hireling/hireling-panel.ts";
import { createSessionHirelingSource, hirelingMercFrom } from "../../panels/hireling/hireling-stats.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { snapOr } from "../display/snap-or.ts";
import { closePanel, dismissPanel, isShown } from "../panels/side-panels.ts";
import { pressedToken } from "../state/buttons.ts";
import type { ControlAt, Press } from "../state/owners.ts";
import { canvasSize, readerOf, type Shell } from "../state/shell.ts";
import { postNotice } from "../state/slices/messages-state.ts";
import { gameStrings, pressButton } from "./panel-kit.ts";
import { fromSession } from "./readers.ts";

const CLOSE_TOKEN = "panel-close:hireling";

export const readHirelingRoster = (shell: Shell): readonly HirelingRosterEntry[] =>
  fromSession(shell, readSessionHirelingRoster) ?? [];

export const hirelingRoster = (shell: Shell) => snapOr(shell, "hirelingRoster", () => readHirelingRoster(shell));

function sessionSource(shell: Shell): HirelingSource | null {
  return fromSession(
    shell,
    (engine) => (shell.hero.sessionHireling ??= createSessionHirelingSource(engine, readerOf(shell))),
  );
}

const hirelingIsHere = (shell: Shell): boolean => hirelingRoster(shell).some(({ unitPresent }) => unitPresent);

/** Whether there is a hireling to show. If not, the player, who has asked for him, is told so. */
export function findHireling(shell: Shell): boolean {
  const isHere = hirelingIsHere(shell);
  if (!isHere) postNotice(shell, "No hireling is with you.");
  return isHere;
}

/** Closes the screen once the hireling has gone. To be called before the world makes room for it. */
export function closeWithoutHireling(shell: Shell): void {
  if (isShown(shell, "hireling") && !hirelingIsHere(shell)) closePanel(shell, "hireling");
}

export function drawHirelingScreen(shell: Shell, { ctx, w, h, snapshot, realmWorld }: GameFrame): void {
  const { hero } = shell;
  const panel = shell.chrome.hirelingPanel;
  hero.hirelingPanelEvidence = null;
  if (!panel || !isShown(shell, "hireling")) return;
  const source = realmWorld ? shell.joined.realmReads?.hirelingSource : sessionSource(shell);
  if (!source) return;
  const merc = hirelingMercFrom(source, hirelingRoster(shell), panel.resistPenalty(snapshot.difficulty));
  if (!merc) return;
  const closePressed = pressedToken(shell) === CLOSE_TOKEN;
  hero.hirelingPanelEvidence = panel.draw(ctx, w, h, { ...gameStrings(shell), merc, act: snapshot.act, closePressed });
}

const isOverClose = (shell: Shell, x: number, y: number): boolean =>
  isShown(shell, "hireling") && hirelingCloseAt(x, y, ...canvasSize(shell));

export const hirelingControlAt: ControlAt = (shell, x, y) => (isOverClose(shell, x, y) ? "close" : null);

export const pressHirelingClose = (shell: Shell, press: Press): boolean =>
  pressButton(shell, press, "momentary", {
    token: CLOSE_TOKEN,
    isOver: (x, y) => isOverClose(shell, x, y),
    act: () => void dismissPanel(shell, "hireling"),
  });

export const hirelingTargets = (shell: Shell, w: number, h: number) =>
  shell.hero.hirelingPanelEvidence?.open ? { hireling: { close: canvasCentre(HIRELING_CLOSE_BOX, w, h) } } : {};
