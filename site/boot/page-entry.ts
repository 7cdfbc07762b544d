/**
 * Decides whether a player or automation opened the page. Query switches are for automation only: on a public visit
 * `search` is empty, and no other module reads the URL.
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
