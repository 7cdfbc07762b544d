/** The login screen and the popups before it, on the sample game's art. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { type FailureFields, failure } from "../../../online/failure.ts";
import { createSkarConnectFailureNotice, createSkarConnectingPopup } from "../skar-connecting.ts";
import { dialSkar } from "../skar-dial.ts";
import { lateAnswer, SAMPLE_ART, userOf } from "../testing/sample-screens.ts";
import type { LoginOptions } from "./login-options.ts";
import { createRefusalMessage } from "./logon-failure-texts.ts";
import { createSkarLoginScreen } from "./skar-login.ts";

const refuse = (fields: FailureFields) => () => Promise.reject(failure("private text", fields));

function open(options: Partial<LoginOptions> = {}) {
  const calls: string[] = [];
  const note = (name: string) => async (values: object) => calls.push([name, ...Object.values(values)].join(" "));
  const screen = createSkarLoginScreen({
    ...SAMPLE_ART,
    region: "Local",
    lastAccount: "ama",
    onRemember: (account) => calls.push(`remember ${account}`),
    onAuthenticate: note("logon"),
    onTermsOfService: async () => "Be kind.",
    onCreateAccount: note("create"),
    onChangePassword: async () => 1,
    onResetPassword: note("reset"),
    onChangeEmail: note("email"),
    onExit: () => calls.push("exit"),
    ...options,
  });
  return { screen, calls, ...userOf(screen) };
}

test("each failed logon shows its box, and never the error's own text", async () => {
  const cases: [FailureFields, string][] = [
    [{ logonResult: 1 }, "#5244 #5208"],
    [{ logonResult: 2 }, "#5244 #5207"],
    [{ logonResult: 2 }, "#5244 #11107"],
    [{ logonResult: 3 }, "#5244 #5209"],
    [{ logonResult: 2 }, "#5244 #5207"],
    [{ logonResult: 6, logonReason: "Come back later" }, "#5244 Come back later"],
    [{ failureEvent: 11 }, "#5248 #5189 #5190"],
    [{ failureEvent: 17 }, "#5248 #5347"],
    [{}, "#5248 #5347"],
    [{ transport: true }, "#5247 #5189 #5190"],
  ];
  let next = 0;
  const { screen, calls, type, click } = open({ onAuthenticate: () => refuse(cases[next++]![0])() });
  for (const [, expected] of cases) {
    await type("pw\n");
    assert.equal(Object.values(screen.evidence.notice!).join(" "), expected);
    assert.ok(!calls.includes("exit"));
    await click("ok");
  }
  assert.equal(calls.at(-1), "exit");
  assert.deepEqual(
    [1, 2, 3, 4, 5, 8, 9, 0].map((result) => createRefusalMessage(result, String).body),
    ["5231", "5232", "5233", "5239", "5234", "5237", "5231", "5231"],
  );
});

test("the password is in no evidence, a busy screen starts nothing, and reset forgets both", async () => {
  const logon = lateAnswer();
  const { screen, calls, type } = open({ onAuthenticate: () => logon.promise });
  await type("hunter2");
  assert.ok(screen.isSecret());
  assert.doesNotMatch(JSON.stringify(screen.evidence), /hunter2|\*/);
  await type("\nagain\n");
  assert.deepEqual(calls, ["remember ama"]);
  screen.reset();
  logon.reject(new Error("too late"));
  await type("");
  assert.deepEqual([screen.evidence.notice, screen.evidence.busy, screen.editedText()], [null, false, ""]);
});

test("a key goes on from the word that a phone's keyboard beside it still builds", () => {
  const { screen } = open({ lastAccount: "" });
  screen.preview("il");
  screen.typeKey("KeyK", "k");
  screen.preview(null);
  assert.equal(screen.editedText(), "ilk");
});

test("a word that was being built when its form was left changes nothing in the next one", async () => {
  const { screen, click } = open();
  await click("create");
  await click("agree");
  screen.preview("il");
  screen.escape();
  screen.preview(null);
  assert.equal(screen.evidence.fields.account, "ama");
});

test("a new account: terms, matching passwords, confirmation, logon", async () => {
  const { screen, calls, type, click } = open();
  await click("create");
  assert.ok(screen.evidence.texts.includes("Be kind."));
  await click("agree");
  await type("bob\tone\ttwo\n");
  assert.match(screen.evidence.notice!.body, /not the same/);
  await type("\none\tone\n");
  assert.deepEqual(calls, []);
  await click("ok");
  assert.deepEqual(calls, ["create bob one", "remember bob", "logon bob one"]);
});

test("the three account forms", async () => {
  const cases: [form: string, typed: string, Partial<LoginOptions>, lastCall?: string, notice?: string][] = [
    ["changePassword", "old\tnew\tnew\n", {}, "logon ama new", "none"],
    ["changePassword", "old\tnew\tnew\n", { onChangePassword: async () => 0 }, "none", "#5207"],
    ["changePassword", "old\tnew\tnew\n", { onChangePassword: refuse({}) }, "none", "#5347"],
    ["resetPassword", "a@b\n", {}, "reset ama a@b", "#11104"],
    ["resetPassword", "a@b\n", { onResetPassword: refuse({}) }, "none", "#5347"],
    ["changeEmail", "a@b\tc@d\n", {}, "email ama a@b c@d", "Your request was sent."],
  ];
  for (const [form, typed, options, ...expected] of cases) {
    const { screen, calls, type, click } = open(options);
    await click(form);
    await type(typed);
    assert.deepEqual([calls.at(-1) ?? "none", screen.evidence.notice?.body ?? "none"], expected);
  }
});

test("a silent server ends the dial, and the popups answer to their own button and keys", async () => {
  const calls: string[] = [];
  const popup = createSkarConnectingPopup({ ...SAMPLE_ART, onCancel: () => calls.push("cancel") });
  const transport = { ready: () => new Promise<void>(() => {}), close: () => void calls.push("close") };
  await assert.rejects(dialSkar(transport, { popup, timeoutMs: 1 }), {
    message: "Skarnhold did not answer",
    event: 12,
  });
  assert.equal(popup.evidence.status, "#5173");
  const centre = popup.targets().CANCEL!;
  popup.release(popup.press(...centre)!, 0, 0);
  popup.key("Enter");
  popup.release(popup.press(...centre)!, ...centre);
  createSkarConnectFailureNotice({ ...SAMPLE_ART, onOk: () => calls.push("ok") }).key("Enter");
  assert.deepEqual(calls, ["close", "cancel", "ok"]);
});
