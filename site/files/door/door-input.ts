/** The front door's pointer, keys and drops. */

import type { Xy } from "../../lib/scene.ts";
import { fromDrop } from "../intake/byo-source.ts";
import { type DoorActions, upload } from "./door-actions.ts";
import { fingerHit, fingerReachGame, holds } from "./door-finger.ts";
import { archiveBox, buttons, FILES, link } from "./door-layout.ts";
import type { ControlKey, Door } from "./door-state.ts";
import { uploadOkHit } from "./upload-modal-draw.ts";

/** `reach` is how far beside a control a press may land. */
export function controlAt(door: Door, point: Xy, reach = 0): ControlKey | null {
  if (door.loading) return null;
  if (door.upload.open) return uploadOkHit(door.upload.view, point) ? "ok" : null;
  const again = link(door, performance.now());
  return fingerHit(point, again ? [...buttons(door), again] : buttons(door), reach)?.key ?? null;
}

function hoverAt(door: Door, point: Xy): Door["hover"] {
  if (door.loading || door.upload.open) return null;
  if (controlAt(door, point) === "again") return "again";
  return FILES.find((archive) => holds(archiveBox(door, archive), point))?.role ?? null;
}

/** With art the door draws a hand of its own. */
export function pointerStyle(door: Door): string {
  if (door.art) return "none";
  return door.pointer && controlAt(door, door.pointer) ? "pointer" : "default";
}

/** `signal` removes the page's listeners. Those of the canvas stay, so that the hand moves over the loading screen. */
export function listenAtDoor(door: Door, canvas: HTMLCanvasElement, actions: DoorActions, signal: AbortSignal): void {
  function locate(event: PointerEvent) {
    const box = canvas.getBoundingClientRect();
    const canvasPerCss = canvas.width / box.width;
    const { s, x, y } = door.view;
    const point = {
      x: ((event.clientX - box.left) * canvasPerCss - x) / s,
      y: ((event.clientY - box.top) * canvasPerCss - y) / s,
    };
    const reach = event.pointerType === "touch" ? fingerReachGame(canvasPerCss, s) : 0;
    return { point, control: controlAt(door, point, reach) };
  }

  function onRelease(event: PointerEvent): void {
    const { held } = door;
    door.held = null;
    if (held && held === locate(event).control) actions[held]();
  }

  function onKey(event: KeyboardEvent): void {
    if (!door.upload.open && event.key === "Enter" && event.target === document.body) actions.enter();
    else if (event.key === "Enter" || event.key === "Escape") door.upload.dismiss();
  }

  function onDrop(event: DragEvent): void {
    event.preventDefault();
    const { dataTransfer } = event;
    if (dataTransfer && !door.upload.view?.busy) void upload(door, (step) => fromDrop(dataTransfer, step));
  }

  canvas.onpointerdown = (event) => {
    door.held = locate(event).control;
  };
  canvas.onpointercancel = () => {
    door.held = null;
  };
  canvas.onpointermove = (event) => {
    door.pointer = locate(event).point;
    door.hover = hoverAt(door, door.pointer);
  };
  canvas.onpointerleave = () => {
    door.pointer = null;
    door.hover = null;
  };
  // Ahead of the phone's fullscreen request, so that the touch that enters already counts for it.
  window.addEventListener("pointerup", onRelease, { signal, capture: true });
  window.addEventListener("keydown", onKey, { signal });
  if (door.hosted) return;
  window.addEventListener("dragover", (event) => event.preventDefault(), { signal });
  window.addEventListener("drop", onDrop, { signal });
}
