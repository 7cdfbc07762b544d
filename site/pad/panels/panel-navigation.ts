/** Moves the highlight over a panel or a menu, and turns A, B and the item shortcuts into clicks. */

import { ITEM_MODE } from "../../engine/values.ts";
import { click, pointer, type ShellProbes, tapKey } from "../../input/input-common.ts";
import { RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { BUTTON } from "../buttons.ts";
import { clickAtCursor, type Layer, placeCursor } from "../layer.ts";
import { MENU_REPEAT_FIRST_MS } from "../pad-hold.ts";
import type { PadInput } from "../pad-input.ts";
import { beltFillPlan, equipHeld, type PlannedClick, quickMovePlan } from "./item-shortcuts.ts";
import { enhancePanelPoints, itemKey, type PanelContext } from "./pad-panels.ts";
import {
  backAction,
  groupOf,
  isMenu,
  nearestIndex,
  type PanelPoint,
  panelPoints,
  snapMove,
  type UiTargets,
} from "./panel-points.ts";

export interface Panel {
  readonly shell: ShellProbes;
  readonly targets: UiTargets;
  readonly context: PanelContext;
  /** The points of the controls, with every cell of the item grids. */
  readonly base: readonly PanelPoint[];
  /** The stops of the highlight; at least one. */
  readonly points: readonly PanelPoint[];
  /** The group of the first stop, which tells the kinds of panel apart. */
  readonly group: string;
}

export function readPanel(shell: ShellProbes, { width, height }: HTMLCanvasElement): Panel | null {
  const targets = shell.uiTargets();
  const base = panelPoints(targets);
  if (!base) return null;
  const { heldItemId, snapshot } = shell;
  const items = snapshot?.items ?? [];
  const held = heldItemId ? (items.find(({ id }) => id === heldItemId) ?? {}) : null;
  const context = { items, held, layout: shell.touchPanelLayout(), width, height };
  const points = enhancePanelPoints(base, targets, context);
  return points[0] ? { shell, targets, context, base, points, group: groupOf(points[0].key) } : null;
}

const signatureOf = ({ points }: Panel): string => points.map(({ key }) => key).join("|");

/** Keeps the highlight under the free pointer, so that it goes on from there. */
export function followCursor(layer: Layer, panel: Panel): void {
  layer.panelSig = signatureOf(panel);
  layer.panelIndex = nearestIndex(panel.points, layer.cursor.x, layer.cursor.y);
}

function moveHighlight(layer: Layer, input: PadInput, panel: Panel): PanelPoint {
  const { points, group } = panel;
  const { panelSig, cursor } = layer;
  if (panelSig !== signatureOf(panel)) {
    followCursor(layer, panel);
    // Only a new panel starts at its first point; the same one changes its points whenever an item moves.
    if (panelSig === null || groupOf(panelSig) !== group) layer.panelIndex = 0;
  }
  const firstRepeat = isMenu(group) ? MENU_REPEAT_FIRST_MS : undefined;
  for (const { dx, dy } of layer.memory.directionSteps(input, firstRepeat)) {
    layer.panelIndex = snapMove(points, layer.panelIndex, dx, dy);
  }
  const current = points[layer.panelIndex]!;
  placeCursor(layer, current.x, current.y);
  const changed = panelSig !== layer.panelSig || current.x !== cursor.x || current.y !== cursor.y;
  // Menus select by hover, and tooltips and a held item follow the pointer.
  if (changed) pointer(layer.canvas, "pointermove", current.x, current.y);
  return current;
}

function clickPlanned({ canvas, shift: shiftHeld }: Layer, { x, y, shift = false, ctrl = false }: PlannedClick): void {
  click(canvas, x, y, { shiftKey: shiftHeld || shift, ctrlKey: ctrl });
}

/** The game shows a lifted item only after the server's answer, so the second click of a quick move waits for that. */
function finishQuickMove(layer: Layer, input: PadInput, { context }: Panel): void {
  const { memory } = layer;
  const held = context.items.find(({ mode }) => mode === ITEM_MODE.cursor);
  if (held && memory.putDown?.stop.endsWith(`:i${held.id}`)) clickPlanned(layer, memory.putDown.click);
  // Any other press ends the wait, in case the server has refused the lift.
  if (held || input.presses.size > 0) memory.putDown = null;
}

function pressA(layer: Layer, input: PadInput, panel: Panel, current: PanelPoint): void {
  const { shell, targets, context, base, points } = panel;
  const { canvas, memory } = layer;
  const isDown = input.down(BUTTON.A) && !input.masked.has(BUTTON.A);
  const heldOn = memory.holdA(isDown, input.now, input.down(BUTTON.LT) ? "" : current.key);
  const isStatButton = groupOf(current.key) === "char";
  // The press that opened the panel must not spend a point.
  memory.statHeld = isDown && isStatButton && (memory.statHeld || input.edge(BUTTON.A));
  const statRepeats = memory.statRepeat(memory.statHeld, input.now);

  const quickMove = input.edge(BUTTON.A) && input.down(BUTTON.LT) && quickMovePlan(base, targets, context, current);
  const plan = quickMove || (input.edge(BUTTON.R3) && beltFillPlan(points, targets, context));
  if (plan) {
    const [lift, putDown] = quickMove || [];
    for (const planned of lift ? [lift] : plan) clickPlanned(layer, planned);
    if (putDown) memory.putDown = { click: putDown, stop: current.key };
  } else if (input.edge(BUTTON.A) || statRepeats) {
    clickAtCursor(layer);
  }
  // Needs to know after each click whether the slot took the item, which only a local game can tell.
  if (heldOn === itemKey("invg", shell.cursorItem)) {
    equipHeld(
      shell.cursorItem,
      points,
      context.items,
      (x, y) => click(canvas, x, y),
      () => shell.cursorItem,
    );
  }
}

function pressB(layer: Layer, { shell, targets, group }: Panel, current: PanelPoint): void {
  // The skill popup closes by a click on the button that opened it.
  const hand = group === "skillsel" && shell.skillSelectOpen;
  const back = hand && targets.skillSelect ? { click: targets.skillSelect[hand] } : backAction(targets, current.key);
  if (!back) clickAtCursor(layer, { button: RIGHT_BUTTON });
  else if ("key" in back) tapKey(back.key);
  else click(layer.canvas, ...back.click);
}

export function stepPanel(layer: Layer, input: PadInput, panel: Panel): void {
  const current = moveHighlight(layer, input, panel);
  finishQuickMove(layer, input, panel);
  pressA(layer, input, panel, current);
  if (input.edge(BUTTON.B)) pressB(layer, panel, current);
}
