/**
 * The one answer to how this page was entered. Query switches are a tool of automation: a public
 * visit never sees them, because `search` is empty there and nobody else reads the address.
 */
import type { PageEntry } from "../lib/page-globals.ts";
import { parseQuery } from "../lib/query.ts";

export function decideEntry(automated: boolean, query: string): PageEntry {
  const { is } = parseQuery(query);
  const asPlayer = automated && is("as", "player");
  const test = automated && !asPlayer;
  const fill = !test || is("fill");
  return {
    retail: true,
    player: true,
    fill,
    parity: !fill,
    search: automated ? query : "",
    test,
    versionLabel: test && !is("version", "release") ? "retail" : "release",
    assets: "",
    ...(asPlayer && { asPlayer }),
  };
}
