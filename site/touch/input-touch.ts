/**
 * The touch layer, a script of its own. It takes every touch on the game canvas before the shell sees it, and sends
 * the events of a mouse in its place. Mice and pens pass untouched.
 */
import { canvasPoint } from "../input/canvas-point.ts";
import { click, contextMenu, type PointerOptions, pixelFor, pointer, tapKey } from "../input/input-common.ts";
import { isCoarsePointer } from "../lib/coarse-pointer.ts";
import { RIGHT_BUTTON } from "../lib/mouse-buttons.ts";
import type { Point } from "../lib/scene.ts";
import { createGestures, type GestureOutput } from "./gestures.ts";
import { createNameBox, injectStyle, REVEALED_CLASS } from "./name-box.ts";
import { touchView } from "./touch-view.ts";
import { createFingerGround } from "./under-finger.ts";

/** For this long after a lift, a context menu that doesn't name its pointer is taken for a finger's. */
const RECENT_TOUCH_MS = 1000;
const SCRIPTED_POINTER = 9001;
const BELT_KEY_POINTER = 9101;
const KEY_NAMES: Readonly<Record<string, string>> = { KeyI: "", KeyC: "", KeyT: "", Escape: "Escape" };
const BELT_KEYS = ["Digit1", "Digit2", "Digit3", "Digit4"];

declare global {
  interface Window {
    __q9TouchInput?: ReturnType<typeof installTouchInput>;
  }
}

/** Returns null on a page without the game. */
function installTouchInput({ documentObject = document, windowObject = window as Window } = {}) {
  const canvas = documentObject.getElementById("game") as HTMLCanvasElement | null;
  const container = documentObject.getElementById("touch-overlay");
  return canvas && container && mount(canvas, container, documentObject, windowObject);
}

function mount(canvas: HTMLCanvasElement, container: HTMLElement, documentObject: Document, windowObject: Window) {
  const now = () => windowObject.performance.now();
  let lastTouch = -Infinity;
  /** Dispatch is synchronous, so while this is above 0 the listeners below are seeing the layer's own event. */
  let owning = 0;

  function own(dispatch: () => void): void {
    owning++;
    try {
      dispatch();
    } finally {
      owning--;
    }
  }

  const output: GestureOutput = {
    pointer: (type, at, options) =>
      own(() => pointer(canvas, type, ...pixelFor(at), { ...options, pointerType: "touch" })),
    contextMenu: (at, shiftKey) => own(() => contextMenu(canvas, ...pixelFor(at), shiftKey)),
    escape: () => tapKey("Escape", "Escape"),
  };
  const ground = createFingerGround(() => touchView(canvas, windowObject.__q9Shell));
  const gestures = createGestures(ground, output);
  const reveal = () => container.classList.add(REVEALED_CLASS);
  /** The shell finds the same point in the event that it gets, so what was asked about is what is pressed. */
  const pointOf = (event: PointerEvent): Point => canvasPoint(canvas, event);
  const isFinger = ({ pointerType }: PointerEvent) => pointerType === "touch" && owning === 0;

  function onPress(event: PointerEvent): void {
    if (!isFinger(event)) return;
    reveal();
    // No other finger is on the glass, so any that is still recorded has lost its lift.
    if (event.isPrimary) gestures.callOff();
    if (event.target !== canvas) return;
    event.stopPropagation();
    event.preventDefault();
    gestures.down(event.pointerId, pointOf(event));
  }

  /**
   * Listens to the fingers that landed on the canvas, and keeps their events from the shell. Meanwhile also those of a
   * thumb beside the canvas, whose lift would end what the others hold.
   */
  function follow(type: "pointermove" | "pointerup" | "pointercancel", handle: (event: PointerEvent) => void): void {
    const listener = (event: PointerEvent) => {
      if (!isFinger(event) || !gestures.anyDown()) return;
      event.stopPropagation();
      if (gestures.isDown(event.pointerId)) handle(event);
    };
    documentObject.addEventListener(type, listener, true);
  }

  function onLift({ pointerId, type }: PointerEvent): void {
    lastTouch = now();
    gestures.lift(pointerId, type === "pointercancel");
  }

  function callOff(): void {
    if (gestures.anyDown()) lastTouch = now();
    gestures.callOff();
  }

  /** These two follow every lift. In the shell they would end the other finger's hold, and the hover of a first tap. */
  function onFingerGone(event: PointerEvent): void {
    if (isFinger(event) && event.target === canvas) event.stopPropagation();
  }

  /** The browser's own long-press menu never reaches the game. */
  function onContextMenu(event: MouseEvent): void {
    const { pointerType } = event as Partial<PointerEvent>;
    const byFinger = pointerType ? pointerType === "touch" : gestures.anyDown() || now() - lastTouch < RECENT_TOUCH_MS;
    if (owning > 0 || !byFinger) return;
    event.stopImmediatePropagation();
    event.preventDefault();
  }

  const replay = (at: Point, options: PointerOptions) =>
    own(() => click(canvas, ...at, { pointerType: "touch", pointerId: SCRIPTED_POINTER, ...options }));

  function beltSlotPoint(slot: number): Point {
    const box = windowObject.__q9Shell?.beltHudBoxes?.[slot];
    if (!box) throw new Error(`the belt has no box for slot ${slot}`);
    const { x = 0, y = 0, scale = 1 } = windowObject.__q9Shell?.beltEvidence?.origin ?? {};
    return [x + ((box.left + box.right) / 2) * scale, y + ((box.top + box.bottom) / 2) * scale];
  }

  injectStyle(documentObject);
  canvas.style.touchAction = "none";
  if (isCoarsePointer(windowObject)) reveal();
  documentObject.addEventListener("pointerdown", onPress, true);
  follow("pointermove", (event) => gestures.move(event.pointerId, pointOf(event)));
  follow("pointerup", onLift);
  follow("pointercancel", onLift);
  documentObject.addEventListener("lostpointercapture", onFingerGone, true);
  documentObject.addEventListener("pointerleave", onFingerGone, true);
  documentObject.addEventListener("contextmenu", onContextMenu, true);
  windowObject.addEventListener("blur", callOff);
  windowObject.matchMedia("(orientation: portrait)").addEventListener("change", callOff);
  documentObject.addEventListener("visibilitychange", () => {
    if (documentObject.visibilityState === "hidden") callOff();
  });

  return {
    canvas,
    container,
    nameInput: createNameBox(canvas, container, windowObject),
    /** The shell calls this first in every update. */
    flush: gestures.flush,
    isShiftArmed: gestures.restDown,
    /** Where a finger that lands at a canvas point presses. */
    aim: (x: number, y: number): Point => ground.aim([x, y]),

    // For scripts. These click exactly where they are told to.
    tap: (x: number, y: number, options?: PointerOptions) =>
      replay([x, y], { shiftKey: gestures.restDown(), ...options }),
    longPress: (x: number, y: number, options?: PointerOptions) => replay([x, y], { button: RIGHT_BUTTON, ...options }),
    /** A belt key clicks its box. */
    key(code: string, keyName = ""): true {
      if (BELT_KEYS.includes(code)) replay(beltSlotPoint(BELT_KEYS.indexOf(code)), { pointerId: BELT_KEY_POINTER });
      else tapKey(code, KEY_NAMES[code] ?? keyName);
      return true;
    },
  };
}

if (typeof document !== "undefined") window.__q9TouchInput = installTouchInput();
