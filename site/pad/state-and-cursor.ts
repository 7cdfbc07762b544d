/** The state of the gamepad layer, and its cursor. */
import { AIMED_BY_PAD, click, type PointerOptions, pointer, tapKey } from "../input/input-common.ts";
import type { Point } from "../lib/scene.ts";
import { makeButtonReader } from "./buttons.ts";
import { fnKey, keyHold } from "./game-functions.ts";
import { addOverlay, PAD_IN_USE } from "./overlay-elements.ts";
import { makeHold, makeRepeater, STAT_HOLD_EVERY_MS, STAT_HOLD_FIRST_MS } from "./pad-hold.ts";
import { makeDirectionSteps } from "./pad-input.ts";
import { createReportReader } from "./pad-report.ts";
import { createSettings } from "./pad-settings.ts";
import type { TargetCandidate } from "./pad-targeting.ts";
import { makeItemMoves } from "./panels/item-moves.ts";
import { createSettingsPanel } from "./settings-panel.ts";
import { makeSkillMapper } from "./skills/pad-skill-mapper.ts";
import { createSkillOverlay } from "./skills/pad-skill-overlay.ts";
import { makeSkillPlay } from "./skills/pad-skill-play.ts";
import type { SkillPlayIo } from "./skills/skill-host.ts";
import { PAGE_STORAGE } from "./storage.ts";
import { createTextGrid } from "./text-grids.ts";

export const POLL_MS = 50;

/** Who has the pad: a text grid, the free pointer, a panel's highlight, the world, or the ring cursor. */
export type PadMode = "field" | "pointer" | "panel" | "world" | "cursor";

const skillPlayIo = (canvas: HTMLCanvasElement): SkillPlayIo => ({
  selectSkill: (id, side) => window.__q9Shell?.selectSkill(id, side),
  pointer: (type, x, y, options) => pointer(canvas, type, x, y, { ...options, pointerType: AIMED_BY_PAD }),
  fnKey: (name) => (name === "escape" ? tapKey("Escape", "Escape") : fnKey(name)),
  keyHold,
});

/** What is remembered of the buttons from poll to poll. An unplugged pad starts afresh. */
export const createButtonMemory = () => ({
  readButtons: makeButtonReader(),
  directionSteps: makeDirectionSteps(),
  statRepeat: makeRepeater(STAT_HOLD_FIRST_MS, STAT_HOLD_EVERY_MS),
  /** A was pressed on a stat's "+" and is still down. */
  statHeld: false,
  itemMoves: makeItemMoves(),
  holdA: makeHold(),
  mapSkills: makeSkillMapper(),
  /** What the held Back has been so far: a plain tap, used with another button, or pressed after LT. */
  back: null as "tap" | "used" | "ltChord" | null,
});

export type Layer = ReturnType<typeof createLayer>;

export function createLayer(canvas: HTMLCanvasElement, viewport: HTMLElement) {
  const settings = createSettings(PAGE_STORAGE);
  return {
    canvas,
    ring: Object.assign(addOverlay(viewport, "pad-ring"), { id: "controller-cursor" }),
    grids: {
      gold: createTextGrid(viewport, "gold"),
      chat: createTextGrid(viewport, "chat"),
      name: createTextGrid(viewport, "name"),
    },
    reader: createReportReader(),
    settings,
    settingsPanel: createSettingsPanel(viewport, settings),
    skillPlay: makeSkillPlay({ io: skillPlayIo(canvas), storage: PAGE_STORAGE }),
    skillOverlay: createSkillOverlay(viewport),
    memory: createButtonMemory(),

    connected: false,
    /** The pad's place in the browser's list. */
    index: -1,
    /** The place of the pad that the player used last. Another one is read only while that one is gone. */
    usedIndex: -1,
    mode: "cursor" as PadMode,
    /** In canvas pixels: the ring, the free pointer, the highlight or the world target. */
    cursor: { x: canvas.width / 2, y: canvas.height / 2 },
    /** The width and height of the canvas when the ring or the free pointer last had the pad. */
    viewSize: "",
    /** The player has used the pad since he last used a mouse or a finger. */
    hasPointer: false,
    /** The free pointer has the right stick, A and B. */
    free: false,
    /** RB is held as Shift. */
    shift: false,
    /** The layer holds the Show Items key down. */
    showItems: false,
    itemsLatched: false,
    /** The left stick's last direction in the world. */
    aim: null as Point | null,
    worldTarget: null as TargetCandidate | null,
    lastStickWalk: 0,
    /** The last click of a left stick that is still held, and where it pointed. */
    stride: null as { readonly at: Point; readonly direction: Point } | null,
    /** Where the stick pointed when a button sent the hero to use something; null once it leads him again. */
    sentWith: null as Point | null,
    /** When the hero was last seen dying or dead. */
    lastDead: Number.NEGATIVE_INFINITY,
    /** When the item on the cursor was last sent back to the pack. */
    lastPutAway: 0,
    /** The pile that the automatic pickup clicked last, and when. */
    gold: { id: 0, at: 0 },
    /** The highlight's place among the panel's points. */
    panelIndex: 0,
    /** The keys of the panel's points, to notice when they change. */
    panelSig: null as string | null,
  };
}

export function givePointer(layer: Layer, toPad: boolean): void {
  layer.hasPointer = toPad;
  layer.canvas.classList.toggle(PAD_IN_USE, toPad);
}

export function placeCursor(layer: Layer, x: number, y: number): void {
  const { canvas, ring } = layer;
  layer.cursor = { x, y };
  ring.style.left = `${(100 * x) / canvas.width}%`;
  ring.style.top = `${(100 * y) / canvas.height}%`;
}

export function clickAtCursor({ canvas, cursor, shift }: Layer, options: PointerOptions = {}): void {
  click(canvas, cursor.x, cursor.y, { shiftKey: shift, ...options });
}
