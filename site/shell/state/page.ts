/** The page's elements, looked up once: the canvas that everything is drawn into and the few texts around it. */
import type { EngineModule } from "../../engine/engine.ts";
import { orNull } from "../../lib/errors.ts";
import type { BootState, PageEntry } from "../../lib/page-globals.ts";
import { renderMode } from "./render-wire.ts";

export interface Page {
  readonly document: Document;
  readonly navigator: Navigator;
  readonly entry: PageEntry;
  readonly canvas: HTMLCanvasElement;
  readonly context: CanvasRenderingContext2D;
  /** What the page says until there is something on the canvas. */
  readonly loadingText: HTMLElement;
  /** Status lines over the canvas. */
  readonly hud: HTMLElement;
  /** The alert of the character screens. */
  readonly frontdoorError: HTMLElement;
  /** The status line and the class list of the developer's bar. */
  readonly status: HTMLElement;
  readonly classSelect: HTMLSelectElement;
  readonly storage: Storage | null;
  readonly database: IDBFactory | null;
  /** Automation drives the page: fixed view, and no work that a script doesn't ask for. */
  readonly automated: boolean;
  /** Its presses and keys come as late as a person's. A script acts as soon as it sees the state that it waits for. */
  readonly playedByHand: boolean;
  /** On an upright phone, all that is to be seen is the request to turn it. */
  isUpright(): boolean;
  now(): number;
  boot(): BootState | undefined;
  /** Undefined until the engine runs: its loader may publish the exports long before one can be called. */
  engineModule(): EngineModule | undefined;
}

declare global {
  interface Window {
    Module?: EngineModule;
    /** For scripts that play as people do. */
    __q9PlayedByHand?: boolean;
  }
}

/** `ready` alone is also set by a failed boot, behind whose screen nothing runs. */
function runningEngine(): EngineModule | undefined {
  const { __q9: boot, Module: module } = window;
  return boot?.ready && !boot.error && !document.body.classList.contains("unsupported") ? module : undefined;
}

function element<T extends HTMLElement>(id: string): T {
  const found = document.getElementById(id);
  if (!found) throw new Error(`the page has no #${id}`);
  return found as T;
}

export function findPage(): Page {
  const canvas = element<HTMLCanvasElement>("game");
  // The render worker's world shows through the cleared pixels.
  const alpha = renderMode(window.__q9Entry.search) === "w";
  const context = canvas.getContext("2d", { alpha, willReadFrequently: true });
  if (!context) throw new Error("the browser gives no 2D drawing context");
  return {
    document,
    navigator,
    entry: window.__q9Entry,
    canvas,
    context,
    loadingText: element("loading-text"),
    hud: element("hud"),
    frontdoorError: element("frontdoor-error"),
    status: element("session-status"),
    classSelect: element("class-select"),
    // The look-up itself throws where storage is denied.
    storage: orNull(() => window.localStorage),
    database: window.indexedDB,
    automated: navigator.webdriver === true,
    playedByHand: navigator.webdriver !== true || window.__q9PlayedByHand === true,
    isUpright: () => element("rotate-notice").checkVisibility(),
    now: () => performance.now(),
    boot: () => window.__q9,
    engineModule: runningEngine,
  };
}

/** Writing a text lays the page out anew, even when it is the same. */
export function setText(element: HTMLElement, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}
