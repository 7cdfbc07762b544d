/**
 * The one answer to how this page was entered. Query switches are a tool of automation: a public
 * visit never sees them, because `search` is empty there and nobody else reads the address.
 */
import type { PageEntry } from "../lib/page-globals.ts";

export function decideEntry(automated: boolean, query: string): PageEntry {
  const has = (parameter: string) => query.replace(/^\?/, "").split("&").includes(parameter);
  const asPlayer = automated && has("as=player");
  const test = automated && !asPlayer;
  const fill = !test || has("fill=1");
  return {
    retail: true,
    player: true,
    fill,
    parity: !fill,
    search: automated ? query : "",
    test,
    versionLabel: test && !has("version=release") ? "retail" : "release",
    assets: "",
    ...(asPlayer && { asPlayer }),
  };
}
