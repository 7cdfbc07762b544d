/** The steps of a visitor who plays online. Start the service before opening his page. */
import type { Page } from "playwright-core";
import { askForHero, click, inGame, saveAndExit, targetOf, toMenu, waitFor } from "./player.ts";

export const PASSWORD = "qz7x";

/** Longer than the least time between two item actions. */
const ANSWER_MS = 400;

/** For `prepare` of the browser's `open`: the game's server answers late. */
export const answerLate = (page: Page) =>
  page.routeWebSocket(/q9gs$/, (line) => {
    line.connectToServer().onMessage((answer) => void setTimeout(() => line.send(answer), ANSWER_MS));
  });

export const onScreen = (page: Page, screen: string) => waitFor(page, (shell, name) => shell.screen === name, screen);

async function fill(page: Page, group: string, box: string, text: string): Promise<void> {
  await click(page, group, box);
  await page.keyboard.type(text);
}

/** From the title to the login screen. */
export async function dialSkarnhold(page: Page): Promise<void> {
  await toMenu(page);
  // The list of regions arrives after the menu.
  await targetOf(page, "title", "GATEWAY");
  await click(page, "title", "SKARNHOLD");
  await onScreen(page, "skar-login");
}

/** Returns when the request is sent. A new account goes on to character creation. */
export async function createAccount(page: Page, account: string): Promise<void> {
  await click(page, "skarLogin", "create");
  await click(page, "skarLogin", "agree");
  await waitFor(page, (shell) => shell.uiTargets().skarLogin?.verify);
  await fill(page, "skarLogin", "account", account);
  await fill(page, "skarLogin", "password", PASSWORD);
  await fill(page, "skarLogin", "verify", PASSWORD);
  await click(page, "skarLogin", "ok");
  await waitFor(page, (shell) => !shell.uiTargets().skarLogin?.verify);
  await click(page, "skarLogin", "ok");
}

/** With the account that the page remembers; returns when the request is sent. */
export async function logIn(page: Page, password = PASSWORD): Promise<void> {
  await fill(page, "skarLogin", "password", password);
  await click(page, "skarLogin", "login");
}

export const inLobby = (page: Page) => waitFor(page, (shell) => shell.uiTargets().skarLobby);

/** From character selection. */
export async function enterLobby(page: Page, name: string): Promise<void> {
  await click(page, "select", "rows", name);
  await click(page, "select", "OK");
  await inLobby(page);
}

/** From a page that was just opened into the lobby, with a new account and a new hero. */
export async function signUp(page: Page, account: string, heroClass: string, name: string): Promise<void> {
  await dialSkarnhold(page);
  await createAccount(page, account);
  await askForHero(page, heroClass, name);
  await enterLobby(page, name);
}

/** Waits for a line of the lobby's chat log that contains the text, and returns it. */
export const chatLineWith = (page: Page, text: string): Promise<string> =>
  waitFor(page, (shell, text) => shell.skarLobbyEvidence.chat?.find((line) => line.text.includes(text))?.text, text);

export async function enterChat(page: Page): Promise<void> {
  await click(page, "skarLobby", "chat");
  await chatLineWith(page, "You have joined channel");
}

export async function sayInLobby(page: Page, text: string): Promise<void> {
  await fill(page, "skarLobby", "entry", text);
  await page.keyboard.press("Enter");
}

/** Returns when the request is sent. */
export async function askForGame(page: Page, panel: "create" | "join", gameName: string): Promise<void> {
  await click(page, "skarLobby", panel);
  await fill(page, "skarLobby", "gameName", gameName);
  await click(page, "skarLobby", "submit");
}

/** From the lobby into the town. */
export async function playOnline(page: Page, panel: "create" | "join", gameName: string): Promise<void> {
  await askForGame(page, panel, gameName);
  await inGame(page);
}

export async function exitToLobby(page: Page): Promise<void> {
  await saveAndExit(page);
  await inLobby(page);
}
