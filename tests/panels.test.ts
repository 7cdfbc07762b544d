/** Whatever opens, by a key, a button or the server's word, is the only panel on its half of the screen. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { hire, makeOffers } from "../engine/server/hirelings.ts";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { STASH, WAYPOINT } from "../engine/testing/sample-ids.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { until } from "../site/lib/testing/until.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  clickAt,
  clickUntil,
  importHero,
  type Point,
  playSavedHero,
  targetOf,
  waitFor,
  waitTicks,
} from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();

/** With points to spend, a hireling, and the cube in his inventory. */
function owner(): Uint8Array {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ilka");
  player.hero.stats.set(STAT.gold, 5000).set(STAT.statPoints, 5).set(STAT.skillPoints, 5);
  hire(server.game, player.hero, makeOffers(server.game, player.hero)[0]);
  give(server, player, "box");
  return server.saveHero(player.hero);
}

/** The panels that the last frame drew on each half. */
async function drawnPanels(page: Page): Promise<readonly string[][]> {
  const halves = await ask(page, (shell) => {
    const { character, quest, party, waypoint, messageLog, skills } = shell.uiTargets();
    const [hireling, stash, cube] = [shell.hirelingPanelEvidence, shell.stashEvidence.drawn, shell.cubeEvidence.drawn];
    return [
      { character, quest, party, waypoint, messageLog, hireling, stash, cube },
      { skills, messageLog, inventory: shell.inventoryPanelEvidence },
    ];
  });
  return halves.map((half) => Object.entries(half).flatMap(([name, drawn]) => (drawn ? [name] : [])));
}

const key = (code: string) => (page: Page) => page.keyboard.press(code);

const icon = (index: number) => async (page: Page) => {
  const at = await waitFor(
    page,
    ({ controlPanelEvidence }, index) => {
      const { x = 0, y = 0, hud } = controlPanelEvidence ?? {};
      const box = hud?.miniPanel?.buttons[index];
      return box && [x + box.left + box.w / 2, y + box.top + box.h / 2 - 496];
    },
    index,
  );
  await clickAt(page, at);
};

const object = (classId: number, panel: "stash" | "waypoint") => (page: Page) =>
  clickUntil(
    page,
    (shell, { classId }) => shell.snapshot!.objects.filter((object) => object.classId === classId),
    (shell, { panel }) => (panel === "stash" ? shell.stashEvidence.open : shell.waypointEvidence.open),
    { classId, panel },
  );

async function cubeItem(page: Page): Promise<Point> {
  const cell = await ask(page, (shell) => {
    const { id } = shell.carriedItems.find(({ code }) => code === "box")!;
    const { gridX, gridY } = shell.snapshot!.items.find((item) => item.id === id)!;
    return `${gridX},${gridY}`;
  });
  return targetOf(page, "inventoryGrid", cell);
}

type Opener = readonly [panel: string, open: (page: Page) => unknown];

const LOG: Opener = ["messageLog", icon(4)];
const LEFT: readonly Opener[] = [
  ["character", key("c")],
  ["quest", icon(5)],
  ["hireling", key("o")],
  ["party", key("p")],
];
const RIGHT: readonly Opener[] = [
  ["skills", icon(2)],
  ["inventory", key("i")],
];
const STASH_CHEST: Opener = ["stash", object(STASH, "stash")];
const TRAVEL: Opener = ["waypoint", object(WAYPOINT, "waypoint")];

/** Waits until a panel is drawn, and checks that it is the only one on its half. */
async function shows(page: Page, panel: string, story: string): Promise<void> {
  await until(`${story} is never drawn`, async () => (await drawnPanels(page)).flat().includes(panel));
  await waitTicks(page, 2);
  const halves = await drawnPanels(page);
  assert.ok(
    halves.every((half) => half.length <= 1),
    `${story}: ${halves.join(" | ")}`,
  );
}

async function nothingDrawn(page: Page): Promise<void> {
  await until("the panels close", async () => (await drawnPanels(page)).flat().length === 0);
  await waitTicks(page, 2);
}

/** On the frames around the panels, and on the console beside its buttons. */
const HIDDEN: readonly Point[] = [
  [40, 300],
  [780, 300],
  [250, 30],
  [190, 596],
];

async function openMenu(page: Page): Promise<void> {
  while (!(await ask(page, (shell) => shell.gameMenuEvidence.open))) await page.keyboard.press("Escape");
}

async function openBoth(page: Page, [first, openFirst]: Opener, [second, openSecond]: Opener): Promise<void> {
  await page.keyboard.press("Space");
  await nothingDrawn(page);
  await openFirst(page);
  await shows(page, first, first);
  await openSecond(page);
  await shows(page, second, `${second} after ${first}`);
}

test("one panel to a half, whoever opens it; what it hides takes no press", async () => {
  const page = await open(AS_PLAYER);
  await importHero(page, owner());
  await playSavedHero(page, "Ilka");
  for (const half of [LEFT, RIGHT]) {
    const panels = [...half, LOG];
    for (const first of panels) {
      for (const second of panels) if (first !== second) await openBoth(page, first, second);
    }
  }

  await page.keyboard.press("Space");
  await openMenu(page);
  for (const code of "cqopmith") await page.keyboard.press(code);
  await page.keyboard.press("Escape");
  await nothingDrawn(page);
  assert.equal(await ask(page, (shell) => shell.helpVisible), false);

  const [character, , , party] = LEFT as [Opener, Opener, Opener, Opener];
  await STASH_CHEST[1](page);
  // The world makes room for these two, so the chest stays in sight.
  for (const first of [character, RIGHT[0]!]) {
    await openBoth(page, first, STASH_CHEST);
    const [next, openNext] = first === character ? party : character;
    await openNext(page);
    await shows(page, next, `${next} after stash`);
    assert.equal(await ask(page, (shell) => shell.stashEvidence.open), false);
  }
  await openBoth(page, character, STASH_CHEST);
  const cube = await cubeItem(page);
  await clickAt(page, cube, "right");
  await shows(page, "cube", "cube after stash");
  await clickAt(page, cube);
  const held = await waitFor(page, (shell) => shell.cursorItem);
  for (const point of HIDDEN) {
    await clickAt(page, point);
    await waitTicks(page, 8);
    assert.equal(await ask(page, (shell) => shell.cursorItem), held, `dropped at ${point}`);
  }
  await clickAt(page, cube);
  await waitFor(page, (shell) => !shell.cursorItem);

  await page.keyboard.press("Space");
  await openBoth(page, character, TRAVEL);
  await page.keyboard.press("p");
  await shows(page, "party", "party after waypoint");
  await assertNoFrameErrors(page);
});
