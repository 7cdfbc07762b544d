/** The waypoint menu in a game. The game opens it and carries out the travel; this shows it and sends the choice. */
import { readSessionActCompletion, readSessionWaypoints } from "../../engine/session/read-journey.ts";
import { type WaypointTable, waypointActCompletion, waypointTableOf } from "../../joined/hero-progress.ts";
import { errorStack } from "../../lib/errors.ts";
import {
  type WaypointHit,
  type WaypointMenuView,
  waypointMenuAt,
  waypointMenuTargets,
} from "../../panels/waypoints/waypoint-menu-input.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { snapOr } from "../display/snap-or.ts";
import { levelAhead } from "../files/area-prefetch.ts";
import { engineLevelName } from "../game/hero-reads.ts";
import { closePanel, isOpen, isShown } from "../panels/side-panels.ts";
import { armButton, pressedToken } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { type ControlAt, isPrimary, type Press } from "../state/owners.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { gameStrings } from "./panel-kit.ts";
import { fromSession, readQuestWords } from "./readers.ts";

/** Travelling to this level closes the menu. */
const NO_LEVEL = 0;
const CLOSE_TOKEN = "waypoint-close";
const rowToken = (levelId: number) => `waypoint-row:${levelId}`;

export function readWaypointTable(shell: Shell): WaypointTable {
  if (sceneIsShown(shell)) return shell.joined.realmReads?.waypointTable ?? waypointTableOf([]);
  const rows = fromSession(shell, readSessionWaypoints) ?? [];
  return waypointTableOf(
    rows.map(({ waypointNo, levelId, act0, active }) => ({
      act: act0 + 1,
      row: { waypointNo, levelId, active: active === 1, name: engineLevelName(shell, levelId) },
    })),
  );
}

const readWaypointActCompletion = (shell: Shell): readonly boolean[] | null =>
  sceneIsShown(shell) ? waypointActCompletion(readQuestWords(shell)) : fromSession(shell, readSessionActCompletion);

/** Returns 1 when the request was made. A game that is not joined can't travel, and only closes the menu. */
export function takeWaypoint(shell: Shell, levelId: number): number {
  if (!isOpen(shell, "waypoint")) return 0;
  const result = clientView(shell).commands.waypoint(levelId);
  closePanel(shell, "waypoint");
  shell.hero.lastTravel = { waypointId: shell.panels.waypoint.id, levelId, result };
  return result;
}

/** The menu stays up while the goal is read. Closing it there calls the journey off, and another choice changes it. */
export async function travel(shell: Shell, levelId: number): Promise<void> {
  const menu = shell.panels.waypoint;
  menu.goal = levelId;
  const ahead = levelAhead(shell, levelId);
  await ahead.read;
  if (shell.joined.levelAhead === ahead) shell.joined.levelAhead = null;
  if (shell.panels.waypoint === menu && menu.goal === levelId) takeWaypoint(shell, levelId);
}

const openMenu = (shell: Shell) =>
  shell.chrome.waypointPanel && isShown(shell, "waypoint") ? shell.panels.waypoint : null;
export const isWaypointMenuUp = (shell: Shell): boolean => openMenu(shell) !== null;

const menuView = (shell: Shell, act: number, table = readWaypointTable(shell)): WaypointMenuView => ({
  rows: table.rows(act),
  hereLevelId: shell.game.snapshot.level,
});

function hitAt(shell: Shell, x: number, y: number): WaypointHit | null {
  const menu = openMenu(shell);
  return (
    menu && waypointMenuAt([x, y], ...canvasSize(shell), menuView(shell, menu.act), readWaypointActCompletion(shell))
  );
}

/** The name under which a hit is armed; null for those that act on the press. */
function tokenOf(hit: WaypointHit | null): string | null {
  if (hit?.action === "row") return rowToken(hit.row.levelId);
  return hit?.action === "close" ? CLOSE_TOKEN : null;
}

/** A press beside the menu closes it. */
export const waypointControlAt: ControlAt = (shell, x, y) => {
  const hit = hitAt(shell, x, y);
  // A finger on a closed row doesn't mean the row beside it.
  if (hit?.action === "closed") return `closed ${hit.row.levelId}`;
  return hit?.action === "tab" ? `tab ${hit.act}` : tokenOf(hit);
};

export function drawWaypointMenu(shell: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  const { chrome, hero, input } = shell;
  const menu = openMenu(shell);
  hero.waypointEvidence = null;
  if (!chrome.waypointPanel || !menu) return;
  try {
    const table = snapOr(shell, "waypointTable", () => null) ?? readWaypointTable(shell);
    const view = menuView(shell, menu.act, table);
    const token = pressedToken(shell);
    hero.waypointEvidence = chrome.waypointPanel.draw(ctx, w, h, {
      ...view,
      ...gameStrings(shell),
      shownAct: menu.act,
      paletteAct: snapshot.act,
      tabActs: table.tabs,
      closePressed: token === CLOSE_TOKEN && tokenOf(hitAt(shell, input.pointer.x, input.pointer.y)) === token,
      pressedLevelId: view.rows.find(({ levelId }) => rowToken(levelId) === token)?.levelId ?? null,
    });
  } catch (error) {
    hero.waypointPanelError = errorStack(error);
  }
}

/** The open menu takes every press. */
export function pressWaypointMenu(shell: Shell, press: Press): boolean {
  const menu = openMenu(shell);
  if (!menu) return false;
  press.record.spent = "waypointMenu";
  const hit = isPrimary(press) ? hitAt(shell, press.x, press.y) : null;
  const token = tokenOf(hit);
  if (hit?.action === "tab") menu.act = hit.act;
  if (hit?.action === "outside") takeWaypoint(shell, NO_LEVEL);
  if (token !== null) {
    armButton(shell, press, "momentary", {
      token,
      isOver: (x, y) => tokenOf(hitAt(shell, x, y)) === token,
      act: () => void (hit?.action === "row" ? travel(shell, hit.row.levelId) : takeWaypoint(shell, NO_LEVEL)),
    });
  }
  return true;
}

export function waypointTargets(shell: Shell, w: number, h: number) {
  const menu = openMenu(shell);
  if (!menu) return {};
  const tabs = shell.hero.waypointEvidence?.tabs.filter(({ drawn }) => drawn).map(({ act }) => act) ?? [];
  return { waypoint: waypointMenuTargets(w, h, menuView(shell, menu.act), tabs) };
}
