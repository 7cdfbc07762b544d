/** One poll of the gamepad: it is read, given to exactly one owner, and turned into pointer and key events. */
import { pointer, type ShellProbes } from "../input/input-common.ts";
import { RIGHT_BUTTON } from "../lib/mouse-buttons.ts";
import { clamp } from "../lib/numbers.ts";
import { BUTTON, type ButtonStates, type GamepadReport } from "./buttons.ts";
import { pickPad } from "./connected-pads.ts";
import { holdShowItems, stepBanks, stepFunctionButtons, stepStartAndBack } from "./function-buttons.ts";
import { type PadLayout, padLayout } from "./pad-button-names.ts";
import { MENU_REPEAT_FIRST_MS } from "./pad-hold.ts";
import { isDpadHeld, type PadInput, padInput } from "./pad-input.ts";
import { adjustAxes } from "./pad-settings.ts";
import { followCursor, forgetPanel, isNewPanel, stepPanel } from "./panels/panel-navigation.ts";
import { readSituation, type Situation } from "./situation.ts";
import type { PadSkillActs } from "./skills/pad-skill-mapper.ts";
import {
  clickAtCursor,
  createButtonMemory,
  givePointer,
  type Layer,
  type PadMode,
  POLL_MS,
  placeCursor,
} from "./state-and-cursor.ts";
import type { TextGrid } from "./text-grids.ts";
import { runSkills, stepWorld, walk } from "./walk-and-fight.ts";

/** In canvas pixels for each poll, at full deflection. */
const CURSOR_SPEED = 14;
/** A stick that is pushed farther than this counts as used. */
const USE_THRESHOLD = 0.5;
const SECONDS = POLL_MS / 1000;

function stopSkills({ skillPlay, skillOverlay }: Layer): void {
  skillPlay.releaseAll();
  skillOverlay.hide();
}

/** Releases every mouse button and key that the layer holds down. */
function letGo(layer: Layer): void {
  stopSkills(layer);
  holdShowItems(layer, false);
}

function rest(layer: Layer): void {
  letGo(layer);
  layer.ring.hidden = true;
  for (const grid of Object.values(layer.grids)) grid.hide();
}

function disconnect(layer: Layer): void {
  rest(layer);
  layer.connected = false;
  layer.memory = createButtonMemory();
  layer.settingsPanel.toggle(false);
}

/** The right axes are measured one by one: on a joystick they are levers, which may both rest a little out. */
const isInUse = ({ axes: [lx = 0, ly = 0, rx = 0, ry = 0] }: GamepadReport, { held }: ButtonStates): boolean =>
  held.size > 0 || Math.max(Math.hypot(lx, ly), Math.abs(rx), Math.abs(ry)) > USE_THRESHOLD;

function stepGrid(layer: Layer, input: PadInput, grid: TextGrid): void {
  letGo(layer);
  layer.mode = "field";
  for (const { dx, dy } of layer.memory.directionSteps(input, MENU_REPEAT_FIRST_MS)) grid.move(dx, dy);
  grid.type(input);
}

/** The right stick moves the cursor, and A and B click there. */
function stepCursor(layer: Layer, input: PadInput): void {
  const { canvas, cursor } = layer;
  const [dx, dy] = input.right ?? [0, 0];
  const within = (value: number, size: number) => clamp(value, 0, size);
  placeCursor(
    layer,
    within(cursor.x + dx * CURSOR_SPEED, canvas.width),
    within(cursor.y + dy * CURSOR_SPEED, canvas.height),
  );
  // In a view of another size, the game has moved its pointer away from where A clicks.
  const viewSize = `${canvas.width} ${canvas.height}`;
  const isResized = layer.hasPointer && viewSize !== layer.viewSize;
  layer.viewSize = viewSize;
  if (input.right || isResized) pointer(canvas, "pointermove", layer.cursor.x, layer.cursor.y);
  if (input.edge(BUTTON.A)) clickAtCursor(layer);
  if (input.edge(BUTTON.B)) clickAtCursor(layer, { button: RIGHT_BUTTON });
}

/**
 * In a game the right stick switches the free pointer on. Walking, moving a highlight, and a dialog that opens, since
 * it lights up an answer, switch it off.
 */
function hasFreePointer(layer: Layer, input: PadInput, { inGame, modal, panel, world }: Situation): boolean {
  const { free, skillPlay } = layer;
  if (!inGame || !(panel || world) || skillPlay.uiMode !== "none") return false;
  if (input.right) return true;
  if (modal && panel && isNewPanel(layer, panel)) return false;
  return free && !input.left && !(panel && isDpadHeld(input));
}

function modeOf({ free }: Layer, { panel, world, skillsOwn }: Situation): PadMode {
  if (free) return "pointer";
  if (panel) return "panel";
  return world || skillsOwn ? "world" : "cursor";
}

function stepOwner(
  layer: Layer,
  input: PadInput,
  situation: Situation,
  shell: ShellProbes | undefined,
  acts: PadSkillActs,
): void {
  const { panel, world, skillsOwn } = situation;
  layer.shift = input.down(BUTTON.RB) && !world && panel?.group !== "skillsel";
  stepBanks(layer, input, situation);
  layer.free = hasFreePointer(layer, input, situation);
  layer.mode = modeOf(layer, situation);
  layer.worldTarget = null;
  if (skillsOwn && shell) runSkills(layer, input, situation, shell, acts);
  else stopSkills(layer);

  if (layer.mode === "pointer" || layer.mode === "cursor") stepCursor(layer, input);
  else if (panel) stepPanel(layer, input, panel);
  else if (world && shell) stepWorld(layer, input, shell);

  if (!panel) forgetPanel(layer);
  else if (layer.free) followCursor(layer, panel);
  stepFunctionButtons(layer, input, situation);
}

function play(layer: Layer, input: PadInput, layout: PadLayout): void {
  const shell = window.__q9Shell;
  const situation = readSituation(layer, input, shell);
  const ui = layer.skillPlay.uiMode;
  const acts = layer.memory.mapSkills(input, { ui, field: situation.world && ui === "none", seconds: SECONDS });

  if (shell) walk(layer, input, situation, shell);
  if (situation.grid) stepGrid(layer, input, situation.grid);
  else stepOwner(layer, input, situation, shell, acts);
  stepStartAndBack(layer, input, situation);

  // With the free pointer the game draws its own cursor, and a film is shown without any.
  layer.ring.hidden = (layer.mode !== "panel" && layer.mode !== "cursor") || shell?.filmOnScreen === true;
  for (const grid of Object.values(layer.grids)) grid.render(layer.canvas, layout);
}

export function poll(layer: Layer): void {
  const report = layer.reader.read(pickPad(navigator.getGamepads?.() ?? [], layer.usedIndex));
  if (!report) {
    if (layer.connected) disconnect(layer);
    return;
  }
  layer.connected = true;
  layer.index = report.index;
  const buttons = layer.memory.readButtons(report.buttons);
  if (isInUse(report, buttons)) {
    givePointer(layer, true);
    layer.usedIndex = report.index;
  }
  // While the player has a mouse in his hand, the pad lies beside it, and a worn stick rests off its centre.
  const axes = layer.hasPointer ? adjustAxes(report.axes, layer.settings.get()) : [];
  const input = padInput(axes, buttons, performance.now());
  // While a game loads there is nothing to play yet, and in a hidden tab the pad stays as it was last seen.
  const isIdle = document.hidden || window.__q9Shell?.sessionEntering;
  if (!layer.settingsPanel.update(input.presses) && !isIdle) {
    play(layer, input, padLayout(report.id));
    return;
  }
  rest(layer);
  // Like the panel list, so that a button that is still held afterwards casts nothing.
  layer.memory.mapSkills(input, { ui: "strip", field: false, seconds: SECONDS });
}
