/** What is on the screen in one poll, and who therefore has the pad. */

import { isDeadPlayerMode } from "../engine/values.ts";
import type { ShellProbes } from "../input/input-common.ts";
import { BUTTON } from "./buttons.ts";
import type { PadInput } from "./pad-input.ts";
import { type Panel, readPanel } from "./panels/panel-navigation.ts";
import type { Layer } from "./state-and-cursor.ts";
import type { TextGrid } from "./text-grids.ts";

export interface Situation {
  readonly inGame: boolean;
  /** A dialog takes all clicks. */
  readonly modal: boolean;
  /** The hero is dying or dead. */
  readonly dead: boolean;
  /** The text grid that has the pad. */
  readonly grid: TextGrid | null;
  readonly panel: Panel | null;
  /** The game is shown with nothing over it that the pad navigates. */
  readonly world: boolean;
  /** The skill buttons have the pad: in the world, and while their wheel or list is open. */
  readonly skillsOwn: boolean;
}

const SECOND_PRESS_MS = 400;

/** Also lets Y put the active text grid away or bring it back. */
export function readSituation(layer: Layer, input: PadInput, shell: ShellProbes | undefined): Situation {
  const { grids, skillPlay } = layer;
  const [active] = Object.values(grids).filter((grid) => grid.follow(shell));
  // With Back it is the message log.
  if (active && !input.down(BUTTON.BACK) && input.presses.delete(BUTTON.Y)) active.toggle();
  const grid = active?.isShown() ? active : null;

  const inGame = shell?.screen === "game";
  if (!inGame) {
    skillPlay.closeUi();
    layer.aim = null;
  }
  const skillUi = skillPlay.uiMode !== "none";
  const targets = shell?.uiTargets();
  const modal = Boolean(targets?.dialog);
  const dead = inGame && isDeadPlayerMode(shell.snapshot?.mode);
  if (dead) layer.lastDead = input.now;
  // A second press was still meant for the death screen.
  else if (input.now - layer.lastDead <= SECOND_PRESS_MS) input.presses.delete(BUTTON.START);
  // A panel that opens under the wheel waits, or A would both assign a skill and click.
  const panel = shell && targets && !grid && !skillUi ? readPanel(shell, targets, layer) : null;
  const world = inGame && !modal && !panel && !grid;
  // Start must be Escape for a dead hero: nothing else leaves the death screen.
  return { inGame, modal, dead, grid, panel, world, skillsOwn: !grid && (skillUi || (world && !dead)) };
}
