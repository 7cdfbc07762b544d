/** Saved characters on the player's path: the selection screen, and what survives closed tabs and a full disk. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import type { HeroIdentity } from "../engine/server/new-hero.ts";
import { newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { readSaveHeader } from "../site/saves/save-header.ts";
import { useBrowser } from "./browser.ts";
import { blindly } from "./hands.ts";
import { click, doubleClickAt, targetOf } from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();

function heroFile(name: string, identity: Partial<HeroIdentity> = {}): Uint8Array {
  const server = sampleServer(data);
  return server.saveHero(newPlayer(server, name, identity).hero);
}

const until = (page: Page, condition: () => unknown) => page.waitForFunction(condition, undefined, { polling: 50 });

/** Skips the films and opens character selection, also when nobody is saved. */
async function toSelection(page: Page): Promise<Page> {
  await until(page, () => window.__q9?.ready && window.__q9Shell);
  await page.evaluate(() => {
    window.__q9Shell!.titlePhase = "menu";
    return window.__q9Shell!.enterCharacterSelect();
  });
  return page;
}

async function openTabLike(other: Page): Promise<Page> {
  const page = await other.context().newPage();
  await page.goto(other.url());
  return toSelection(page);
}

const drop = (page: Page, ...files: readonly Uint8Array[]) =>
  page.evaluate(
    (files) => {
      const dataTransfer = new DataTransfer();
      for (const { name, bytes } of files) dataTransfer.items.add(new File([Uint8Array.from(bytes)], name));
      window.dispatchEvent(new DragEvent("drop", { dataTransfer }));
    },
    files.map((bytes) => ({ name: `${readSaveHeader(bytes)?.name}.q9s`, bytes: [...bytes] })),
  );

const cardsAre = (page: Page, names: string) =>
  page.waitForFunction(
    (names) => window.__q9Shell!.charSelectEvidence.characters?.map(({ name }) => name).join() === names,
    names,
  );

const alertIsGone = (page: Page) => page.getByRole("alert").waitFor({ state: "hidden" });
const alertSays = (page: Page, text: string) => page.getByRole("alert").filter({ hasText: text }).waitFor();

/** Refuses every write to the database, as a full disk does, until `freeStorage()` is called in the page. */
const fillStorage = (page: Page) =>
  page.evaluate(`{
    const { put } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.put = () => {
      throw new DOMException("full", "QuotaExceededError");
    };
    window.freeStorage = () => Object.assign(IDBObjectStore.prototype, { put });
  }`);

const storedHero = (page: Page, name: string) =>
  page.evaluate(async (name) => [...(await window.__q9Shell!.getSavedRaw(name))!], name);

const untilPlaying = async (page: Page): Promise<void> => {
  await until(page, () => window.__q9Shell!.screen === "game" && !window.__q9Shell!.sessionEntering);
  assert.equal(await page.evaluate(() => window.__q9Shell!.sessionError), "");
};

async function play(page: Page): Promise<void> {
  await click(page, "select", "OK");
  await untilPlaying(page);
}

/** The page is busy between the two clicks, for longer than a hand is. */
async function playByDoubleClick(page: Page, name: string): Promise<void> {
  const card = await targetOf(page, "select", "rows", name);
  await page.evaluate(() => {
    window.addEventListener(
      "pointerup",
      () => {
        for (const end = performance.now() + 600; performance.now() < end; );
      },
      { once: true },
    );
  });
  await doubleClickAt(page, card);
  await untilPlaying(page);
}

async function saveAndExit(page: Page): Promise<void> {
  await page.keyboard.press("Escape");
  await click(page, "gameMenu", "SAVE AND EXIT GAME");
}

const small = { query: "?as=player", viewport: { width: 640, height: 480 } };

test("characters are imported, converted and deleted on the selection screen", async () => {
  const page = await toSelection(await open(small));
  // Asked for early: the browser must know of the listener before the key is pressed.
  const choosing = page.waitForEvent("filechooser");
  await drop(page, heroFile("Ilka").fill(9, 43, 44));
  await alertSays(page, "Character select: bad .q9s checksum");

  await page.keyboard.press("Control+o");
  const buffer = Buffer.from(heroFile("Ilka", { expansion: false }));
  await (await choosing).setFiles({ name: "Ilka.q9s", mimeType: "application/octet-stream", buffer });
  await cardsAre(page, "Ilka");
  await drop(page, heroFile("Tova"));
  await cardsAre(page, "Tova,Ilka");
  await drop(page, heroFile("Ilka"));
  await alertSays(page, "a character named Ilka already exists");

  await click(page, "select", "rows", "Ilka");
  await click(page, "select", "CONVERT TO EXPANSION");
  await cardsAre(page, "Ilka,Tova");
  // The conversion has put her first. The selection went with her, and whoever is already on his way means her.
  await blindly(page, () => click(page, "select", "DELETE CHARACTER"));
  const asked = await page.evaluate(() => window.__q9Shell!.charSelectEvidence.confirm?.name);
  assert.equal(asked, "Ilka");
  const { characters, portraitErrors } = await page.evaluate(() => window.__q9Shell!.charSelectEvidence);
  assert.deepEqual([characters?.[0]?.expansion, portraitErrors], [true, []]);

  await alertIsGone(page);
  await click(page, "select", "DELETE_YES");
  await cardsAre(page, "Tova");
  await page.reload();
  await cardsAre(await toSelection(page), "Tova");

  const others = ["Gro", "Frida", "Egil", "Dag", "Canute", "Bera", "Asa"];
  await drop(page, ...others.map((name) => heroFile(name)), heroFile("Tova"));
  await alertSays(page, "a character of that name already exists (Tova.q9s)");
  const names = await page.evaluate(() => window.__q9Shell!.charSelectEvidence.characters!.map(({ name }) => name));
  assert.deepEqual(names.toSorted(), [...others, "Tova"].toSorted());
  await drop(page, heroFile("Ninth"));
  await alertSays(page, "only 8 characters fit here");
  await page.evaluate(() => window.__q9Shell!.enterCharacterSelect());
  await cardsAre(page, names.join());
  await click(page, "select", "CREATE NEW CHARACTER");
  await alertSays(page, "only 8 characters fit here");
});

test("a hero in play is safe from another tab and from a full disk, and is kept when the tab closes", async () => {
  const first = await toSelection(await open(small));
  await drop(first, heroFile("Ilka"));
  await cardsAre(first, "Ilka");
  await playByDoubleClick(first, "Ilka");

  const second = await openTabLike(first);
  await click(second, "select", "OK");
  await alertSays(second, "Ilka is being played in another tab");

  const before = await storedHero(first, "Ilka");
  await fillStorage(first);
  await saveAndExit(first);
  await alertSays(first, "Ilka could not be saved: the disk is full.");
  assert.equal(await first.evaluate(() => window.__q9Shell!.gameMenuEvidence.open), true);
  const live = await first.evaluate(() => {
    window.Module!.ccall("q9_session_fixture_skill_level", "number", ["number", "number"], [6, 3]);
    const file = window.__q9Shell!.saveCharacter();
    return file && "bytes" in file ? [...file.bytes] : [];
  });
  assert.notDeepEqual(live, before);

  // The database refuses this tab's last write, so only the journal can carry it.
  await first.close({ runBeforeUnload: true });
  await until(second, () => localStorage.getItem("ashloom-unload-save-v2:Ilka"));
  await fillStorage(second);
  assert.deepEqual(await storedHero(second, "Ilka"), live);
  await second.evaluate("freeStorage()");
  assert.deepEqual(await storedHero(second, "Ilka"), live);
  await second.evaluate(`navigator.locks.request("ashloom-character:Ilka", () => {})`);
  await play(second);
  await saveAndExit(second);
  await until(second, () => window.__q9Shell!.screen === "select");
  await cardsAre(second, "Ilka");
});

test("a browser stays at this machine's other name for as long as it keeps heroes there", async () => {
  const page = await open();
  const home = page.url();
  const other = home.replace("127.0.0.1", "localhost");
  await page.goto(other);
  await page.waitForURL(home);
  await page.goto(`${other}index.html`);
  await drop(await toSelection(page), heroFile("Ulf"));
  await cardsAre(page, "Ulf");
  await page.goto(other);
  await page.waitForURL(`${other}index.html`);
  await cardsAre(await toSelection(page), "Ulf");
});
