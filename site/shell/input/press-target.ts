/** What a press at a canvas point would land on. */
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import { isBetweenGames } from "../game/session-lifecycle.ts";
import { canvasSize } from "../hero/panel-kit.ts";
import { itemControlAt } from "../items/item-cells.ts";
import { topDialog } from "../panels/dialogs.ts";
import { isShown, SIDE_PANEL_NAMES } from "../panels/side-panels.ts";
import type { ControlAt } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { DIALOG_PRESSES, HUD_PRESSES, PANEL_PRESSES } from "./press-owners.ts";

type NamedControl = readonly [owner: string, controlAt: ControlAt];

/** In the order of the press owners. */
function controlsOf(shell: Shell): readonly NamedControl[] {
  const dialog = topDialog(shell);
  if (dialog) return [[dialog, DIALOG_PRESSES[dialog][0]]];
  const panels = SIDE_PANEL_NAMES.filter((name) => isShown(shell, name));
  return [
    ...HUD_PRESSES.map(([controlAt]): NamedControl => ["hud", controlAt]),
    ...panels.flatMap((name) => PANEL_PRESSES[name].map(([controlAt]): NamedControl => [name, controlAt])),
    ["items", itemControlAt],
  ];
}

/**
 * Names the control that takes a press at a canvas point: a button, row, tab, cell, slot, offer or topic of the screen,
 * dialog or panel that lies on top there, or of the control panel. Null where no control lies: beside the buttons of a
 * dialog, on the bare ground of a panel, and on the world, whose monsters and things `site/joined/actions/pick.ts` knows.
 *
 * Two presses with the same name do the same. The name changes when the control comes to do something else, such as a
 * button that takes back what it has just done, and stays when it is only drawn anew.
 */
export function pressTargetAt(shell: Shell, x: number, y: number): string | null {
  if (shell.screen !== SCREEN.GAME) {
    const control =
      currentFrontEnd(shell)
        ?.control(shell)
        ?.controlAt(x, y, ...canvasSize(shell)) ?? null;
    return control === null ? null : `${shell.screen}: ${control}`;
  }
  if (isBetweenGames(shell)) return null;
  for (const [owner, controlAt] of controlsOf(shell)) {
    const control = controlAt(shell, x, y);
    if (control !== null) return `${owner}: ${control}`;
  }
  return null;
}
