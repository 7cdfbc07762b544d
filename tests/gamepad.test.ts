/** A whole visit on the player's path with a gamepad alone, and what differs online. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { roomFor } from "../engine/server/items/inventory.ts";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { CINDER_DART, FIELD, SMITH, STASH } from "../engine/testing/sample-ids.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { ITEM_MODE, ITEM_PAGE, PLAYER_CLASS } from "../site/engine/values.ts";
import { until } from "../site/lib/testing/until.ts";
import { BUTTON } from "../site/pad/buttons.ts";
import { PANELS } from "../site/pad/skills/pad-skill-sheet.ts";
import { wedgeCenter } from "../site/pad/skills/wheel-geometry.ts";
import { useBrowser } from "./browser.ts";
import { answerLate, playOnline, signUp } from "./online-player.ts";
import { choose, chord, highlight, plugInPad, setPad, tap, walkAndPress } from "./pad-player.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  importHero,
  inGame,
  targetOf,
  waitFor,
  waitTicks,
  windowPoint,
} from "./player.ts";

const { open, service } = useBrowser();
const data = await sampleGameData();
const { A, B, X, LT, RT, BACK, START, L3, R3, DPAD_UP, DPAD_DOWN, DPAD_LEFT, DPAD_RIGHT } = BUTTON;

const GOLD = 5000;

/** A sorceress with gold, a skill point, and a cap and boots in her inventory. */
function apprentice(): Uint8Array {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ilka", { playerClass: PLAYER_CLASS.Sorceress });
  player.hero.stats.set(STAT.gold, GOLD).set(STAT.skillPoints, 1);
  player.hero.stats.set(STAT.lifeMax, 900 << 8).set(STAT.life, 900 << 8);
  for (const code of ["cap", "bts"]) give(server, player, code);
  return server.saveHero(player.hero);
}

const modeIs = (page: Page, mode: string) =>
  waitFor(page, (_, mode) => window.__q9Controller!.evidence.mode === mode, mode);

/** `path` leads to the control in `uiTargets()`. */
const pick = async (page: Page, group: string, ...path: readonly string[]) =>
  choose(page, `${group}:${path.at(-1)}`, await targetOf(page, ...path));

async function openFromList(page: Page, label: string): Promise<void> {
  await modeIs(page, "world");
  await tap(page, START, ...Array(PANELS.findIndex((panel) => panel.label === label)).fill(DPAD_DOWN));
  await tap(page, A);
}

async function saveAndExit(page: Page): Promise<void> {
  await openFromList(page, "Menu");
  await pick(page, "gamemenu", "gameMenu", "SAVE AND EXIT GAME");
  await waitFor(page, (shell) => shell.screen === "select");
}

async function nameNewHero(page: Page): Promise<void> {
  await pick(page, "title", "title", "SINGLE PLAYER");
  await pick(page, "select", "select", "create");
  await pick(page, "create", "create", "classes", "barbarian");
  await modeIs(page, "field");
  await tap(page, DPAD_RIGHT, A, A, B, DPAD_LEFT, DPAD_DOWN, DPAD_DOWN, A);
  await tap(page, DPAD_DOWN, DPAD_DOWN, DPAD_RIGHT, A);
  await inGame(page);
  assert.equal(await ask(page, (shell) => shell.chosenCharacter?.name), "BO");
}

/** Returns the item's id. */
async function highlightItem(page: Page, code: string): Promise<number> {
  const { id } = await waitFor(
    page,
    (shell, { code, invPage }) => shell.carriedItems.find((item) => item.code === code && item.invPage === invPage),
    { code, invPage: ITEM_PAGE.inventory },
  );
  const { gridX, gridY } = await waitFor(page, (shell, id) => shell.snapshot!.items.find((item) => item.id === id), id);
  await highlight(page, `invg:i${id}`, await targetOf(page, "inventoryGrid", `${gridX},${gridY}`));
  return id;
}

const itemBecomes = (page: Page, wanted: Record<string, number>) =>
  waitFor(
    page,
    (shell, wanted) =>
      shell.snapshot!.items.some((item) =>
        Object.entries(wanted).every(([field, value]) => item[field as "id"] === value),
      ),
    wanted,
  );

/** Walks to a person or an object and presses R3, until its panel is open: on a slow machine the hero may walk past. */
async function use(page: Page, kind: "npc" | "object", classId: number): Promise<void> {
  const list = kind === "npc" ? "entities" : "objects";
  do {
    await walkAndPress(
      page,
      R3,
      ({ snapshot }, { list, classId }) => snapshot![list].find((thing) => thing.classId === classId)!,
      ({ snapshot, stashEvidence, npcPanelEvidence }, { kind, list, classId }) => {
        const target = window.__q9Controller!.evidence.worldTarget;
        const thing = snapshot![list].find(({ id }) => target?.kind === kind && id === target.id);
        return thing?.classId === classId || stashEvidence.open || npcPanelEvidence.classId === classId;
      },
      { kind, list, classId } as const,
    );
    await setPad(page, {});
    await waitTicks(page, 60);
  } while (
    !(await ask(
      page,
      (shell, classId) => shell.stashEvidence.open || shell.npcPanelEvidence.classId === classId,
      classId,
    ))
  );
}

/** Each closes again with B or with Start. */
async function lookAtPanels(page: Page): Promise<void> {
  for (const [label, button] of [
    ["Help", START],
    ["Party", START],
    ["Skill Tree", B],
    ["Inventory", B],
  ] as const) {
    await openFromList(page, label);
    await modeIs(page, "panel");
    await tap(page, button);
  }
  await modeIs(page, "world");
}

async function closePanels(page: Page): Promise<void> {
  while ((await ask(page, () => window.__q9Controller!.evidence.mode)) !== "world") await tap(page, START);
}

async function equipAndStash(page: Page): Promise<void> {
  await use(page, "object", STASH);
  const boots = await highlightItem(page, "bts");
  await chord(page, LT, A);
  await itemBecomes(page, { id: boots, mode: ITEM_MODE.stored, invPage: ITEM_PAGE.stash });
  const cap = await highlightItem(page, "cap");
  await setPad(page, { down: [A] });
  await itemBecomes(page, { id: cap, mode: ITEM_MODE.worn });
  await setPad(page, {});
  await closePanels(page);
}

/** The ring lies on a word, whose other letters must stay as they are. */
async function untilRingHidesNoNeighbours(page: Page): Promise<void> {
  const { cursor } = await ask(page, () => window.__q9Controller!.evidence);
  const { x, y } = await windowPoint(page, [cursor.x, cursor.y]);
  const clip = { x: x - 17, y: y - 8, width: 8, height: 16 };
  const pictureWith = (display: string) =>
    page.screenshot({ clip, style: `#viewport { opacity: 1 !important } #controller-cursor { display: ${display} }` });
  // The word itself may still change its colour under the pointer.
  await until("the ring leaves them as they are", async () =>
    (await pictureWith("block")).equals(await pictureWith("none")),
  );
}

async function buySomething(page: Page): Promise<void> {
  await use(page, "npc", SMITH);
  await pick(page, "npcmenu", "npcMenu", "trade");
  await waitFor(page, () => window.__q9Controller!.evidence.panelSig?.startsWith("shop:"));
  await tap(page, A);
  await highlight(page, "repair:yes", await targetOf(page, "repairConfirm", "yes"));
  await untilRingHidesNoNeighbours(page);
  await tap(page, A);
  await waitFor(page, (shell, gold) => shell.npcPanelEvidence.gold < gold, GOLD);
  await pick(page, "shopbtn", "shopButtons", "exit");
  if (await ask(page, (shell) => shell.inventoryVisible)) await tap(page, START);
}

async function learnAndAssignSkill(page: Page): Promise<void> {
  await openFromList(page, "Skill Tree");
  await pick(page, "skill", "skills", String(CINDER_DART));
  await waitFor(page, (shell, skill) => shell.padSkills.choices.some(({ id }) => id === skill), CINDER_DART);
  await tap(page, START);
  await modeIs(page, "world");
  // The wheel opens on the Actions tab, because A is empty.
  await tap(page, BACK);
  await tap(page, DPAD_RIGHT);
  const skills = await ask(page, (shell) => window.__q9PadSkills!.wheelIds(shell.padSkills));
  const angle = wedgeCenter(skills.indexOf(CINDER_DART), skills.length);
  await setPad(page, { axes: [0, 0, Math.cos(angle), Math.sin(angle)] });
  await tap(page, X);
  assert.match(
    await ask(page, () => localStorage.getItem("q9.padskills.Ilka")!),
    new RegExp(`^s2 ${CINDER_DART}$`, "m"),
  );
  await tap(page, BACK);
}

/** The row of the road that leads east through the town's gate. */
const ROAD_Y = 4075;

/** Walks along the road out of town and to a monster, and holds the button down there. */
async function attackWith(page: Page, button: number): Promise<void> {
  await walkAndPress(
    page,
    button,
    ({ snapshot }, { field, roadY }) => {
      const { player, level, entities } = snapshot!;
      const foes = level === field ? entities.filter(({ hostile, hp }) => hostile && hp > 0) : [];
      const [nearest] = foes.sort(
        (a, b) => Math.hypot(a.x - player.x, a.y - player.y) - Math.hypot(b.x - player.x, b.y - player.y),
      );
      return nearest ?? { x: player.x + 20, y: roadY };
    },
    ({ snapshot }, { field }) =>
      snapshot!.level === field && window.__q9Controller!.evidence.worldTarget?.kind === "unit",
    { field: FIELD, roadY: ROAD_Y },
  );
}

async function fight(page: Page): Promise<void> {
  await tap(page, L3);
  await attackWith(page, X);
  await waitFor(page, ({ snapshot }) => snapshot!.player.mana < snapshot!.player.manaMax);
  while (!(await ask(page, (shell) => shell.advancement!.experience))) {
    await setPad(page, {});
    await attackWith(page, RT);
    await waitTicks(page, 40);
  }
  await setPad(page, {});
}

async function drinkPotion(page: Page): Promise<void> {
  const inBelt = (await ask(page, (shell) => shell.snapshot!.items)).filter(({ mode }) => mode === ITEM_MODE.belt);
  await tap(page, DPAD_UP);
  await waitFor(
    page,
    (shell, id) => !shell.snapshot!.items.some((item) => item.id === id),
    inBelt.find(({ gridX }) => gridX === 0)!.id,
  );
}

/** Whoever plays with the mouse needs no names of buttons. */
async function moveMouse(page: Page): Promise<void> {
  const hint = page.locator(".pad-hint");
  await hint.waitFor();
  await page.mouse.move(400, 300);
  assert.equal(await hint.isVisible(), false);
}

async function holdSpell(page: Page): Promise<void> {
  await ask(page, () => void Object.assign(window, { __q9InputLog: [] }));
  await setPad(page, { down: [X] });
  await waitFor(page, () => window.__q9InputLog!.some(({ t }) => t === "pointerdown"));
}

/** Moves the mouse and returns whether the game's pointer follows it. */
async function mouseLeads(page: Page): Promise<boolean> {
  await page.mouse.move(200, 500);
  const { x, y } = await ask(page, (shell) => shell.pointer);
  return x === 200 && y === 500;
}

async function clickWhileButtonIsStuck(page: Page): Promise<void> {
  await holdSpell(page);
  await page.mouse.click(210, 500);
  assert.ok(await mouseLeads(page));
  await setPad(page, {});
}

async function unplugWhileCasting(page: Page): Promise<void> {
  await holdSpell(page);
  assert.equal(await mouseLeads(page), false, "a bumped mouse draws no spell away");
  await setPad(page, null);
  const events = await ask(page, () => window.__q9InputLog!.map(({ t }) => t).filter((t) => t !== "pointermove"));
  assert.deepEqual(events, ["pointerdown", "pointerup"]);
  assert.equal(await page.locator(".pad-overlay:visible").count(), 0);
  await setPad(page, {});
}

async function changeSettings(page: Page): Promise<void> {
  await chord(page, BACK, START);
  await page.mouse.move(500, 300);
  assert.ok(await page.locator(".pad-settings").isVisible(), "a bumped mouse leaves them open");
  await tap(page, DPAD_RIGHT);
  await tap(page, B);
  assert.equal(await ask(page, () => JSON.parse(localStorage.getItem("q9.pad.settings")!).deadzone), 0.3);
}

const isHeld = (page: Page, id: number) => waitFor(page, (shell, id) => shell.cursorItem === id, id);

/** Returns the item's id. */
async function liftItem(page: Page, code: string): Promise<number> {
  await openFromList(page, "Inventory");
  const id = await highlightItem(page, code);
  await tap(page, A);
  await isHeld(page, id);
  return id;
}

test("a pad alone names a hero, equips, buys, assigns and casts a skill, kills, drinks, and saves", async () => {
  const page = await open({ ...AS_PLAYER, query: "?as=player&seed=7", prepare: plugInPad });
  await importHero(page, apprentice());
  await targetOf(page, "select", "rows", "Ilka");
  await modeIs(page, "panel");
  await tap(page, B);
  await nameNewHero(page);
  await saveAndExit(page);

  await pick(page, "select:hero", "select", "characters", "Ilka");
  await pick(page, "select", "select", "play");
  await inGame(page);
  await lookAtPanels(page);
  await equipAndStash(page);
  await buySomething(page);
  await learnAndAssignSkill(page);
  await fight(page);
  await drinkPotion(page);
  await moveMouse(page);
  await clickWhileButtonIsStuck(page);
  await unplugWhileCasting(page);
  await changeSettings(page);
  await saveAndExit(page);
  await assertNoFrameErrors(page);
});

test("online, too, the pad equips, fills the stash and the cube, buys, and drops nothing that it holds", async () => {
  const { world } = await service();
  const prepare = (page: Page) => Promise.all([plugInPad(page), answerLate(page)]);
  const page = await open({ ...AS_PLAYER, prepare });
  await signUp(page, "anna", "sorceress", "Ysolde");
  await playOnline(page, "create", "forge");
  const { server } = world().games.find("forge")!;
  const [hero] = server.game.heroes;
  hero!.stats.set(STAT.gold, GOLD);
  for (const code of ["cap", "bts", "box"]) give(server, { hero: hero! }, code);

  await equipAndStash(page);
  await openFromList(page, "Inventory");
  await highlightItem(page, "box");
  await tap(page, B);
  await waitFor(page, (shell) => shell.cubeEvidence.drawn);
  const scroll = await highlightItem(page, "tps");
  await chord(page, LT, A);
  await itemBecomes(page, { id: scroll, mode: ITEM_MODE.stored, invPage: ITEM_PAGE.cube });
  await closePanels(page);
  await buySomething(page);

  give(server, { hero: hero! }, "cap");
  const cap = await liftItem(page, "cap");
  await tap(page, B);
  await itemBecomes(page, { id: cap, mode: ITEM_MODE.stored, invPage: ITEM_PAGE.inventory });
  await liftItem(page, "cap");
  let last = cap;
  while (roomFor(server.game, hero!, hero!.items.get(cap)!)) last = give(server, { hero: hero! }, "cap").guid;
  await itemBecomes(page, { id: last, mode: ITEM_MODE.stored });
  await tap(page, B);
  await modeIs(page, "world");
  const { x } = hero!.at;
  await setPad(page, { down: [RT], axes: [-1, 0, 0, 0] });
  await until("he walks", () => hero!.at.x < x - 3);
  await setPad(page, {});
  await isHeld(page, cap);
  await assertNoFrameErrors(page);
});
