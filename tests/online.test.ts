/** Two visitors play online, from the title menu on, against the local service. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { useBrowser } from "./browser.ts";
import {
  chatLineWith,
  dialSkarnhold,
  enterChat,
  enterLobby,
  exitToLobby,
  logIn,
  onScreen,
  PASSWORD,
  playOnline,
  sayInLobby,
  signUp,
} from "./online-player.ts";
import { AS_PLAYER, ask, askForHero, assertNoFrameErrors, click, clickAt, inGame, waitFor } from "./player.ts";

const browser = useBrowser();

const listedHeroes = (page: Page) =>
  waitFor(page, (shell) => shell.realmTransportEvidence.result?.characters?.map(({ name }) => name));

/** All that the page stores, and all that it tells a script. */
const everythingKept = (page: Page) =>
  ask(page, (shell) =>
    JSON.stringify([
      { ...localStorage },
      { ...sessionStorage },
      document.cookie,
      document.documentElement.outerHTML,
      Array.from(document.querySelectorAll("input"), ({ value }) => value),
      shell.skarLoginEvidence,
      shell.skarLobbyEvidence,
      shell.realmTransportEvidence,
    ]),
  );

test("two friends make accounts and heroes, chat, share a game, and find their heroes after a restart", async () => {
  const service = await browser.service();
  const logged: string[] = [];
  const open = () =>
    browser.open({
      ...AS_PLAYER,
      watchReads: true,
      prepare: async (page) => page.on("console", (line) => logged.push(line.text())),
    });
  const [anna, bert] = await Promise.all([open(), open()]);
  const both = <T>(step: (page: Page) => Promise<T>) => Promise.all([step(anna), step(bert)]);
  await Promise.all([signUp(anna, "anna", "sorceress", "Ysolde"), signUp(bert, "bert", "barbarian", "Ulf")]);

  await both(enterChat);
  await sayInLobby(anna, "well met");
  assert.equal(await chatLineWith(bert, "well met"), "<Ysolde> well met");
  await sayInLobby(bert, "/w Ysolde make a game");
  assert.equal(await chatLineWith(anna, "make a game"), "Ulf whispers: make a game");

  await playOnline(anna, "create", "forge");
  await sayInLobby(bert, "/w Ysolde on my way");
  await waitFor(anna, (shell) => shell.messageLines.includes("Ulf whispers: on my way"));
  await click(bert, "skarLobby", "join");
  const row = await waitFor(bert, (shell) => shell.skarLobbyEvidence.games!.indexOf("Forge") + 1);
  await click(bert, "skarLobby", `games${row - 1}`);
  await click(bert, "skarLobby", "submit");
  await inGame(bert);

  const seen = await waitFor(bert, (shell) => shell.realmSceneEvidence?.players.find(({ name }) => name === "Ysolde"));
  await clickAt(anna, [520, 340]);
  await waitFor(
    bert,
    (shell, from) => shell.realmSceneEvidence?.players.some(({ name, x }) => name === from.name && x !== from.x),
    seen,
  );

  await both(exitToLobby);
  await click(anna, "skarLobby", "ladder");
  await click(anna, "skarLobby", "ladder2");
  const ranked = await waitFor(anna, ({ skarLobbyEvidence: { ladder } }) => ladder?.rows);
  assert.deepEqual(ranked.map(({ name }) => name).toSorted(), ["Ulf", "Ysolde"]);

  // A second hero takes the first one's place in the chat.
  await click(bert, "skarLobby", "quit");
  await click(bert, "select", "CREATE NEW CHARACTER");
  await askForHero(bert, "paladin", "Osric");
  await enterLobby(bert, "Osric");
  assert.deepEqual(await ask(bert, (shell) => shell.chosenCharacter), { playerClass: 3, name: "Osric" });
  await chatLineWith(bert, "You have joined channel");
  await enterChat(anna);
  await sayInLobby(anna, "/w Osric is that you");
  await chatLineWith(bert, "is that you");

  const kept = await both(everythingKept);
  assert.ok(![...kept, ...logged].join().includes(PASSWORD), "the password is in no storage, log or evidence");
  await both(assertNoFrameErrors);

  service.restart();
  await both((page) => page.reload());
  await both(dialSkarnhold);
  await logIn(anna, "wrong");
  await click(anna, "skarLogin", "ok");
  await both(logIn);
  await both((page) => onScreen(page, "select"));
  assert.deepEqual(await both(listedHeroes), [["Ysolde"], ["Ulf", "Osric"]]);
});
