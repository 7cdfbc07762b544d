/** The character screen in a game: what it is given to draw, its close button, and spending stat points. */
import { STAT } from "../../engine/packets/server-packets.ts";
import { CLASS_NAMES } from "../../engine/values.ts";
import type { Advancement } from "../../joined/hero-progress.ts";
import { canvasCentre } from "../../panel-basics/hud-origin.ts";
import type { CharacterSheet } from "../../panels/character/character-fields.ts";
import {
  CHARACTER_CLOSE_BOX,
  characterPanelCloseAt,
  STAT_BUTTONS,
  statButtonAt,
} from "../../panels/character/character-panel.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { langStr, snapOr } from "../display/snap-or.ts";
import { dismissPanel, isPainted, isShown } from "../panels/side-panels.ts";
import { isPressed, pressedToken } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import type { ControlAt, Press } from "../state/owners.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { gameStrings, notePointSpent, pressButton } from "./panel-kit.ts";
import { readAdvancement, readCharacterScreen } from "./readers.ts";

/** The stats that raise the limits of the fire, cold, lightning and poison resistance. */
const RESISTANCE_LIMIT_STATS = [40, 44, 42, 46];
const MOST_POINTS_PER_CLICK = 5;

const isOpen = (shell: Shell) => isShown(shell, "character") && shell.chrome.characterPanel !== null;
const statPoints = (shell: Shell) => readAdvancement(shell)?.statPoints ?? 0;
const statToken = (stat: number | null) => `stat:${stat}`;

/** Returns the stat id of the "+" under a canvas point. */
export const statButtonUnder = (shell: Shell, x: number, y: number): number | null =>
  isOpen(shell) && clientView(shell).live ? statButtonAt(x, y, ...canvasSize(shell), statPoints(shell)) : null;

function characterSheet(shell: Shell, { view, snapshot }: GameFrame, advancement: Advancement): CharacterSheet {
  const { hp, hpMax, mana, manaMax } = snapshot.player;
  const className = CLASS_NAMES[snapshot.playerClass] ?? "";
  return {
    ...advancement,
    ...gameStrings(shell),
    name: shell.game.hero.name,
    className: langStr(shell, className) || className,
    totals: snapOr(shell, "attributeTotals", () => ({
      strength: view.playerStat(STAT.strength),
      energy: view.playerStat(STAT.energy),
      dexterity: view.playerStat(STAT.dexterity),
      vitality: view.playerStat(STAT.vitality),
    })),
    resMax: RESISTANCE_LIMIT_STATS.map((stat) => view.playerStat(stat)),
    screen: snapOr(shell, "characterScreen", () => readCharacterScreen(shell)),
    life: hp >> 8,
    lifeMax: hpMax >> 8,
    mana: mana >> 8,
    manaMax: manaMax >> 8,
  };
}

export function drawCharacterScreen(shell: Shell, frame: GameFrame): void {
  const { chrome, hero, input } = shell;
  hero.characterPanelEvidence = null;
  if (!chrome.characterPanel || !isPainted(shell, "character")) return;
  const advancement = snapOr(shell, "advancement", () => readAdvancement(shell));
  const under = statButtonUnder(shell, input.pointer.x, input.pointer.y);
  hero.characterPanelEvidence = chrome.characterPanel.draw(frame.ctx, frame.w, frame.h, {
    ...(advancement && characterSheet(shell, frame, advancement)),
    act: frame.snapshot.act,
    closePressed: isPressed(shell, "character-close"),
    statPressed: pressedToken(shell) === statToken(under) ? under : null,
  });
}

const isOverClose = (shell: Shell, x: number, y: number): boolean =>
  isOpen(shell) && characterPanelCloseAt(x, y, ...canvasSize(shell));

export const characterControlAt: ControlAt = (shell, x, y) =>
  isOverClose(shell, x, y) ? "close" : statButtonUnder(shell, x, y);

export function pressCharacterClose(shell: Shell, press: Press): boolean {
  const taken = pressButton(shell, press, "character-close", {
    isOver: (x, y) => isOverClose(shell, x, y),
    act: () => void dismissPanel(shell, "character"),
  });
  if (taken) press.record.spent = "character-panel-close";
  return taken;
}

export function pressStatButton(shell: Shell, press: Press): boolean {
  const stat = statButtonUnder(shell, press.x, press.y);
  if (stat === null) return false;
  press.record.spent = "statPanel";
  pressButton(shell, press, "momentary", {
    token: statToken(stat),
    isOver: (x, y) => statButtonUnder(shell, x, y) === stat,
    act({ event }) {
      const count = event.shiftKey ? Math.min(MOST_POINTS_PER_CLICK, statPoints(shell)) : 1;
      clientView(shell).commands.addStat(stat, count);
      notePointSpent(shell);
    },
  });
  return true;
}

export function characterTargets(shell: Shell, w: number, h: number) {
  if (!isOpen(shell)) return {};
  const buttons = statPoints(shell) > 0 ? STAT_BUTTONS : [];
  const points = buttons.map(({ stat, box }) => [stat, canvasCentre(box, w, h)] as const);
  return {
    character: Object.fromEntries(points),
    characterButtons: { close: canvasCentre(CHARACTER_CLOSE_BOX, w, h) },
  };
}
