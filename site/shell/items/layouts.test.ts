import assert from "node:assert/strict";
import { test } from "node:test";
import { configureStashGrid } from "../saves/stash-page-files.ts";
import { playing } from "../testing/fake-shell.ts";
import { openStash } from "./layouts.ts";

test("a page of the stash has no cells that the engine would refuse", () => {
  const larger = (result: number) => ({ q9_session_configure_coffrel_stash_grid: () => result });
  const sizes = [{}, larger(0), larger(1)].map((exports) => {
    const { shell } = playing(exports);
    const { items, panels, stashPages } = shell;
    Object.assign(stashPages, { enabled: true, art: {} });
    items.stashLayout = { columns: 6, rows: 8 } as never;
    items.stash.object = { panelRect: () => null, setArt() {} } as never;
    panels.open.add("stash");
    configureStashGrid(shell, true);
    const { columns, rows } = openStash(shell)!.geometry;
    return [columns, rows];
  });
  assert.deepEqual(sizes, [
    [6, 8],
    [6, 8],
    [10, 10],
  ]);
});
