/**
 * The gamepad layer, a script of its own. It turns a controller into the events of a mouse and a keyboard, aimed at
 * points that the shell's scripting surface reports, and decides no rule of the game.
 */
import { tapKey } from "../input/input-common.ts";
import { LEFT_BUTTON } from "../lib/mouse-buttons.ts";
import { installOverlayStyles } from "./overlay-elements.ts";
import { poll } from "./poll.ts";
import { clickAtCursor, createLayer, givePointer, type Layer, POLL_MS, placeCursor } from "./state-and-cursor.ts";
import { goldDialogOf } from "./text-grids.ts";

/** For tests and scripts; the page itself reads none of it. */
const controllerSurface = (layer: Layer) => ({
  get evidence() {
    const { connected, index, cursor, shift, mode, worldTarget, panelIndex, panelSig } = layer;
    return structuredClone({ connected, index, cursor, shift, mode, worldTarget, panelIndex, panelSig });
  },
  get nameEntry() {
    return { ...layer.grids.name.evidence, name: window.__q9Shell?.charCreateEvidence.name ?? null };
  },
  get goldEntry() {
    const dialog = goldDialogOf(window.__q9Shell);
    return {
      ...layer.grids.gold.evidence,
      open: dialog !== null,
      mode: null,
      amount: null,
      available: null,
      ...dialog,
    };
  },
  press(x: number, y: number, button = LEFT_BUTTON, shiftKey = false): void {
    placeCursor(layer, x, y);
    clickAtCursor(layer, { button, shiftKey });
  },
  key: tapKey,
  poll: () => poll(layer),
});

declare global {
  interface Window {
    __q9Controller?: ReturnType<typeof controllerSurface>;
    __q9PadSettings?: Pick<Layer["settings"], "get" | "set"> & { readonly panel: Layer["settingsPanel"] };
    __q9PadSkills?: Layer["skillPlay"];
  }
}

function start(canvas: HTMLCanvasElement): void {
  installOverlayStyles();
  const layer = createLayer(canvas, canvas.parentElement ?? document.body);
  window.__q9Controller = controllerSurface(layer);
  window.__q9PadSettings = { get: layer.settings.get, set: layer.settings.set, panel: layer.settingsPanel };
  window.__q9PadSkills = layer.skillPlay;

  const takePointer = (event: PointerEvent) => {
    if (!event.isTrusted) return;
    const { skillPlay } = layer;
    const isHeld = skillPlay.heldPointers().length > 0;
    // The spell of a held button would follow a bumped mouse, or the hero would run there. A click takes the pointer all
    // the same, as the button may be stuck.
    if (isHeld && event.buttons === 0) return event.stopPropagation();
    if (isHeld && event.type === "pointerdown") skillPlay.releaseAll();
    givePointer(layer, false);
  };
  for (const type of ["pointermove", "pointerdown"] as const) {
    window.addEventListener(type, takePointer, { capture: true });
  }
  // A timer, because the pad must work while no frame is drawn.
  setInterval(() => poll(layer), POLL_MS);
}

start(document.getElementById("game") as HTMLCanvasElement);
