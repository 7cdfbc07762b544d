/** What automation can set for the boot through the page's query; a player's page has an empty one. */
import type { Capabilities } from "./platform-probe.ts";

/** How long a boot request waits for its response headers, unless the query sets `bootDeadline`. */
const BOOT_DEADLINE_MS = 15_000;

export function bootSwitches(search: string) {
  const value = (pattern: RegExp) => pattern.exec(search)?.[1];
  return {
    /** Takes away what the browser has, to see the capability screen: "1", or a list of tokens. */
    unsupported: value(/[?&]unsupported=([\w,]+)/),
    deadlineMs: Math.max(1, Number(value(/[?&]bootDeadline=(\d+)/) ?? BOOT_DEADLINE_MS)),
    bootArchiveUrl: decodeURIComponent(value(/[?&]bootUrl=([^&]+)/) ?? "smoke.mpq"),
    /** Starts the engine with the boot archive alone. */
    noRetail: /[?&]noRetail=1/.test(search),
  };
}

export function withoutFeatures(detected: Capabilities, unsupported: string): Capabilities {
  const tokens = unsupported === "1" ? ["isolated", "memory64"] : unsupported.split(",");
  const lacks = (...names: string[]) => names.some((name) => tokens.includes(name));
  return {
    crossOriginIsolated: detected.crossOriginIsolated && !lacks("isolated", "insecure"),
    memory64: detected.memory64 && !lacks("memory64"),
    secureContext: detected.secureContext && !lacks("insecure"),
    supported: false,
  };
}
