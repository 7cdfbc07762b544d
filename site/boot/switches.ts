/** What automation can set for the boot through the page's query; a player's page has an empty one. */

import { parseQuery } from "../lib/query.ts";
import type { Capabilities } from "./platform-probe.ts";

/** How long a boot request waits for its response headers, unless the query sets `bootDeadline`. */
const BOOT_DEADLINE_MS = 15_000;

export function bootSwitches(search: string) {
  const query = parseQuery(search);
  return {
    /** Simulates missing browser features, to show the capability screen: "1", or a list of tokens. */
    unsupported: query.text("unsupported"),
    deadlineMs: Math.max(1, query.integer("bootDeadline") ?? BOOT_DEADLINE_MS),
    bootArchiveUrl: query.text("bootUrl") ?? "smoke.mpq",
    /** Starts the engine with the boot archive alone. */
    noRetail: query.is("noRetail"),
  };
}

export function withoutFeatures(detected: Capabilities, unsupported: string): Capabilities {
  const tokens = unsupported === "1" ? ["isolated", "memory64"] : unsupported.split(",");
  const lacks = (...names: string[]) => names.some((name) => tokens.includes(name));
  return {
    crossOriginIsolated: detected.crossOriginIsolated && !lacks("isolated", "insecure"),
    memory64: detected.memory64 && !lacks("memory64"),
    canvasReads: detected.canvasReads,
    secureContext: detected.secureContext && !lacks("insecure"),
    supported: false,
  };
}
