import assert from "node:assert/strict";
import { test } from "node:test";
import { picture } from "../../../sample/art/picture.ts";
import { sheet } from "../../../sample/writers/dc6.ts";
import { withoutWaiting } from "../../files/mpq-assets.ts";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { until } from "../../lib/testing/until.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { fetchInterfaceArt } from "../game/entry-warm-up.ts";
import { openPanel, type SidePanelName } from "../panels/side-panels.ts";
import { newHero } from "../state/slices/game-state.ts";
import { fetcherWithAll, playing } from "../testing/fake-shell.ts";
import { barStrips, drawWideFrame } from "./wide-frame.ts";

function walled(...open: readonly SidePanelName[]): readonly string[] {
  const { shell } = playing({}, 1366);
  shell.hud.widemantleArt = new Map();
  for (const name of open) openPanel(shell, name);
  drawWideFrame(shell, { w: 1366, h: 768, centreX: 683 } as GameFrame);
  return shell.hud.wideFrameEvidence?.sides ?? [];
}

test("a wall beside one panel also surrounds the panel on the other half, which then draws no border", () => {
  assert.deepEqual(walled("party"), []);
  assert.deepEqual(walled("inventory"), ["right"]);
  assert.deepEqual(walled("party", "inventory"), ["left", "right"]);
});

test("the sides of the control bar are asked for while a game loads", async (t) => {
  const { shell, fake } = playing({
    q9_asset_read: () => 1,
    q9_asset_len: () => 768,
    q9_asset_ptr: () => fake.place(new Uint8Array(768)),
  });
  Object.assign(shell.page, {
    automated: false,
    canvas: { width: 1366, height: 768 },
    document: { ...canvasDocument, getElementById: () => null },
  });
  Object.assign(shell.page.entry, { fill: true });
  shell.files.fetcher.object = fetcherWithAll();
  t.mock.method(globalThis, "fetch", async () => new Response(new Uint8Array(sheet([picture(1, 1)]))));
  await fetchInterfaceArt(shell, { hero: newHero("Ysolde", null), signal: new AbortController().signal });
  await until("they have come", () => shell.hud.widemantleArt);
});

test("a notice tells of art that the network has dropped, until it has come, and of none that is on its way", async (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  t.mock.method(console, "error", () => {});
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const notices = new Set<object>();
  const { shell, fake } = playing({
    q9_asset_read: () => 1,
    q9_asset_len: () => 768,
    q9_asset_ptr: () => fake.place(new Uint8Array(768)),
  });
  const createElement = (tag: string) =>
    tag === "canvas" ? canvasDocument.createElement(tag) : { style: {}, remove: () => notices.clear() };
  Object.assign(shell.page.document, { createElement, getElementById: () => [...notices][0] });
  Object.assign(shell.page.document.body, { append: (notice: object) => notices.add(notice) });
  Object.assign(shell.page.entry, { fill: true });
  const fetched = t.mock.method(globalThis, "fetch", async () => new Response(new Uint8Array(sheet([picture(1, 1)]))));
  fetched.mock.mockImplementationOnce(() => Promise.reject(new TypeError("Failed to fetch")));

  const redraw = t.mock.method(shell.links, "redraw");
  const strips = () => barStrips(shell, 1366, 768);
  withoutWaiting(() => false, strips);
  await until("it may be tried again", () => shell.hud.widemantleDue === 3000);
  assert.equal(notices.size, 0);
  now = 3000;
  strips();
  await until("the failure shows", () => notices.size === 1);
  strips();
  const requests = fetched.mock.callCount();
  now = 6000;
  strips();
  await until("the art has arrived", strips);
  assert.deepEqual([notices.size, shell.hud.widemantleError], [0, ""]);
  assert.equal(redraw.mock.callCount(), 1, "a paused game shows it too");
  assert.equal(fetched.mock.callCount(), 2 * requests);

  for (const [useless, status] of [
    ["Not found", 404],
    ["<!doctype html>", 200],
  ] as const) {
    fetched.mock.resetCalls();
    fetched.mock.mockImplementation(async () => new Response(useless, { status }));
    Object.assign(shell.hud, { widemantleArt: null, widemantleDue: 0, widemantleError: "" });
    notices.clear();
    strips();
    await until("the failure shows", () => notices.size === 1);
    now += 60_000;
    strips();
    assert.equal(fetched.mock.callCount(), requests, `art that the host doesn't have is asked for once: ${useless}`);
  }
});
