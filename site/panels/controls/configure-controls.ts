/** The CONFIGURE CONTROLS panel: click a cell, press the key for it. It edits a copy of the table until Accept. */
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { LEFT_BUTTON } from "../../lib/mouse-buttons.ts";
import { clamp } from "../../lib/numbers.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import {
  type CanvasPoint,
  drawInScene,
  middleOnCanvas,
  sceneTransform,
  type TargetMap,
  toScene,
} from "../../lib/scene.ts";
import { keyName } from "./bindable-keys.ts";
import { createConfigureScrollHold } from "./configure-scroll-hold.ts";
import {
  bindKey,
  type ControlBindings,
  controlActionForKey,
  controlBindingMatches,
  defaultControlBindings,
} from "./control-bindings.ts";
import { CONFIGURE_CONTROLS_SLOTS, type ControlFunction } from "./control-slots.ts";
import {
  type ControlsHit,
  controlsBoxes,
  controlsHitAt,
  type FooterButton,
  MAX_SCROLL,
  thumbY,
} from "./controls-layout.ts";
import { type ControlsView, createControlsPainter } from "./controls-painter.ts";

export interface ConfigureControlsOptions {
  readonly read: ReadAsset;
  readonly documentObject: CanvasSource;
  /** The act whose palette the panel is drawn in. */
  act(): number;
  now(): number;
  /** The table in force. */
  bindings(): ControlBindings;
  onAccept(bindings: ControlBindings): void;
}

export type ConfigureControls = ReturnType<typeof createConfigureControls>;

export function createConfigureControls(options: ConfigureControlsOptions) {
  const paint = createControlsPainter(options.read, options.documentObject);
  const hold = createConfigureScrollHold();
  /** Null while the panel is closed. */
  let view: ControlsView | null = null;

  const hitAt = (...point: CanvasPoint) => view && controlsHitAt(...toScene(...point), view.scrollIndex);

  function close(): void {
    hold.cancel();
    view = null;
  }

  function scroll(shown: ControlsView, lines: number): void {
    if (lines === 0) return;
    shown.scrollIndex = clamp(shown.scrollIndex + lines, 0, MAX_SCROLL);
    shown.focus = null;
    shown.armed = false;
  }

  const scrollIfDue = (shown: ControlsView) => scroll(shown, hold.poll(options.now()));

  function runButton(shown: ControlsView, name: FooterButton): void {
    if (name === "Default") {
      shown.pending = defaultControlBindings();
      return;
    }
    if (name === "Accept") options.onAccept(shown.pending);
    close();
  }

  /** Escape leaves an armed cell as it is and moves the focus to the next function. */
  function skipArmedCell(shown: ControlsView, { slot, cell }: NonNullable<ControlsView["focus"]>): void {
    const next = CONFIGURE_CONTROLS_SLOTS.findIndex((entry, index) => entry && index > slot);
    Object.assign(shown, { armed: false, tick: 0, focus: { slot: next < 0 ? slot : next, cell } });
  }

  /** Acts on the control at a point at once, and returns what it was. */
  function click(...point: CanvasPoint): ControlsHit | null {
    const hit = hitAt(...point);
    if (!view || !hit) return null;
    const { button, slot, cell } = hit;
    if (button) runButton(view, button);
    else if (hit.scroll) scroll(view, hit.scroll);
    else if (slot !== undefined && cell !== undefined && CONFIGURE_CONTROLS_SLOTS[slot]) {
      Object.assign(view, { focus: { slot, cell }, armed: true, tick: 0 });
    }
    return hit;
  }

  return {
    click,
    close,
    hitAt,
    get open(): boolean {
      return view !== null;
    },
    openPanel(): void {
      close();
      const pending = structuredClone(options.bindings());
      view = { pending, scrollIndex: 0, focus: { slot: 0, cell: 0 }, armed: false, tick: 0, buttonHover: null };
    },
    /** A copy of the table in force. */
    get bindings(): ControlBindings {
      return structuredClone(options.bindings());
    },
    /** Only scripts ask this and `actionFor`. */
    isBound: (functionName: ControlFunction, code: string): boolean =>
      controlBindingMatches(options.bindings(), functionName, code),
    actionFor: (code: string): ControlFunction | null => controlActionForKey(options.bindings(), code),
    /** Returns whether the key did anything. */
    key(code: string): boolean {
      if (!view) return false;
      const waiting = view.armed ? view.focus : null;
      if (code === "Escape") {
        if (waiting) skipArmedCell(view, waiting);
        else close();
        return true;
      }
      const name = keyName(code);
      if (!waiting || !name) return false;
      bindKey(view.pending, waiting.slot, waiting.cell, name);
      view.armed = false;
      return true;
    },
    /** Returns what the press landed on. The caller waits for the release of a footer button, and then calls `click`. */
    pointerDown(at: CanvasPoint, pointerId: number, button: number): ControlsHit | null {
      if (!view || !hold.accepts(pointerId)) return null;
      const hit = hitAt(...at);
      view.buttonHover = hit?.button ?? null;
      hold.down(pointerId, hit?.scroll ?? null, button);
      if (button !== LEFT_BUTTON || hit?.button) return hit;
      if (hit?.scroll) scrollIfDue(view);
      else click(...at);
      return hit;
    },
    pointerMove(at: CanvasPoint, pointerId: number, buttons: number): void {
      const hit = hitAt(...at);
      hold.move(pointerId, hit?.scroll ?? null, buttons);
      if (view) view.buttonHover = hit?.button ?? null;
    },
    /** Both let a held arrow go, and return whether there was one. */
    pointerUp: hold.release,
    pointerCancel: hold.cancel,
    step(): void {
      if (view) view.tick++;
    },
    draw(ctx: CanvasRenderingContext2D, w: number, h: number): void {
      const shown = view;
      if (!shown) return;
      scrollIfDue(shown);
      drawInScene(ctx, sceneTransform(w, h), () => paint(ctx, options.act(), shown));
    },
    targets: (w: number, h: number): TargetMap =>
      Object.fromEntries(Object.entries(controlsBoxes()).map(([name, box]) => [name, middleOnCanvas(box, w, h)])),
    get evidence() {
      const shown = view && {
        ...structuredClone(view),
        armed: view.armed ? { ...view.focus } : null,
        thumbY: thumbY(view.scrollIndex),
      };
      return { open: view !== null, ...shown, bindings: structuredClone(options.bindings()) };
    },
  };
}
