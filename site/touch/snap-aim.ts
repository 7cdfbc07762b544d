/**
 * The game's controls are smaller than a fingertip's error. These rules move a near miss onto the control that was
 * meant. They only move the point: the shell's hit tests decide what the press does.
 */
import { HUD_FINGER_REACH } from "../hud/control-layout.ts";
import { hudAimPoint, hudBoxContains, pressableControls } from "../hud/hud-touch.ts";
import { orbAimPoint } from "../hud/orb-readout.ts";
import { buttonRect } from "../items/coffrel-buttons.ts";
import { orNull } from "../lib/errors.ts";
import type { Point } from "../lib/scene.ts";
import { onGrid, type Rect } from "../panel-basics/grid-cell.ts";
import { hudOrigin } from "../panel-basics/hud-origin.ts";
import { INVENTORY_CLOSE } from "../panel-basics/panel-close.ts";
import {
  canvasRect,
  centreOf,
  contains,
  gridAim,
  nearestControlAim,
  nearestPointAim,
  onPanelControl,
  panelControlAim,
  panelControlPoints,
  panelSpec,
  probeRings,
  withinReach,
} from "./touch-panel-aim.ts";
import { bandPoint, hudOptions, inGame, itemGrids, type TouchView } from "./touch-view.ts";

/** Returns the canvas point that it claims for a finger, or null. */
type AimRule = (view: TouchView, x: number, y: number) => Point | null;

/** The reaches in canvas pixels while the canvas's size on the page is unknown. */
const FALLBACK_REACH = { frontEnd: 20, dialog: 12, coin: 10 } as const;
const COIN_SPOKES = 8;
/** In canvas pixels, whatever the finger's reach: the tabs touch the weapon slots. */
const TAB_RING = 6;
const TAB_SPOKES = 8;
const CHARACTER_CLOSE: Rect = { left: 208, top: 448, width: 33, height: 33 };

/** Collects every pair of numbers in a tree of records and lists. */
function pointsIn(value: unknown): Point[] {
  if (typeof value !== "object" || value === null) return [];
  const isPoint = Array.isArray(value) && value.length === 2 && value.every((part) => typeof part === "number");
  return isPoint ? [value as unknown as Point] : Object.values(value).flatMap(pointsIn);
}

/** A dialog has the finger alone. Of equally near controls the later one wins. */
const frontAim: AimRule = ({ shell, origin, fingerReach }, x, y) => {
  const targets = shell.uiTargets();
  const reachable = targets.titleOverlay ?? targets.titleGateways ?? targets.create?.popup ?? targets;
  return nearestPointAim(x, y, pointsIn(reachable).reverse(), fingerReach(FALLBACK_REACH.frontEnd * origin.scale));
};

const panelTargetAim: AimRule = ({ shell, fingerReach }, x, y) =>
  nearestPointAim(x, y, panelControlPoints(shell.touchPanelTargets()), fingerReach(FALLBACK_REACH.dialog));

/** `isOnControl` tells whether a point is on a button, or null where it knows of none. */
function controlAim(view: TouchView, x: number, y: number, isOnControl: typeof view.shell.touchControlAt) {
  const isOn = isOnControl(x, y);
  if (isOn) return [x, y] as const;
  return isOn === null ? null : nearestControlAim(x, y, isOnControl, view.fingerReach(FALLBACK_REACH.dialog));
}

/** A dialog has the finger alone: nothing that lies under it pulls the finger away. */
const dialogAim: AimRule = (view, x, y) => {
  const { touchControlAt } = view.shell;
  return touchControlAt(x, y) === null ? null : (controlAim(view, x, y, touchControlAt) ?? [x, y]);
};

const panelControlsAim: AimRule = (view, x, y) => controlAim(view, x, y, view.shell.touchPanelControlAt);

/** Returns the centre of the first button in reach; a finger on a button stays where it is. */
function buttonAim({ origin, fingerReach }: TouchView, x: number, y: number, rects: readonly Rect[]): Point | null {
  const buttons = rects.map((rect) => canvasRect(origin, rect));
  if (buttons.some((button) => contains(button, x, y))) return null;
  const near = buttons.find((button) => withinReach(button, x, y, fingerReach(button.w / 2)));
  return near ? centreOf(near) : null;
}

const closeAim: AimRule = (view, x, y) =>
  buttonAim(view, x, y, [
    ...(view.shell.inventoryVisible ? [INVENTORY_CLOSE] : []),
    ...(view.shell.characterVisible ? [CHARACTER_CLOSE] : []),
    ...(view.shell.stashPanelRect ? [buttonRect("close")] : []),
  ]);

const storageSpec = ({ shell, width, height }: TouchView) => panelSpec(shell.touchPanelLayout(), width, height);

/** A finger on a cell stays there, however near a button is. */
const cellAim: AimRule = (view, x, y) => {
  const cube = storageSpec(view)?.cube;
  return [...itemGrids(view), ...(cube ? [cube] : [])].some(({ grid }) => onGrid(grid, x, y)) ? [x, y] : null;
};

/** A finger on a coin claims its own point, so that no later rule moves it. */
const goldAim: AimRule = (view, x, y) => {
  const { touchGoldAt } = view.shell;
  if (touchGoldAt(x, y)) return [x, y];
  if (onPanelControl(x, y, storageSpec(view))) return null;
  return probeRings(x, y, touchGoldAt, { reach: view.fingerReach(FALLBACK_REACH.coin), rings: 2, spokes: COIN_SPOKES });
};

const tabAim: AimRule = ({ shell }, x, y) => {
  const here = shell.touchWeaponTabAt(x, y);
  if (!here || here.tab || here.slot || here.gap <= TAB_RING) return null;
  const onTab = (px: number, py: number) => {
    const there = shell.touchWeaponTabAt(px, py);
    return there?.tab && !there.slot;
  };
  return probeRings(x, y, onTab, { reach: TAB_RING, rings: 1, spokes: TAB_SPOKES });
};

const storageAim: AimRule = (view, x, y) => panelControlAim(x, y, storageSpec(view), view.fingerReach);

/** Also moves a finger that is on the belt: the gutters between its boxes belong to the world. */
export const beltAim: AimRule = (view, x, y) => {
  const { shell, width, height, fingerReach } = view;
  const { belt, hud } = hudOptions(view);
  if (belt.length === 0) return null;
  const origin = hudOrigin(width, height, "bottom");
  const [left, top] = [Math.min(...belt.map((box) => box.left)), Math.min(...belt.map((box) => box.top))];
  const [right, bottom] = [Math.max(...belt.map((box) => box.right)), Math.max(...belt.map((box) => box.bottom))];
  const band = canvasRect(origin, { left, top, width: right - left, height: bottom - top });
  if (!withinReach(band, x, y, fingerReach(band.h / 2))) return null;
  // On a phone the reach covers the icons and the belt's upper rows above the band. A hit on one of those stands.
  if (pressableControls(hud).some((control) => hudBoxContains(control, ...bandPoint(view, x, y)))) return null;
  if (y < band.y && shell.touchBeltItemAt(x, y)) return null;
  const [, middle] = centreOf(band);
  const centres = belt.map((box): Point => [origin.x + ((box.left + box.right) / 2) * origin.scale, middle]);
  return nearestPointAim(x, y, centres, Infinity);
};

const panelAim: AimRule = (view, x, y) =>
  itemGrids(view)
    .map((grid) => gridAim(x, y, grid, view.fingerReach))
    .find((point) => point !== null) ?? null;

const statAim: AimRule = (view, x, y) => {
  const buttons = view.shell.characterVisible ? (view.shell.characterPanelEvidence?.buttons ?? []) : [];
  const rects = buttons.map(({ rect }) => ({ left: rect.x, top: rect.y, width: rect.w, height: rect.h }));
  return buttonAim(view, x, y, rects);
};

const hudReach = ({ fingerReach, origin }: TouchView) => fingerReach(HUD_FINGER_REACH * origin.scale);

const hudAim: AimRule = (view, x, y) =>
  view.shell.skillSelectOpen
    ? null
    : hudAimPoint(x, y, { ...hudOptions(view), reach: hudReach(view) / view.origin.scale });

const orbAim: AimRule = (view, x, y) => {
  const cover = view.shell.openPanelAt(x, y);
  return cover && cover !== "hud" ? null : orbAimPoint(view.width, view.height, x, y, hudReach(view));
};

/** The first rule that claims the finger wins. */
const GAME_RULES: readonly AimRule[] = [
  dialogAim,
  panelTargetAim,
  panelControlsAim,
  cellAim,
  closeAim,
  goldAim,
  tabAim,
  storageAim,
  beltAim,
  panelAim,
  statAim,
  hudAim,
  orbAim,
];

/** Returns the point of the control that a finger at (x, y) means, or null to leave the finger where it is. */
export function snapAim(view: TouchView, x: number, y: number): Point | null {
  for (const rule of inGame(view) ? GAME_RULES : [frontAim]) {
    const claimed = orNull(() => rule(view, x, y));
    if (claimed) return claimed;
  }
  return null;
}
