/**
 * The front door: the first screen of a host that serves no game data, where the player gives his own archives. The
 * boot loads this module on demand and waits until he enters.
 */
import type { ArchiveMount } from "../archive-roles.ts";
import type { Collection } from "../intake/collection.ts";
import type { PickedFiles, ReportStep } from "../intake/picked-files.ts";
import { forget } from "../intake/remembered.ts";
import { addToDoor, doorActions, restoreQuietly } from "./door-actions.ts";
import { fetchFile, loadBackdrop, loadStagedArt } from "./door-art.ts";
import { listenAtDoor, pointerStyle } from "./door-input.ts";
import { startLoading, stepLoading } from "./door-loading.ts";
import { createDoorPainter } from "./door-painter.ts";
import { createDoor, type Door, fitView } from "./door-state.ts";
import type { UploadCount, UploadModal } from "./upload-modal.ts";

declare global {
  interface Window {
    /** For scripts that drive the front door. */
    __q9Door?: {
      readonly collection: Collection;
      readonly upload: UploadModal;
      add(picked: PickedFiles, step?: ReportStep): Promise<UploadCount>;
      /** Applies the canvas's pointer style. */
      paint(): void;
      forget(): Promise<void>;
      enter(): void;
    };
  }
}

const STYLE = `
  body.door :is(#viewport, #session-bar, #log, #hud, .controls) { display: none !important; }
  #door { position: fixed; inset: 0; z-index: 1000; background: #000; }
  #door canvas { display: block; width: 100%; height: 100%; touch-action: manipulation; }
  #door :focus { outline: 2px solid #c7b377; }`;

/** How long the door stays black for its art and backdrop. */
const REVEAL_TIMEOUT_MS = 10_000;

/** Resolves with the archives in mount order when the player enters; with none when a desktop host serves them. */
export function frontDoor({ hosted = false } = {}): Promise<readonly ArchiveMount[]> {
  const door = createDoor(hosted);
  const { layer, canvas } = createLayer(hosted);
  const painter = createDoorPainter(canvas, door);
  const applyPointerStyle = () => canvas.style.setProperty("cursor", pointerStyle(door));

  function fitWindow(): void {
    const pixels = (cssPixels: number) => Math.max(1, Math.round(cssPixels * (window.devicePixelRatio || 1)));
    door.view = fitView(pixels(window.innerWidth), pixels(window.innerHeight));
  }

  function frame(now: number): void {
    if (door.loading && stepLoading(door.loading, window, now)) {
      layer.remove();
      return;
    }
    fitWindow();
    applyPointerStyle();
    painter.paint(now);
    requestAnimationFrame(frame);
  }

  void loadLook(door).then(() => {
    if (door.revealedAt !== 0) return;
    fitWindow();
    painter.warmUp();
    door.revealedAt = performance.now();
  });
  if (!hosted) void restoreQuietly(door);
  frame(performance.now());

  return new Promise((resolve) => {
    const pageListeners = new AbortController();
    const actions = doorActions(door, () => {
      pageListeners.abort();
      door.hover = null;
      door.held = null;
      door.revealedAt ||= performance.now();
      door.loading = startLoading(performance.now());
      // The page lays itself out while the door still covers it.
      layer.classList.add("loading");
      document.body.classList.remove("door");
      window.__q9CoffrelFiles = new Map(door.collection.coffrel);
      resolve(door.collection.mounts());
    });
    listenAtDoor(door, canvas, actions, pageListeners.signal);
    window.__q9Door = {
      collection: door.collection,
      upload: door.upload,
      add: (picked, step) => addToDoor(door, picked, step),
      paint: applyPointerStyle,
      forget,
      enter: actions.enter,
    };
  });
}

function createLayer(hosted: boolean) {
  const canvas = document.createElement("canvas");
  canvas.setAttribute("role", "img");
  canvas.setAttribute(
    "aria-label",
    hosted
      ? "Quorvath title screen: press enter to begin."
      : "Quorvath title screen: choose the folder where Quorvath is installed, then enter.",
  );
  const layer = Object.assign(document.createElement("div"), { id: "door" });
  layer.append(Object.assign(document.createElement("style"), { textContent: STYLE }), canvas);
  document.body.append(layer);
  document.body.classList.add("door");
  return { layer, canvas };
}

/** Resolves when all has arrived or failed, or at the timeout; what arrives later is still used. */
function loadLook(door: Door): Promise<unknown> {
  const loads = [
    loadStagedArt().then((art) => {
      door.art ??= art;
    }),
    loadBackdrop().then((backdrop) => {
      door.backdrop = { ...backdrop, arrivedAt: performance.now() };
    }),
    fetchFile("site-config.json").then(async (response) => {
      door.invite = (await response.json()).invite ?? "";
    }),
  ];
  return Promise.race([Promise.allSettled(loads), new Promise((resolve) => setTimeout(resolve, REVEAL_TIMEOUT_MS))]);
}
