/** Every switch of the page's query acts under automation, and none on a public visit. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import type { ProbeSurface } from "../site/shell/probes/probe-surface.ts";
import { bootOf, useBrowser } from "./browser.ts";
import { ask, waitFor } from "./player.ts";

const browser = useBrowser();

/** Runs in the page, and is true when the switch has acted. */
type Acted = (shell: ProbeSurface) => boolean | undefined;

function drawsGrid(shell: ProbeSurface): boolean {
  const ctx = (document.getElementById("game") as HTMLCanvasElement).getContext("2d")!;
  const colours = new Set<unknown>();
  ctx.fillRect = () => void colours.add(ctx.fillStyle);
  shell.renderNow();
  Reflect.deleteProperty(ctx, "fillRect");
  return colours.has("rgba(255, 255, 255, 0.12)");
}

/** Starts another game, since the first was made before anyone could watch. */
function revealsWithOne(): boolean {
  const reveals: number[] = [];
  Reflect.set(window.Module!, "_q9_session_join_reveal", (value: number) => reveals.push(value));
  document.getElementById("class-select")!.dispatchEvent(new Event("change"));
  return reveals.includes(1);
}

/** Each record is one visit: switches that would hide each other's effect are in different ones. */
const VISITS: readonly Readonly<Record<string, Acted>>[] = [
  {
    "play=1": () => document.getElementById("act-select") !== null,
    "seed=0x2a": (shell) => shell.snapshot?.seed === 42,
    "level=40": (shell) => shell.snapshot?.level === 40,
    "class=3": (shell) => shell.snapshot?.playerClass === 3,
    "localrealm=0": (shell) => !shell.fromPackets,
    "inventory=1": (shell) => shell.inventoryVisible,
    "character=1": (shell) => shell.characterVisible,
    "skills=1": (shell) => shell.skillsVisible,
    "ma0=missing.ma0": (shell) => shell.sessionError.includes("missing.ma0"),
    "perf=1": (shell) => shell.perfReport().on,
    "worker=1": () => window.__q9Worker?.active,
    "coffrel=1": (shell) => shell.coffrelStash.enabled,
    "debug=1": drawsGrid,
    // These two give automation what the public always has.
    "fill=1": () => window.__q9Entry.test && document.documentElement.classList.contains("fill"),
    "version=release": () => window.__q9Entry.test && window.__q9Entry.versionLabel === "release",
  },
  {
    "as=player": () => window.__q9Entry.asPlayer && !navigator.webdriver,
    "terrain=0": (shell) => !shell.terrainEvidence.live,
    "joinreveal=1": revealsWithOne,
  },
  { "unsupported=1": () => document.body.classList.contains("unsupported") },
  {
    "noRetail=1": () => window.__q9?.retail === 0,
    // The game canvas lets the render worker's picture show through.
    "render=w": () =>
      document.querySelector<HTMLCanvasElement>("#game")!.getContext("2d")!.getContextAttributes().alpha,
  },
  {
    "bootUrl=stalled.mpq": () => window.__q9?.error?.includes("stalled.mpq"),
    "bootDeadline=77": () => window.__q9?.error?.includes("77ms"),
  },
];

/** Returns the switches that acted. A game is started wherever the boot allows one. */
async function visit(switches: Readonly<Record<string, Acted>>, automated: boolean): Promise<string[]> {
  const prepare = async (page: Page) => {
    await page.route("**/stalled.mpq", () => {});
    if (!automated) await page.addInitScript(`Object.defineProperty(navigator, "webdriver", { value: false })`);
  };
  const query = `?${Object.keys(switches).join("&")}`;
  const page = await browser.open({ query, prepare, viewport: { width: 800, height: 600 } });
  const boot = await bootOf(page);
  if (boot.retail) {
    await waitFor(page, (shell) => shell.gameStarted || shell.startLocalGameForScenario());
    await waitFor(page, (shell) => shell.gameStarted && !shell.sessionEntering && shell.engineTicks > 5);
  }
  const acted: string[] = [];
  for (const [name, hasActed] of Object.entries(switches)) if (await ask(page, hasActed)) acted.push(name);
  await page.close();
  return acted;
}

for (const switches of VISITS) {
  const names = Object.keys(switches);
  test(`under automation these act: ${names.join(" ")}`, async () => {
    assert.deepEqual(await visit(switches, true), names);
  });
}

test("on a public visit none acts", async () => {
  assert.deepEqual(await visit(Object.assign({}, ...VISITS), false), []);
});
