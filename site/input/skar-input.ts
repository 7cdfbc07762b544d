/** Keys, wheel, scrollbar drags and the phone's keyboard for the login screen and the lobby. */
import type { OnlineScreen } from "../front-end/online/online-screen.ts";
import { LEFT_BUTTON } from "../lib/mouse-buttons.ts";
import { createTouchTextEntry } from "../phone/touch-text-entry.ts";
import { canvasPoint, captureOnCanvas } from "./canvas-point.ts";
import { keyCode, typedCharacter } from "./key-code.ts";

/** Rows for one unit of a wheel's delta, by its `deltaMode`: pixels, lines, pages. */
const ROWS_PER_DELTA = [1 / 40, 1, 10] as const;

export interface SkarInputOptions {
  readonly canvas: HTMLCanvasElement;
  /** Nothing while another screen is shown. `screen` is null while it isn't there. */
  current(): { readonly screen: OnlineScreen | null } | null;
  /** The way out while the screen isn't there to decide it. */
  leave(): void;
  render(): void;
}

export type SkarInput = ReturnType<typeof createSkarInput>;

/** Each handler returns true when it took the event. */
export function createSkarInput({ canvas, current, leave, render }: SkarInputOptions) {
  const screen = () => current()?.screen;
  const at = (event: MouseEvent) => [...canvasPoint(canvas, event), canvas.width, canvas.height] as const;
  let drag: { readonly pointerId: number; readonly moveTo: (y: number) => void } | null = null;
  /** A touchpad scrolls by fractions of a row, which add up here. */
  let wheelRest = 0;

  const entry = createTouchTextEntry({
    documentObject: canvas.ownerDocument,
    typeKey: (code, key) => screen()?.typeKey(code, key),
    getValue: () => screen()?.editedText() ?? null,
    isSecret: () => screen()?.isSecret() ?? false,
    onCompose(text) {
      screen()?.preview(text);
      render();
    },
    onChange() {
      entry.follow();
      render();
    },
    onBlur: () => canvas.focus({ preventScroll: true }),
  });

  function deliver(event: KeyboardEvent): boolean {
    if (keyCode(event) === "Escape") {
      if (event.repeat) return true;
      const shown = screen();
      if (shown) shown.escape();
      else leave();
      return true;
    }
    const hasModifier = event.ctrlKey || event.metaKey || event.altKey;
    if (hasModifier && typedCharacter(event) === "") return false;
    return screen()?.typeKey(event.code, event.key) ?? false;
  }

  return {
    key(event: KeyboardEvent): boolean {
      if (!current()) return false;
      if (deliver(event)) {
        event.preventDefault();
        entry.follow();
        render();
      }
      return true;
    },

    down(event: PointerEvent): boolean {
      const moveTo = event.button === LEFT_BUTTON && screen()?.grabScrollbar(...at(event));
      if (!moveTo) return false;
      drag = { pointerId: event.pointerId, moveTo };
      captureOnCanvas(canvas, event);
      render();
      return true;
    },

    move(event: PointerEvent): boolean {
      if (drag?.pointerId !== event.pointerId || !screen()) return false;
      drag.moveTo(canvasPoint(canvas, event)[1]);
      screen()?.hover(...at(event));
      render();
      return true;
    },

    dragEnd(event: PointerEvent): boolean {
      if (drag?.pointerId !== event.pointerId) return false;
      drag = null;
      return true;
    },

    /** To be called after a release: a tap on a text box raises the phone's keyboard, any other puts it away. */
    tap(event: PointerEvent): boolean {
      // Who has a mouse has a keyboard, and a browser may offer its saved passwords over the hidden input.
      if (event.pointerType !== "mouse" && screen()?.isTextBoxAt(...at(event)) && entry.open(event.clientY))
        return true;
      entry.close();
      return false;
    },

    wheel(event: WheelEvent): boolean {
      if (!screen()) return false;
      wheelRest += event.deltaY * (ROWS_PER_DELTA[event.deltaMode] ?? 1);
      const rows = Math.trunc(wheelRest);
      wheelRest -= rows;
      if (!screen()?.scrollAt(rows, ...at(event))) return false;
      event.preventDefault();
      render();
      return true;
    },

    /** To be called on every frame. */
    sync(): void {
      if ((screen()?.editedText() ?? null) === null) entry.close();
    },
  };
}
