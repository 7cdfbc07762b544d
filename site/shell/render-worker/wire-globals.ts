/** What scripts can read about the render worker. */
import type { RenderMode } from "../state/render-wire.ts";
import type { HostStats, RenderHost } from "./render-host.ts";

interface WireReport {
  /** "w" once the worker paints the world; "0:" and the reason once the page has taken it back. */
  renderMode?: string;
  renderCounters?: HostStats;
}

declare module "../../lib/page-globals.ts" {
  interface BootState extends WireReport {}
}

declare global {
  interface Window {
    __q9RenderHost?: RenderHost;
    __q9RenderHostError?: string;
  }
}

export function report(fields: WireReport): void {
  if (window.__q9) Object.assign(window.__q9, fields);
}

export function reportStartFailure(mode: RenderMode, error: unknown): void {
  window.__q9RenderHostError = String(error);
  if (mode === "w") report({ renderMode: `0:start: ${error}` });
}
