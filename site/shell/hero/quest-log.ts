/** The quest log in a game: opening it, what it is given to draw, and its tabs, quests and buttons. */

import { setQuestLogStates } from "../../engine/client-rules.ts";
import { requestLocalQuestLogStates } from "../../engine/quest-log-states.ts";
import { NO_QUESTS } from "../../engine/session/read-journey.ts";
import { canvasCentre } from "../../panel-basics/hud-origin.ts";
import {
  controlName,
  questControlAt as hitTest,
  type QuestControl,
  questControls,
} from "../../panels/quests/quest-layout.ts";
import { completingQuests, firstQuest, questsOf, questTabs } from "../../panels/quests/quest-rules.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { snapOr } from "../display/snap-or.ts";
import { realmInput } from "../joined/action-sender.ts";
import { dismissPanel, isPainted, isShown } from "../panels/side-panels.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { armButton, isPressed, pressedToken } from "../state/buttons.ts";
import { gameTick, sceneIsShown } from "../state/current-game.ts";
import { type ControlAt, isPrimary, type Press } from "../state/owners.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { gameStrings } from "./panel-kit.ts";
import { fromSession, readQuestWords } from "./readers.ts";

/** Asks the game for the quests' states, and picks the completions that have not been played yet. */
export function beginQuestLogVisit(shell: Shell): void {
  const { hero } = shell;
  if (sceneIsShown(shell)) realmInput(shell).questLogOpened();
  else setQuestLogStates(fromSession(shell, requestLocalQuestLogStates));
  const played = (key: string) => `${shell.game.hero.name}/${key}`;
  const animating = new Set(
    completingQuests(readQuestWords(shell)).filter((key) => !hero.questsPlayed.has(played(key))),
  );
  for (const key of animating) hero.questsPlayed.add(played(key));
  hero.questLog = { act: 0, selected: 0, descrOn: false, openedAt: gameTick(shell), animating };
}

export function drawQuestLog(shell: Shell, { ctx, w, h, snapshot, live }: GameFrame): void {
  const { chrome, hero } = shell;
  const visit = hero.questLog;
  hero.questEvidence = null;
  if (!chrome.questLog || !live || !isPainted(shell, "quest")) return;
  const words = snapOr(shell, "questWords", () => readQuestWords(shell)) ?? NO_QUESTS;
  visit.act ||= snapshot.act || 1;
  // Some servers tell of a new quest only in their answer to the log.
  visit.selected ||= firstQuest(words, visit.act);
  const held = pressedToken(shell, "quest-pick");
  hero.questEvidence = chrome.questLog.draw(ctx, w, h, {
    ...gameStrings(shell),
    act: visit.act,
    paletteAct: snapshot.act,
    tabs: questTabs(words, snapshot.act, visit.act),
    words,
    selected: visit.selected,
    descrOn: visit.descrOn,
    pressedQuest: questsOf(visit.act).find((number) => controlName({ kind: "quest", number }) === held) ?? 0,
    closePressed: isPressed(shell, "quest-close"),
    anim: { quests: visit.animating, tick: gameTick(shell) - visit.openedAt },
  });
}

/** The last draw, while the log is still open. */
const shownLog = (shell: Shell) => (isShown(shell, "quest") ? shell.hero.questEvidence : null);

function controlUnder(shell: Shell, x: number, y: number): QuestControl | null {
  const drawn = shownLog(shell);
  return drawn && hitTest([x, y, ...canvasSize(shell)], drawn.tabs, drawn.act);
}

export const questControlAt: ControlAt = (shell, x, y) => {
  const control = controlUnder(shell, x, y);
  return control && `${controlName(control)} of act ${shownLog(shell)?.act}`;
};

function useControl(shell: Shell, { kind, number }: QuestControl): void {
  const { questLog } = shell.hero;
  if (kind === "close") dismissPanel(shell, "quest");
  else if (kind === "quest") questLog.selected = number;
  else if (questLog.selected !== 0) questLog.descrOn = !questLog.descrOn;
}

/** A tab acts on the press, the others on the release. The log's background shields what lies under it. */
export function pressQuestLog(shell: Shell, press: Press): boolean {
  if (!isPrimary(press)) return false;
  const control = controlUnder(shell, press.x, press.y);
  if (!control && openPanelAt(shell, press.x, press.y) !== "quest") return false;
  press.record.spent = "quest-log";
  if (!control) return true;
  const isLocked = control.kind === "quest" && shownLog(shell)?.statuses[control.number - 1] === "locked";
  if (control.kind === "tab") {
    Object.assign(shell.hero.questLog, { act: control.number, selected: 0 });
  } else if (!isLocked) {
    const token = controlName(control);
    armButton(shell, press, control.kind === "close" ? "quest-close" : "quest-pick", {
      token,
      isOver(x, y) {
        const under = controlUnder(shell, x, y);
        return under !== null && controlName(under) === token;
      },
      act: () => useControl(shell, control),
    });
  }
  return true;
}

export function questTargets(shell: Shell, w: number, h: number) {
  const drawn = shownLog(shell);
  if (!drawn) return {};
  const controls = questControls(drawn.tabs, drawn.act);
  return {
    quest: Object.fromEntries(controls.map((control) => [controlName(control), canvasCentre(control.box, w, h)])),
  };
}
