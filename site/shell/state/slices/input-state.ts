/** The state of the input: the pointer, the held keys and buttons, and the key bindings. */
import type { ItemPresentation } from "../../../engine/parsers/item-presentations.ts";
import type { ObjectPresentation } from "../../../engine/parsers/object-presentations.ts";
import type { SnapshotEntity } from "../../../engine/parsers/session-snapshot.ts";
import { createFrontendHoverSync } from "../../../front-end/frontend-hover-sync.ts";
import { createFrontendPointerStates } from "../../../front-end/frontend-pointer-states.ts";
import { createCommandInput } from "../../../input/command-input.ts";
import type { ItemLabel } from "../../../input/picking/item-pick.ts";
import type { HoverPrior, PointerSelection } from "../../../input/picking/pointer-candidates.ts";
import { createScreenshotAction } from "../../../input/screenshot.ts";
import { controlActionForKey, loadControlBindings } from "../../../panels/controls/control-bindings.ts";
import type { ControlFunction } from "../../../panels/controls/control-slots.ts";
import { createButtonGestures } from "../buttons.ts";
import type { ClickRecord } from "../click-record.ts";
import { none } from "../lazy.ts";
import type { Press } from "../owners.ts";
import type { Page } from "../page.ts";
import type { Shell } from "../shell.ts";

/** The functions that last as long as their key is down. */
const HELD_FUNCTIONS = ["Run", "Stand Still", "Show Items"] as const satisfies readonly ControlFunction[];
export type HeldFunction = (typeof HELD_FUNCTIONS)[number];
export type WorldSelection = PointerSelection<SnapshotEntity, ItemPresentation, ObjectPresentation>;

/** Ends with the game. */
export const newGameInput = () => ({
  /** The left or the right button went down on the world and is still down. */
  worldPointerHeld: false,
  worldRightPointerHeld: false,
  /** A left press on ground that the player can't have seen yet; kept until the button is released. */
  earlyPress: none<Press>(),
  /** The buttons of a game that are pressed and wait for their release. */
  buttons: createButtonGestures(),
  /** The person, object or exit that the latest press was for, which may answer with a menu or a journey. */
  asked: none<number>(),
  /** The dialog that had the latest press; null for a press beside all dialogs. */
  pressedDialog: none<string>(),

  /** What the hover last selected in a game that is drawn from the engine's session. */
  hoverPrior: none<HoverPrior>(),
  /** What the hover selects, for the rest of the current animation frame; each render clears it. */
  hoverPick: none<{ readonly selected: WorldSelection | null }>(),
  /** The ground labels of the last frame, in draw order. */
  shownItems: [] as readonly ItemLabel[],
  /** When the last key of Stand Still was released. */
  stoodUntil: Number.NEGATIVE_INFINITY,
  /** How many keyboard steps Stand Still has held back. */
  standStillSuppressedMoves: 0,
});

/** What is on the screen for presses and keys to act on. If two records are equal, nothing has changed between them. */
export interface Surfaces {
  /** The screen of the front end or the dialog that has the whole canvas; null for the panels of a game and its world. */
  readonly over: string | null;
  /** The object that takes the front end's presses: another one when a screen is built anew. */
  readonly control: object | null;
  /** The page of the screen or dialog. */
  readonly page: unknown;
  /** The panel on each half, with its page; "" for the world. */
  readonly left: string;
  readonly right: string;
  /** The `ControlPlaces`, as JSON. */
  readonly places: string;
  /** Another value after each journey: stairs, portals and waypoints bring other ground under the pointer. */
  readonly journey: number | null;
  /** The canvas's size on the page. When it changes, everything lies elsewhere. */
  readonly box: string;
  readonly isChatOpen: boolean;
  readonly isHeroDown: boolean;
  /** The id of the item on the cursor; 0 for none. */
  readonly held: number;
}

interface ShownSurfaces extends Surfaces {
  /** When these surfaces were first drawn. */
  readonly at: number;
}

/** What lay under a press. Equal values mean the same thing, even if it looks different now. */
export interface FoundByPress {
  /** The screen, the dialog, the panel or the ground. */
  readonly cover: readonly unknown[];
  /** The control. */
  readonly target: string | null;
}

export interface LastPress {
  readonly x: number;
  readonly y: number;
  readonly button: number;
  readonly at: number;
  /** This was the second press of a double click. */
  readonly isSecond: boolean;
  /** This press was ignored, because the one before it had changed what lies there. */
  readonly isSpent: boolean;
  readonly found: FoundByPress;
}

export const createInputState = (page: Page) => ({
  ...newGameInput(),
  /** What the last frames had on the screen, oldest first. */
  surfaces: [] as readonly ShownSurfaces[],
  /** The latest press, and what it found there. */
  lastPress: none<LastPress>(),
  /** The latest key that typed something, and what had the keyboard then. */
  lastTyped: none<{ readonly keyboard: string; readonly at: number }>(),
  /** The latest Enter that a dialog or a screen took, with its page at that time. */
  lastEnter: none<{ readonly place: readonly unknown[]; readonly at: number }>(),
  /** World input on its way to a game. */
  commands: createCommandInput(),
  /**
   * The keys that are down, by code, each with the function that it holds. Its release ends that function, even if the
   * key was rebound or the game has ended meanwhile. Null: the key holds nothing, or the game took no keys when it was
   * pressed.
   */
  heldConfiguredActions: new Map<string, HeldFunction | null>(),
  /** Where the pointer last was over the canvas, in unrounded canvas pixels. */
  pointer: { x: 0, y: 0 },
  /** The event that last placed the pointer; null before the first. */
  pointerEvent: none<PointerEvent>(),
  /** What was shown when a finger placed the pointer; null for other pointers. */
  touched: none<string>(),
  /** Where the pointer is resting, and since when. */
  rest: none<{ readonly x: number; readonly y: number; readonly since: number }>(),
  /** The last click came from a finger. Changes only after the release has acted, as buttons may then move. */
  byFinger: false,
  /** The armed gesture of each pointer on the front-end screens. */
  gestures: createFrontendPointerStates(),
  hoverSync: createFrontendHoverSync(),
  /** The latest presses, oldest first. */
  clicks: [] as ClickRecord[],
  /** What a script wants copied into each click record. */
  walkPlannerContext: none<object>(),

  /** The table in force: the stored one, until Configure Controls accepts another. */
  controlBindings: loadControlBindings(page.storage),
  /**
   * Whether the hero runs on when the Run key is released. While no such key is held, only the engine's flag counts.
   */
  runWalkLock: false,
  screenshot: createScreenshotAction({ documentObject: page.document, urlObject: URL }),
});

export type InputState = ReturnType<typeof createInputState>;

export const configuredActionForKey = ({ input }: Shell, code: string): ControlFunction | null =>
  controlActionForKey(input.controlBindings, code);

export const isHeldFunction = (name: ControlFunction | null): name is HeldFunction =>
  HELD_FUNCTIONS.some((held) => held === name);

/** Moves the pointer. The front-end screen, or the next one, is told with its next frame. */
export function placePointer({ input }: Shell, x: number, y: number): void {
  input.pointer = { x, y };
  input.hoverSync.move(x, y, null);
}

/** Whether any key holds the function now. */
export const isHeld = ({ input }: Shell, name: HeldFunction): boolean =>
  [...input.heldConfiguredActions.values()].includes(name);

export function dropWorldHolds({ input }: Shell): void {
  input.worldPointerHeld = false;
  input.worldRightPointerHeld = false;
  input.earlyPress = null;
}
