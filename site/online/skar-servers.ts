/**
 * The regions of the online service, from a file beside the page. Without a usable list the service is off.
 * Nothing else names an endpoint.
 */
import { errorMessage } from "../lib/errors.ts";
import { untilAnswered } from "../lib/memo.ts";

export const SKAR_CONFIG_URL = "assets/skar-servers.json";

export interface SkarServer {
  /** Its name and identity. */
  readonly region: string;
  readonly host: string;
  /** Where the page connects to. */
  readonly ws: string;
}

export interface SkarServerList {
  readonly enabled: boolean;
  readonly servers: readonly SkarServer[];
  /** Why the service is off. */
  readonly error: string;
  readonly url?: string;
}

const off = (error: string): SkarServerList => ({ enabled: false, servers: [], error });

export function parseSkarServers(text: string): SkarServerList {
  let parsed: unknown;
  try {
    parsed = JSON.parse(text);
  } catch (error) {
    return off(`config is not JSON (${errorMessage(error)})`);
  }
  const entries = Array.isArray(parsed) ? parsed : (parsed as { servers?: unknown } | null)?.servers;
  if (!Array.isArray(entries)) return off('config has no "servers" array');
  const servers = entries.map(serverOf).filter(({ region, host }) => region !== "" && host !== "");
  return { enabled: servers.length > 0, servers, error: "" };
}

function serverOf(entry: unknown): SkarServer {
  const fields = (typeof entry === "object" && entry !== null ? entry : {}) as Record<string, unknown>;
  const text = (...names: string[]) => String(names.map((name) => fields[name]).find((v) => v != null) ?? "").trim();
  return { region: text("region", "name"), host: text("host", "address"), ws: text("ws") };
}

/** Resolves once the page's host has answered: without a network it is asked again every few seconds. Never rejects. */
export async function loadSkarServers(fetchImpl: typeof fetch = fetch): Promise<SkarServerList> {
  const url = new URL(SKAR_CONFIG_URL, globalThis.document?.baseURI ?? "http://localhost/").href;
  const list = await untilAnswered(async () => {
    const response = await fetchImpl(url, { cache: "no-store" });
    return response.ok ? parseSkarServers(await response.text()) : off(`config HTTP ${response.status}`);
  });
  return { ...list, url };
}
