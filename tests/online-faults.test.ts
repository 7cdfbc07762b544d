/** At each step of online play the line is cut, or the server falls silent: the player is told, and can go on. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import type { RealmService } from "../site/online/realm-service-url.ts";
import { useBrowser } from "./browser.ts";
import { type Fault, useFaultyLine, withFault } from "./faulty-line.ts";
import {
  askForGame,
  chatLineWith,
  createAccount,
  dialSkarnhold,
  enterChat,
  enterLobby,
  inLobby,
  logIn,
  onScreen,
  playOnline,
  sayInLobby,
  signUp,
} from "./online-player.ts";
import { AS_PLAYER, ask, askForHero, assertNoFrameErrors, click, inGame, waitFor } from "./player.ts";

const browser = useBrowser();

type Step = (page: Page) => Promise<unknown>;
let games = 0;

const toSelect: Step = async (page) => {
  await dialSkarnhold(page);
  await logIn(page);
  await onScreen(page, "select");
};
const toLobby: Step = async (page) => {
  await toSelect(page);
  await enterLobby(page, "Ysolde");
  await waitFor(page, (shell) => shell.skarLobbyEvidence.motd);
};
const toGame: Step = async (page) => {
  await toLobby(page);
  await playOnline(page, "create", `g${++games}`);
};
const askToLeave: Step = async (page) => {
  await page.keyboard.press("Escape");
  await click(page, "gameMenu", "SAVE AND EXIT GAME");
};

/** The way to a request, and the request itself. */
const REQUESTS = {
  dial: [async () => {}, (page) => click(page, "title", "SKARNHOLD")],
  terms: [dialSkarnhold, (page) => click(page, "skarLogin", "create")],
  logon: [dialSkarnhold, logIn],
  "new hero": [
    (page) => toSelect(page).then(() => click(page, "select", "CREATE NEW CHARACTER")),
    (page) => askForHero(page, "paladin", "Osric"),
  ],
  ladder: [toLobby, (page) => click(page, "skarLobby", "ladder").then(() => click(page, "skarLobby", "ladder2"))],
  create: [toLobby, (page) => askForGame(page, "create", `g${++games}`)],
  leave: [toGame, askToLeave],
} satisfies Record<string, [Step, Step]>;

const LINE_BROKE = "skar-login: The line to Skarnhold broke.";

/** The request; the leg and the count of its sends at which the fault strikes; the notice for a cut, and for silence. */
const CASES: readonly [keyof typeof REQUESTS, RealmService, number, string, string?][] = [
  ["dial", "skrn", 0, "title: overlay"],
  ["terms", "skrn", 2, LINE_BROKE],
  ["logon", "skrn", 2, LINE_BROKE],
  ["logon", "skrn", 3, LINE_BROKE],
  ["logon", "mcp", 0, LINE_BROKE],
  ["logon", "mcp", 3, LINE_BROKE],
  ["new hero", "mcp", 1, LINE_BROKE],
  ["ladder", "mcp", 1, "skar-lobby: The line to Skarnhold broke."],
  ["create", "mcp", 1, LINE_BROKE, "skar-lobby: The game could not be made."],
  ["create", "mcp", 2, LINE_BROKE, "skar-lobby: The game could not be joined."],
  ["create", "q9gs", 1, LINE_BROKE, "skar-login: The game did not answer in time."],
  ["create", "q9gs", 2, LINE_BROKE, "skar-login: The game did not answer in time."],
  ["leave", "mcp", 0, LINE_BROKE],
  ["leave", "mcp", 3, LINE_BROKE],
];

/** Waits for a notice, and returns it with the name of its screen. */
const notice = (page: Page) =>
  waitFor(page, (shell) => {
    const text = {
      title: shell.uiTargets().titleOverlay?.OK && "overlay",
      "skar-login": shell.skarLoginEvidence.notice?.body,
      "skar-lobby": shell.skarLobbyEvidence.notice,
    }[shell.screen as string];
    return text && `${shell.screen}: ${text}`;
  });

/** Escape leads from everywhere to the menu. */
async function backToMenu(page: Page): Promise<void> {
  for (let presses = 0; await ask(page, (shell) => shell.realmTransportEvidence.state !== "idle"); presses++) {
    assert.ok(presses < 10, `stuck on ${await ask(page, (shell) => shell.screen)}`);
    await page.keyboard.press("Escape");
  }
  assert.equal(await ask(page, (shell) => shell.screen), "title");
}

test("a failing connection", async (t) => {
  await browser.service();
  // Drawing is most of this test's cost.
  const page = await browser.open({ ...AS_PLAYER, viewport: { width: 400, height: 300 }, prepare: useFaultyLine });
  const uncaught: Error[] = [];
  page.on("pageerror", (error) => uncaught.push(error));
  await signUp(page, "anna", "sorceress", "Ysolde");
  await backToMenu(page);

  const timersAtStart = await page.evaluate(() => window.faultyLine.open().timers.length);
  const scenario = (name: string, run: () => Promise<unknown>) =>
    t.test(name, async () => {
      await run();
      await backToMenu(page);
      // A socket's timers end with its close event.
      await page.waitForFunction((most) => {
        const { sockets, timers } = window.faultyLine.open();
        return sockets.length === 0 && timers.length <= most;
      }, timersAtStart);
      assert.deepEqual(uncaught, []);
      await assertNoFrameErrors(page);
    });

  for (const [request, leg, sends, cut, silent = cut] of CASES) {
    const [prepare, send] = REQUESTS[request];
    for (const [fault, expected] of Object.entries({ cut, silent })) {
      await scenario(`${request}, ${fault} at message ${sends} of ${leg}`, async () => {
        await prepare(page);
        await withFault(page, [fault as Fault, leg, sends], () => send(page));
        assert.equal((await notice(page)).slice(0, expected.length), expected);
        // The notice about the terms leads to the menu, the others back to the form.
        if (fault === "silent" || expected !== LINE_BROKE || request === "terms") return;
        await click(page, "skarLogin", "ok");
        await logIn(page);
        await onScreen(page, "select");
      });
    }
  }

  await scenario("a taken account name leaves a connection to log in on", async () => {
    await dialSkarnhold(page);
    await createAccount(page, "anna");
    assert.equal(await notice(page), "skar-login: The name is taken.");
    await click(page, "skarLogin", "ok");
    await click(page, "skarLogin", "cancel");
    await logIn(page);
    await onScreen(page, "select");
  });

  await scenario("who chooses a hero after the realm's line has broken is told at once", async () => {
    await toSelect(page);
    await page.evaluate(() => window.faultyLine.cut("mcp"));
    await click(page, "select", "rows", "Ysolde");
    await click(page, "select", "OK");
    assert.equal(await notice(page), LINE_BROKE);
  });

  await scenario("who looks for a game after the realm's line has broken is told too", async () => {
    await toLobby(page);
    await page.evaluate(() => window.faultyLine.cut("mcp"));
    await click(page, "skarLobby", "join");
    assert.equal(await notice(page), LINE_BROKE);
  });

  await scenario("a lost chat is redialled by the next line", async () => {
    await toLobby(page);
    await enterChat(page);
    await page.evaluate(() => window.faultyLine.cut("skrn"));
    await waitFor(page, (shell) => !shell.skarLobbyEvidence.live);
    await withFault(page, ["cut", "skrn", 0], () => sayInLobby(page, "/me is lost"));
    await chatLineWith(page, "Chat connection lost: ");
    await sayInLobby(page, "/me is back");
    await chatLineWith(page, "*Ysolde is back*");
  });

  await scenario("the game server is dialled again, and a silent one doesn't hold up Save and Exit", async () => {
    await toLobby(page);
    await withFault(page, ["cut", "q9gs", 0], () => askForGame(page, "create", "again"));
    await inGame(page);
    await withFault(page, ["silent", "q9gs", 1], () => askToLeave(page));
    await inLobby(page);
  });

  await scenario("a game that is cut off ends in the lobby, after its countdown", async () => {
    await toGame(page);
    await page.evaluate(() => window.faultyLine.cut("q9gs"));
    const reason = await waitFor(page, (shell) => shell.messageLines.at(-1));
    await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn))));
    const skills = await ask(page, (shell) => shell.skillSelectEvidence.selected!);
    assert.ok(skills.left >= 0 && skills.right >= 0, "the control panel still shows his skills");
    await page.evaluate(() => window.faultyLine.runTicks(600));
    assert.equal(await notice(page), `skar-lobby: ${reason}`);
  });
});
