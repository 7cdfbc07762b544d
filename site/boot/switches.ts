/** What automation can set for the boot through the page's query; a player's page has an empty one. */
import type { Capabilities } from "./platform-probe.ts";

export function bootSwitches(search: string) {
  const value = (pattern: RegExp) => pattern.exec(search)?.[1];
  return {
    /** Takes away what the browser has, to see the capability screen: "1", or a list of tokens. */
    unsupported: value(/[?&]unsupported=([\w,]+)/),
    deadlineMs: Math.max(1, Number(value(/[?&]bootDeadline=(\d+)/) ?? 15000)),
    bootArchiveUrl: decodeURIComponent(value(/[?&]bootUrl=([^&]+)/) ?? "smoke.mpq"),
    /** Starts the engine with the boot archive alone. */
    noRetail: /[?&]noRetail=1/.test(search),
  };
}

export function withoutFeatures(answer: Capabilities, unsupported: string): Capabilities {
  const tokens = unsupported === "1" ? ["isolated", "memory64"] : unsupported.split(",");
  const lacks = (...names: string[]) => names.some((name) => tokens.includes(name));
  return {
    crossOriginIsolated: answer.crossOriginIsolated && !lacks("isolated", "insecure"),
    memory64: answer.memory64 && !lacks("memory64"),
    secureContext: answer.secureContext && !lacks("insecure"),
    supported: false,
  };
}
