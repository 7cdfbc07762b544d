/** Moves the highlight over a panel or a menu, and turns A, B and the item shortcuts into clicks. */

import { click, pointer, type ShellProbes, tapKey } from "../../input/input-common.ts";
import { BUILT_IN_LAYOUT } from "../../items/inventory-layout.ts";
import { RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { BUTTON } from "../buttons.ts";
import { MENU_REPEAT_FIRST_MS } from "../pad-hold.ts";
import type { PadInput } from "../pad-input.ts";
import { clickAtCursor, type Layer, placeCursor } from "../state-and-cursor.ts";
import { makeItemMoves } from "./item-moves.ts";
import { beltFillPlan, equipPlan, type PlannedClick, quickMovePlan } from "./item-shortcuts.ts";
import { enhancePanelPoints, isItemStop, isUsable, itemIdOf, itemKey, type PanelContext } from "./pad-panels.ts";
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

export function readPanel(shell: ShellProbes, targets: UiTargets, { canvas, memory }: Layer): Panel | null {
  const base = panelPoints(targets);
  if (!base) return null;
  const { cursorItem, snapshot } = shell;
  const items = snapshot?.items ?? [];
  // An item that `itemMoves` is carrying isn't the player's to place.
  const held =
    cursorItem && !memory.itemMoves.isCarrying(cursorItem) ? (items.find(({ id }) => id === cursorItem) ?? {}) : null;
  const { width, height } = canvas;
  const isWorldAt = (x: number, y: number) => shell.openPanelAt(x, y) === null;
  const context = { items, held, width, height, isWorldAt };
  const points = enhancePanelPoints(base, targets, context);
  return points[0] ? { shell, targets, context, base, points, group: groupOf(points[0].key) } : null;
}

const signatureOf = ({ points }: Panel): string => points.map(({ key }) => key).join("|");

/** Keeps the highlight under the free pointer, so that the next step starts from there. */
export function followCursor(layer: Layer, panel: Panel): void {
  layer.panelSig = signatureOf(panel);
  layer.panelIndex = nearestIndex(panel.points, layer.cursor.x, layer.cursor.y);
}

export function forgetPanel(layer: Layer): void {
  if (layer.panelSig !== null) layer.memory.itemMoves = makeItemMoves();
  layer.panelSig = null;
}

/**
 * A panel is still the same when its points change, as they do whenever an item moves. Once one beside it has closed,
 * it is new: the nearest stop may be an item, which the next B would use in place of closing this one, too.
 */
export const isNewPanel = ({ panelSig }: Layer, { group, points }: Panel): boolean =>
  panelSig === null ||
  groupOf(panelSig) !== group ||
  panelSig.split("|").some((key) => key !== "drop" && !points.some((point) => groupOf(point.key) === groupOf(key)));

function moveHighlight(layer: Layer, input: PadInput, panel: Panel): PanelPoint {
  const { shell, points, group } = panel;
  const { panelSig } = layer;
  if (panelSig !== signatureOf(panel)) {
    const isNew = isNewPanel(layer, panel);
    followCursor(layer, panel);
    if (isNew) layer.panelIndex = 0;
  }
  const firstRepeat = isMenu(group) ? MENU_REPEAT_FIRST_MS : undefined;
  for (const { dx, dy } of layer.memory.directionSteps(input, firstRepeat)) {
    const { slider } = points[layer.panelIndex]!;
    if (slider && dx) click(layer.canvas, ...(dx > 0 ? slider.more : slider.less));
    else layer.panelIndex = snapMove(points, layer.panelIndex, dx, dy);
  }
  const current = points[layer.panelIndex]!;
  const [x, y] = current.slider?.now ?? [current.x, current.y];
  placeCursor(layer, x, y);
  const isAway = Math.hypot(shell.pointer.x - x, shell.pointer.y - y) >= 1;
  // Menus select by hover, and tooltips and a held item follow the pointer. It isn't moved while a mouse has it.
  if (layer.hasPointer && (isAway || panelSig !== layer.panelSig)) pointer(layer.canvas, "pointermove", x, y);
  return current;
}

function clickPlanned(layer: Layer, { x, y, shift = false, ctrl = false }: PlannedClick): void {
  click(layer.canvas, x, y, { shiftKey: shift, ctrlKey: ctrl });
  // On a busy page the click comes long after its poll began.
  layer.memory.itemMoves.noteClick(performance.now());
}

/** Plays the presses and clicks on items whose turn has come. */
function moveItems(layer: Layer, input: PadInput, { shell, base, targets, context }: Panel): void {
  // Waits while a dialog is up, whose buttons may lie where the item is to go, and until the server has answered
  // whether the last place took the item.
  if (targets.dialog || shell.handWaits) return;
  const { itemMoves } = layer.memory;
  const place = itemMoves.nextPlace(shell.cursorItem, input.now);
  if (place) clickPlanned(layer, place);
  const press = itemMoves.nextPress(input.now);
  if (!press) return;
  // Shift sends the item straight to the belt, never to the cursor.
  const isForBelt = press.shift && groupOf(press.key) === "invg";
  const plan = press.quick && !isForBelt ? quickMovePlan(base, targets, context, press) : null;
  clickPlanned(layer, { ...press, ...plan?.[0] });
  const places = plan?.slice(1) ?? [];
  if (places.length > 0) itemMoves.carry(itemIdOf(press.key), places);
}

function pressA(layer: Layer, input: PadInput, panel: Panel, current: PanelPoint): void {
  const { shell, targets, context, points } = panel;
  const { memory } = layer;
  const isDown = input.down(BUTTON.A) && !input.masked.has(BUTTON.A);
  const isPressed = input.edge(BUTTON.A);
  const quick = input.down(BUTTON.LT);
  const heldOn = memory.holdA(isDown, input.now, quick ? "" : current.key);
  const isStatButton = groupOf(current.key) === "char" && current.key !== "char:close";
  // The press that opened the panel must not spend a point.
  memory.statHeld = isDown && isStatButton && (memory.statHeld || isPressed);
  const statRepeats = memory.statRepeat(memory.statHeld, input.now);

  if (isPressed && isItemStop(current.key)) memory.itemMoves.press({ ...current, quick, shift: layer.shift });
  else if (isPressed || statRepeats) clickAtCursor(layer);
  const potions = input.edge(BUTTON.R3) ? beltFillPlan(points, targets, context) : null;
  for (const potion of potions ?? []) clickPlanned(layer, potion);

  // The press has lifted the item, or the server is about to.
  const item = heldOn && context.items.find(({ id }) => heldOn === itemKey("invg", id));
  if (item) memory.itemMoves.carry(item.id, equipPlan(item, points, context, shell.inventoryLayout ?? BUILT_IN_LAYOUT));
}

export function leavePanel({ canvas }: Layer, { targets, group }: Panel): void {
  const back = backAction(targets, group);
  if ("key" in back) tapKey(back.key);
  else click(canvas, ...back.click);
}

export function stepPanel(layer: Layer, input: PadInput, panel: Panel): void {
  const current = moveHighlight(layer, input, panel);
  pressA(layer, input, panel, current);
  moveItems(layer, input, panel);
  if (!input.edge(BUTTON.B)) return;
  if (isUsable(current.key, panel.context)) clickAtCursor(layer, { button: RIGHT_BUTTON });
  else leavePanel(layer, panel);
}
