/** The player's path on a phone held sideways, with real touch events and no key but the letters of a name. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { ATTACK, CINDER_DART, SMITH } from "../engine/testing/sample-ids.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_MODE, ITEM_QUALITY, PLAYER_CLASS, PLAYER_MODE } from "../site/engine/values.ts";
import type { Xy } from "../site/lib/scene.ts";
import { INVENTORY_CLOSE } from "../site/panel-basics/close-buttons.ts";
import { hudOrigin } from "../site/panel-basics/hud-origin.ts";
import { useBrowser } from "./browser.ts";
import { untilSeen } from "./hands.ts";
import { dialSkarnhold, playOnline, signUp } from "./online-player.ts";
import {
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  clickUntil,
  importHero,
  inGame,
  leaveTown,
  type Point,
  playSavedHero,
  playWithFingers,
  roadEast,
  talkTo,
  targetOf,
  toMenu,
  untilLaidDown,
  untilLifted,
  waitFor,
  waitTicks,
  windowPoint,
} from "./player.ts";

const { open, service } = useBrowser();
const data = await sampleGameData();

const PHONE = { viewport: { width: 844, height: 390 }, deviceScaleFactor: 3, hasTouch: true, isMobile: true };
const ICON = { inventory: 1, skills: 2, menu: -1 } as const;
const SAVINGS = 2000;

/** A new hero has neither gold nor a skill point. */
function apprentice(): Uint8Array {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ilka", { playerClass: PLAYER_CLASS.Sorceress });
  player.hero.stats.set(STAT.gold, SAVINGS).set(STAT.skillPoints, 1);
  player.hero.stats.set(STAT.lifeMax, 900 << 8).set(STAT.life, 900 << 8);
  give(server, player, "cap");
  give(server, player, "aml", { quality: ITEM_QUALITY.magic, flags: 0 });
  return server.saveHero(player.hero);
}

/** Puts one finger after the other on the glass, and returns the function that takes all of them off. */
async function putFingers(page: Page, ...points: readonly Point[]) {
  await untilSeen(page);
  const session = await page.context().newCDPSession(page);
  const touchPoints = await Promise.all(points.map(async (at, id) => ({ ...(await windowPoint(page, at)), id })));
  await Promise.all(
    touchPoints.map((_, i) =>
      session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: touchPoints.slice(0, i + 1) }),
    ),
  );
  return (type: "touchEnd" | "touchCancel" = "touchEnd") =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints: [] });
}

async function tapIcon(page: Page, index: number): Promise<void> {
  const centre = await waitFor(
    page,
    (shell, index) => {
      const icon = shell.controlPanelEvidence?.hud.miniPanel?.buttons.at(index);
      const { x = 0, y = 0, scale = 1 } = shell.beltEvidence?.origin ?? {};
      return icon && [x + (icon.left + icon.w / 2) * scale, y + (icon.top + icon.h / 2) * scale];
    },
    index,
  );
  await clickAt(page, centre);
}

async function saveAndExit(page: Page): Promise<void> {
  await tapIcon(page, ICON.menu);
  await click(page, "gameMenu", "SAVE AND EXIT GAME");
  await waitFor(page, (shell) => shell.screen === "select");
}

async function nameHero(page: Page): Promise<void> {
  await click(page, "create", "classes", "barbarian");
  await page.locator("#q9-touch-name").waitFor();
  const [x = 0, y = 0, , height = 0] = await targetOf(page, "create", "name");
  // As a phone's keyboard does it: text without key events. The screen refuses the face.
  for (const text of ["Ul", "🙂", "f"]) {
    // Wherever the finger meets the name, the text goes to its end.
    await clickAt(page, [x + 4, y + height / 2]);
    await page.keyboard.insertText(text);
  }
  assert.equal(await page.inputValue("#q9-touch-name"), "Ulf");
  await click(page, "create", "ok");
  await inGame(page);
  assert.equal(await ask(page, (shell) => shell.chosenCharacter?.name), "Ulf");
  await page.locator("#q9-touch-name").waitFor({ state: "hidden" });
}

/** The first tap only shows the item's tooltip. */
async function lift(page: Page, code: string): Promise<void> {
  const item = await ask(
    page,
    ({ snapshot, carriedItems }, wanted) =>
      snapshot!.items.find(({ id }) => id === carriedItems.find(({ code }) => code === wanted)!.id),
    code,
  );
  const cell = `${item!.gridX},${item!.gridY}`;
  await click(page, "inventoryGrid", cell);
  await waitFor(page, (shell) => shell.inventoryPanelEvidence?.tooltip);
  assert.equal(await ask(page, (shell) => shell.cursorItem), 0);
  await click(page, "inventoryGrid", cell);
  await untilLifted(page);
}

/** A newcomer's first amulet is not identified. */
async function tryAmulet(page: Page): Promise<void> {
  await lift(page, "aml");
  await click(page, "inventorySlots", String(BODY_LOC.neck));
  const reason = "That must be identified before you can wear it.";
  await waitFor(page, (shell, reason) => JSON.stringify(shell.postedEvidence).includes(reason), reason);
  await click(page, "inventoryGrid", "9,3");
  await untilLaidDown(page);
}

async function wearCap(page: Page): Promise<void> {
  await lift(page, "cap");
  await click(page, "inventorySlots", String(BODY_LOC.head));
  await waitFor(page, (shell, head) => shell.snapshot!.items.some(({ bodyLoc }) => bodyLoc === head), BODY_LOC.head);

  // The held item hangs over the pack, out of sight of whoever looks at the ground.
  await lift(page, "ids");
  const ground = await ask(page, () => [window.__q9TouchInput!.canvas.width / 4, 200]);
  await clickAt(page, ground);
  await waitTicks(page, 15);
  assert.ok(await ask(page, (shell) => shell.cursorItem), "the first tap only brings the item there");
  await clickAt(page, ground);
  await untilLaidDown(page);

  const { width, height } = await ask(page, () => {
    const { width, height } = window.__q9TouchInput!.canvas;
    return { width, height };
  });
  const { x, y, scale } = hudOrigin(width, height);
  const { left, top, width: wide, height: tall } = INVENTORY_CLOSE;
  await clickAt(page, [x + left * scale - 8, y + (top + tall) * scale + 8]);
  await waitFor(page, (shell) => !shell.inventoryVisible);
  await tapIcon(page, ICON.inventory);
  await waitFor(page, (shell) => shell.inventoryVisible);
  await clickAt(page, [x + (left + wide) * scale + 0.3, y + (top + tall) * scale + 0.3]);
  await waitFor(page, (shell) => !shell.inventoryVisible);
}

async function learnSkill(page: Page): Promise<void> {
  await tapIcon(page, ICON.skills);
  await click(page, "skills", String(CINDER_DART));
  // The first tap shows the skill's plate.
  await waitFor(page, (shell) => shell.skillPanelEvidence?.plate);
  await click(page, "skills", String(CINDER_DART));
  await waitFor(page, (shell, id) => shell.padSkills.choices.some((skill) => skill.id === id), CINDER_DART);
  await tapIcon(page, ICON.skills);
  await waitFor(page, (shell) => !shell.skillsVisible);
  for (const id of [ATTACK, CINDER_DART]) {
    await click(page, "skillSelect", "right");
    await click(page, "skillSelect", "skills", String(id));
    await waitFor(page, (shell, id) => shell.selectedSkills.right === id, id);
  }
}

async function buyFromSmith(page: Page): Promise<void> {
  await talkTo(page, SMITH);
  await click(page, "npcMenu", "trade");
  const offer = await waitFor(page, (shell) => Object.values(shell.uiTargets().shop ?? {})[0]);
  await clickAt(page, offer.at);
  await waitTicks(page, 3);
  assert.equal(await ask(page, (shell) => shell.uiTargets().repairConfirm), undefined);
  await clickAt(page, offer.at);
  await click(page, "repairConfirm", "yes");
  await waitFor(page, (shell, rest) => shell.npcPanelEvidence.gold === rest, SAVINGS - offer.cost);
  await click(page, "shopButtons", "exit");
  await waitFor(page, (shell) => !shell.npcPanelEvidence.open);
  if (await ask(page, (shell) => shell.inventoryVisible)) await tapIcon(page, ICON.inventory);
}

async function drinkPotion(page: Page): Promise<void> {
  const potions = () =>
    ask(page, (shell, belt) => shell.snapshot!.items.filter(({ mode }) => mode === belt).length, ITEM_MODE.belt);
  const before = await potions();
  const belowFirstBox = await ask(page, ({ beltHudBoxes, beltEvidence }) => {
    const { left, bottom } = beltHudBoxes![0]!;
    const { x, y, scale } = beltEvidence!.origin;
    return [x + (left + 10) * scale, y + (bottom + 4) * scale];
  });
  await clickAt(page, belowFirstBox);
  await waitTicks(page, 3);
  assert.equal(await potions(), before);
  await clickAt(page, belowFirstBox);
  while ((await potions()) === before) await waitTicks(page, 1);
  await waitTicks(page, 5);
  assert.deepEqual([await potions(), await ask(page, (shell) => shell.cursorItem)], [before - 1, 0]);
}

async function fight(page: Page, road: Xy): Promise<void> {
  const east = await leaveTown(page, road);
  await clickUntil(
    page,
    (shell, { east }) => [...shell.snapshot!.entities.filter(({ hostile, hp }) => hostile && hp > 0), east],
    (_, { experience }) => window.Module!._q9_session_player_stat!(experience, 0) > 0,
    { east, experience: STAT.experience },
  );
  const lift = await putFingers(page, [700, 200], [900, 300]);
  await waitFor(page, (shell) => shell.snapshot!.player.mana < shell.snapshot!.player.manaMax);
  await lift();
}

/** Beside a notch the page is black. A thumb that slips there, and leaves, has no say in the other one's walk. */
async function holdPhoneByItsEdge(page: Page): Promise<void> {
  const notch = await page.addStyleTag({ content: "#viewport { left: 40px !important }" });
  await page.waitForFunction(() => window.__q9TouchInput!.canvas.getBoundingClientRect().left === 40);
  const { x, y } = await ask(page, (shell) => shell.snapshot!.player);
  const road = await windowPoint(page, await ask(page, (shell, { x, y }) => shell.project(x + 10, y - 0.5), { x, y }));
  const phone = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: (Xy & { id: number })[]) =>
    phone.send("Input.dispatchTouchEvent", { type, touchPoints });
  const [edge, walker] = [
    { id: 0, x: 20, y: 200 },
    { id: 1, ...road },
  ];
  await touch("touchStart", { ...edge, y: 150 });
  await touch("touchMove", edge);
  await touch("touchStart", edge, walker);
  await waitFor(page, (shell, x) => shell.snapshot!.player.x > x, x + 1);
  await touch("touchEnd", edge);
  await waitFor(page, (shell, x) => shell.snapshot!.player.x > x, x + 20);
  await touch("touchEnd");
  await notch.evaluate((style) => (style as Element).remove());
}

/** A held finger walks the hero for ever, until the browser takes it away or the phone is turned. */
async function interruptWalks(page: Page): Promise<void> {
  const walking = [PLAYER_MODE.WL, PLAYER_MODE.TW, PLAYER_MODE.RN] as number[];
  const lastEventIs = (type: string) => waitFor(page, (_, type) => window.__q9InputLog!.at(-1)?.t === type, type);
  await page.evaluate(() => void Object.assign(window, { __q9InputLog: [] }));
  const lift = await putFingers(page, [750, 330]);
  await lastEventIs("pointerdown");
  await waitFor(page, (shell, modes) => modes.includes(shell.snapshot!.mode), walking);
  await lift("touchCancel");
  await lastEventIs("pointercancel");
  await waitFor(page, (shell, modes) => !modes.includes(shell.snapshot!.mode), walking);

  const liftAgain = await putFingers(page, [550, 250]);
  await lastEventIs("pointerdown");
  // Playwright's own way fails in full screen.
  const phone = await page.context().newCDPSession(page);
  const upright = { width: 390, height: 844, deviceScaleFactor: PHONE.deviceScaleFactor, mobile: true };
  await phone.send("Emulation.setDeviceMetricsOverride", upright);
  await lastEventIs("pointercancel");
  await liftAgain();
}

/** With a finger at rest on the control panel's wing, a tap on the ground strikes there in place of a walk. */
async function strikeStanding(page: Page): Promise<void> {
  const at = () => ask(page, (shell) => [shell.snapshot!.player.x, shell.snapshot!.player.y]);
  const before = await at();
  const lift = await putFingers(page, [330, 580], [900, 200]);
  await waitFor(page, (shell, strike) => shell.snapshot!.mode === strike, PLAYER_MODE.A1);
  await lift();
  await waitTicks(page, 10);
  assert.deepEqual(await at(), before);
}

async function playTown(page: Page): Promise<void> {
  await tapIcon(page, ICON.inventory);
  await tryAmulet(page);
  await wearCap(page);
  await strikeStanding(page);
  await learnSkill(page);
  await buyFromSmith(page);
  await drinkPotion(page);
}

test("fingers name a hero, equip, learn, buy, drink, kill, cast, and save", async () => {
  const page = await open({ ...PHONE, realTime: true, query: "?as=player&seed=7" });
  await playWithFingers(page);
  await toMenu(page);
  await click(page, "title", "SINGLE PLAYER");
  await nameHero(page);
  await saveAndExit(page);

  await importHero(page, apprentice());
  await playSavedHero(page, "Ilka");
  // East of the smith's there is only a wall.
  const road = await roadEast(page);
  await playTown(page);
  await fight(page, road);
  await saveAndExit(page);

  await playSavedHero(page, "Ulf");
  await holdPhoneByItsEdge(page);
  await interruptWalks(page);
  await assertNoFrameErrors(page);
});

test("fingers do the same in an online game", async () => {
  const { world } = await service();
  const page = await open({ ...PHONE, query: "?as=player" });
  await playWithFingers(page);
  await signUp(page, "ilka", "sorceress", "Ilka");
  const { characters } = world();
  const file = Buffer.from(apprentice()).toString("base64");
  characters.set("Ilka", { ...characters.get("Ilka")!, file });
  await playOnline(page, "create", "forge");
  await playTown(page);
  await assertNoFrameErrors(page);
});

test("what a finger types stays in sight above the keyboard", async () => {
  await service();
  // A page in full screen can't be enlarged.
  const prepare = (page: Page) =>
    page.addInitScript(() => void Object.assign(Element.prototype, { requestFullscreen: () => Promise.reject() }));
  const page = await open({ ...PHONE, query: "?as=player", prepare });
  await page.evaluate(() =>
    document.querySelector("meta[name=viewport]")!.setAttribute("content", "width=device-width"),
  );
  await playWithFingers(page);
  await dialSkarnhold(page);
  await click(page, "skarLogin", "account");
  const { y } = await windowPoint(page, await targetOf(page, "skarLogin", "account"));

  // Now the window shows as little of the page as above a keyboard.
  const phone = await page.context().newCDPSession(page);
  await phone.send("Emulation.setPageScaleFactor", { pageScaleFactor: 2.1 });
  // Many keyboards build a whole word before they hand it over.
  await phone.send("Input.imeSetComposition", { text: "ilk", selectionStart: 3, selectionEnd: 3 });
  await waitFor(page, (shell) => shell.skarLoginEvidence.fields?.account === "ilk");
  await page.keyboard.insertText("ilka");
  await waitFor(page, (shell) => shell.skarLoginEvidence.fields?.account === "ilka");
  await page.waitForFunction(() => visualViewport!.pageTop > 0);
  const { top, bottom } = await page.evaluate(() => {
    const { pageTop, height } = visualViewport!;
    return { top: pageTop, bottom: pageTop + height };
  });
  assert.ok(top < y && y < bottom, `the box is at ${y}, and ${top} to ${bottom} is in sight`);
});
