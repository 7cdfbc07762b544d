/** The potion belt: its draw, its popup, and the presses on its boxes. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import { ITEM_MODE } from "../../engine/values.ts";
import { type BeltOp, createBeltDraw } from "../../hud/belt/belt-draw-engine.ts";
import { type BeltClickAction, type BeltHit, beltClickAction, beltSlotAt } from "../../hud/belt/belt-popup.ts";
import type { BeltRenderer } from "../../hud/belt/belt-renderer.ts";
import { itemInBelt } from "../../items/expected-items.ts";
import type { BeltReads } from "../../joined/view/panel-reads.ts";
import type { Point } from "../../lib/scene.ts";
import { toFrame } from "../../panel-basics/hud-origin.ts";
import { beltKeyNames } from "../../panels/controls/control-bindings.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { sceneChrome } from "../display/scene-chrome.ts";
import { expectedThings } from "../items/expected.ts";
import { realmInput } from "../joined/action-sender.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { clientView } from "../state/client-view.ts";
import { type ControlAt, isByFinger, type Press } from "../state/owners.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { beltOrigin, beltShownBoxes } from "./belt-boxes.ts";
import { type BeltPlan, drawBeltPlan } from "./belt-plan.ts";
import { wornBelt } from "./hud-reads.ts";

const beltItems = (shell: Shell): ItemPresentation[] =>
  shell.game.snapshot.items.filter(({ mode }) => mode === ITEM_MODE.belt);

const beltItemIn = (shell: Shell, slot: number) => beltItems(shell).find(({ gridX }) => gridX === slot);

/** Returns the shown box at a canvas point, with the item in it. */
export function beltBoxAt(shell: Shell, x: number, y: number) {
  const boxes = beltShownBoxes(shell);
  const slot = beltSlotAt(boxes, beltOrigin(shell), x, y);
  const box = boxes?.[slot];
  return box ? { slot, box, item: beltItemIn(shell, slot) } : null;
}

/** Names the box and not its potion: the one that takes a drunk potion's place is as good. */
export const beltSlotUnder: ControlAt = (shell, x, y) => beltBoxAt(shell, x, y)?.slot ?? null;

/** The canvas point of each shown box's centre. */
export function beltTargets(shell: Shell): Point[] {
  const { scale, x, y } = beltOrigin(shell);
  return (beltShownBoxes(shell) ?? []).map(({ left, right, top, bottom }) => [
    Math.round(x + ((left + right) / 2) * scale),
    Math.round(y + ((top + bottom) / 2) * scale),
  ]);
}

function beltOpsNow(shell: Shell, renderer: BeltRenderer, belt: BeltReads, items: ItemPresentation[]): BeltOp[] {
  const { hud, input } = shell;
  try {
    hud.beltDraw ??= createBeltDraw(engineOf(shell), renderer.advanceTable());
  } catch {
    // Without the font's widths the engine can't lay the belt out; the next frame reads them again.
    return [];
  }
  const keys = beltKeyNames(input.controlBindings);
  const boxes = belt.beltBoxes ?? [];
  return hud.beltDraw?.({ record: belt.beltIndex, open: hud.beltPopup.open, boxes, items, keys }) ?? [];
}

/** Null when the frame has no belt. */
export function planBelt(shell: Shell): BeltPlan | null {
  const renderer = shell.chrome.beltRenderer;
  const belt = sceneChrome(shell).belt && wornBelt(shell);
  if (!renderer || !belt) return null;
  const { beltIndex, beltBoxCount } = belt;
  const items = beltItems(shell);
  const ops = beltOpsNow(shell, renderer, belt, items);
  return { beltIndex, beltBoxCount, open: shell.hud.beltPopup.open, origin: beltOrigin(shell), ops, items };
}

export function drawBelt(shell: Shell, { ctx, ownsWorld }: GameFrame): void {
  const { hud, chrome, display } = shell;
  if (ownsWorld) {
    hud.beltEvidence = display.renderWire?.evidence?.belt ?? null;
    return;
  }
  const plan = planBelt(shell);
  hud.beltEvidence = plan && chrome.beltRenderer && drawBeltPlan(ctx, chrome.beltRenderer, plan);
}

export function hoverBelt(shell: Shell): void {
  if (!clientView(shell).live) return;
  const engine = engineOf(shell);
  const hit: BeltHit = (...args) => (engine.has("q9_client_belt_hit") ? engine.call("q9_client_belt_hit", ...args) : 0);
  const pointer = hoverPoint(shell);
  const [x, y] = toFrame(beltOrigin(shell), pointer.x, pointer.y);
  shell.hud.beltPopup.mouseMove(hit, Math.trunc(x), Math.trunc(y), wornBelt(shell)?.beltBoxes ?? []);
}

/** Only the hireling of an expansion hero can be given a potion. */
export function useBeltSlot(shell: Shell, slot: number, forHireling: boolean): void {
  const merc = forHireling && shell.connection.realmFlow?.expansion === true;
  shell.game.lastBeltCommand = { slot, merc, sent: realmInput(shell).useBelt(slot, merc) };
}

function realmBeltClick(shell: Shell, action: BeltClickAction | null): void {
  if (!action) return;
  if (action.op === "use") {
    useBeltSlot(shell, action.slot, action.merc);
    return;
  }
  const sent = realmInput(shell).beltClick(action);
  if (action.op === "lift") shell.game.lastBeltToCursor = { itemId: action.a, sent };
}

/** A press on a box is the belt's even when there is nothing to do. */
export function pressBelt(shell: Shell, press: Press): boolean {
  const { event, x, y, record } = press;
  const at = beltBoxAt(shell, x, y);
  if (!at) return false;
  record.spent = "belt";
  const { slot } = at;
  const { items, held } = expectedThings(shell);
  const action = beltClickAction({
    button: event.button,
    shift: event.shiftKey,
    slot,
    beltItem: itemInBelt(items, slot),
    cursorItem: held?.id ?? 0,
  });
  realmBeltClick(shell, action);
  // After a finger's tap that drinks a potion or finds none, the belt closes: open, it covers the last icons.
  if (isByFinger(press) && (!action || action.op === "use")) shell.hud.beltPopup.mouseLeave();
  return true;
}
