/** Every refusal of the online service, raised through its screen: which box it shows, and where OK leads. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { DrawRecord } from "../../drawing/drawlist.ts";
import { contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { type FailureFields, failure } from "../../online/failure.ts";
import type { LobbyCharacter } from "./lobby/lobby-options.ts";
import { createSkarLobbyScreen } from "./lobby/skar-lobby.ts";
import type { LoginOptions } from "./login/login-options.ts";
import { createSkarLoginScreen } from "./login/skar-login.ts";
import { createSkarConnectFailureNotice, SKAR_CONNECTING_LAYOUT } from "./skar-connecting.ts";
import { idleLobbyOptions } from "./testing/lobby-fixtures.ts";
import { SAMPLE_ART, userOf } from "./testing/sample-screens.ts";

const refuse = (fields: FailureFields) => () => Promise.reject(failure("own text", fields));

/** The strings on the screen. The sample screens show each as "#" and its index. */
const stringsOn = (screen: { evidence: { texts: readonly string[] } }) =>
  screen.evidence.texts.filter((text) => text.startsWith("#")).join(" ");

type User = ReturnType<typeof userOf>;

/** For each request of the login screen, how the player makes it. */
const REQUESTS = {
  onAuthenticate: (user) => user.type("pw\n"),
  onTermsOfService: (user) => user.click("create"),
  onCreateAccount: (user) => user.click("create", "agree").then(() => user.type("bob\tpw\tpw\n\n")),
  onChangePassword: (user) => user.click("changePassword").then(() => user.type("old\tnew\tnew\n")),
  onResetPassword: (user) => user.click("resetPassword").then(() => user.type("a@b\n")),
  onChangeEmail: (user) => user.click("changeEmail").then(() => user.type("a@b\tc@d\n")),
} satisfies Partial<Record<keyof LoginOptions, (user: User) => Promise<void>>>;

const LOGIN_CASES: readonly [keyof typeof REQUESTS, FailureFields, box: string, afterOk: string][] = [
  ["onAuthenticate", { logonResult: 1 }, "#5244 #5208", "login"],
  ["onAuthenticate", { logonResult: 4 }, "#5248 #5347", "login"],
  ["onAuthenticate", { noticeString: 5367 }, "#5248 #5367", "login"],
  ["onAuthenticate", { transport: true }, "#5247 #5189 #5190", "exit"],
  ["onAuthenticate", { transport: true, failureEvent: 11 }, "#5248 #5189 #5190", "exit"],
  ["onTermsOfService", { transport: true }, "#5248 #5347", "exit"],
  ["onCreateAccount", { createResult: 1 }, "#5249 #5231", "create"],
  ["onCreateAccount", { createResult: 2 }, "#5249 #5232", "create"],
  ["onCreateAccount", { createResult: 3 }, "#5249 #5233", "create"],
  ["onCreateAccount", { createResult: 4 }, "#5249 #5239", "create"],
  ["onCreateAccount", { createResult: 5 }, "#5249 #5234", "create"],
  ["onCreateAccount", { createResult: 6 }, "#5249 #5235", "create"],
  ["onCreateAccount", { createResult: 7 }, "#5249 #5236", "create"],
  ["onCreateAccount", { createResult: 8 }, "#5249 #5237", "create"],
  ["onCreateAccount", { createResult: 9 }, "#5249 #5231", "create"],
  ["onCreateAccount", { failureEvent: 17 }, "#5248 #5347", "create"],
  ["onCreateAccount", { transport: true }, "#5247 #5189 #5190", "exit"],
  ["onChangePassword", { transport: true }, "#5248 #5347", "login"],
  ["onResetPassword", { logonResult: 1 }, "#5248 #5347", "login"],
  ["onChangeEmail", {}, "#5248 #5347", "login"],
];

test("a refused request of the login screen shows its box", async () => {
  for (const [request, fields, box, afterOk] of LOGIN_CASES) {
    let left = false;
    const accept = async () => 1;
    const screen = createSkarLoginScreen({
      ...SAMPLE_ART,
      region: "Local",
      lastAccount: "ama",
      onRemember() {},
      onAuthenticate: accept,
      onTermsOfService: async () => "",
      onCreateAccount: accept,
      onChangePassword: accept,
      onResetPassword: accept,
      onChangeEmail: accept,
      onExit: () => (left = true),
      [request]: refuse(fields),
    });
    const user = userOf(screen);
    await REQUESTS[request](user);
    const shown = stringsOn(screen);
    await user.click("ok");
    const outcome = [shown, left ? "exit" : screen.evidence.view, screen.evidence.notice];
    assert.deepEqual(outcome, [box, afterOk, null], `${request} ${JSON.stringify(fields)}`);
  }
});

const CLASSIC = { expansion: false, ladder: false };

const LOBBY_CASES: readonly [
  NonNullable<FailureFields["mcpStage"]>,
  number,
  string: number,
  Partial<LobbyCharacter>?,
][] = [
  ["charlogon", 0x46, 5133],
  ["charlogon", 0x7b, 11145],
  ["create", 0x1e, 5137],
  ["create", 0x1f, 5138],
  ["create", 0x20, 5139],
  ["create", 0x29, 5140],
  ["join", 0x29, 5160],
  ["join", 0x2a, 5159],
  ["join", 0x2b, 5161],
  ["join", 0x2c, 5162],
  ["join", 0x71, 5158],
  ["join", 0x73, 21794],
  ["join", 0x73, 5364, CLASSIC],
  ["join", 0x74, 21793],
  ["join", 0x74, 5363, CLASSIC],
  ["join", 0x78, 10101],
  ["join", 0x79, 10102],
  ["join", 0x7d, 10929],
  ["join", 0x7d, 10930, CLASSIC],
  ["join", -1, 5141],
];

function openLobby(fields: FailureFields, character: Partial<LobbyCharacter> = {}) {
  const options = idleLobbyOptions(SAMPLE_ART);
  const lobby = createSkarLobbyScreen({
    ...options,
    character: { ...options.character, ...character },
    onCreateGame: refuse(fields),
    onJoinGame: refuse(fields),
  });
  return { lobby, ...userOf(lobby) };
}

test("a refused create or join shows its box, and OK returns to the panel", async () => {
  for (const [mcpStage, mcpResult, string, character] of LOBBY_CASES) {
    const panel = mcpStage === "create" ? "create" : "join";
    const { lobby, click, type } = openLobby({ mcpStage, mcpResult }, character);
    await click(panel);
    await type("run\n");
    assert.equal(stringsOn(lobby), `#${string}`);
    await click("ok");
    assert.deepEqual([stringsOn(lobby), lobby.evidence.panel, lobby.evidence.busy], ["", panel, false]);
  }
});

test("a lost session shows no box; a refused list and an ended game show theirs", async () => {
  const { lobby, click, type } = openLobby({ sessionLost: true });
  await click("join");
  await type("run\n");
  assert.deepEqual([lobby.evidence.notice, lobby.evidence.busy], [null, false]);
  lobby.listRefused();
  assert.deepEqual([stringsOn(lobby), lobby.evidence.panel], ["#11020", null]);
  lobby.fail({ noticeString: 5357, message: "game ended" });
  assert.equal(stringsOn(lobby), "#5357");
});

test("the notice of a failed dial keeps a long text clear of its button", () => {
  const texts: Record<number, string> = { 5247: "No", 5102: " ", 5189: "word ".repeat(32), 5190: "word ".repeat(24) };
  const notice = createSkarConnectFailureNotice({ ...SAMPLE_ART, string: (index) => texts[index]!, onOk() {} });
  const log: DrawRecord[] = [];
  globalThis.__q9DrawList = log;
  notice.draw(contextOf(testCanvas(800, 600)));
  globalThis.__q9DrawList = null;
  const { anchorY, h } = SKAR_CONNECTING_LAYOUT.cancel;
  const letters = log.filter(({ path }) => /font(8|16)/.test(path));
  assert.ok(letters.length >= 4 * (32 + 24));
  assert.ok(letters.every(({ y }) => y <= anchorY - h));
});
