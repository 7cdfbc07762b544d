import assert from "node:assert/strict";
import { test } from "node:test";
import { sendCharacterPhrase } from "./chat-macros.ts";
import { gameChatBubble, gameChatLine, gameChatPacket, routeGameLine } from "./skar-game-chat.ts";
import type { ByteList } from "./transport.ts";

const hex = (bytes: ByteList) => Buffer.from(bytes).toString("hex");

test("chat packets have one byte a character and are cut to their limits", () => {
  assert.equal(hex(gameChatPacket("hi")), "1501006869000000");
  assert.equal(hex(gameChatPacket("hi", { overhead: true })), "1400006869000000");
  assert.equal(hex(gameChatPacket("yo", { whisperTo: "Bob" })), "150200796f00426f620000");
  assert.equal(hex(gameChatPacket("é€😀")), "150100e93f3f000000");
  assert.equal(gameChatPacket("ab\0".repeat(200), { whisperTo: "n".repeat(20) }).length, 255 + 15 + 6);
});

test("a typed line goes to the game, to the chat server, or nowhere", () => {
  const roster = { find: (name: string) => name.toLowerCase() === "bob" };
  const send = (...args: Parameters<typeof gameChatPacket>) => [{ send: gameChatPacket(...args) }];
  const usage = (form: string) => [{ notice: `<Skarnhold>: Correct usage is: ${form}` }];
  const cases = {
    "": [],
    hello: send("hello"),
    "!": send("!"),
    "!look": send("look", { overhead: true }),
    "@Bob hi there": send("hi there", { whisperTo: "Bob" }),
    "@Bob": [],
    "@ Bob": send("@ Bob"),
    "/W bob  hi  all": send("hi  all", { whisperTo: "bob" }),
    "/m Zed  hey": [{ realm: "/m Zed hey" }],
    "/MSG bob ": usage("/msg (name) (message)"),
    "/wx bob hi": [{ realm: "/wx bob hi" }],
    "/? ": [{ realm: "/? " }],
    "/help me": usage("/help"),
    "/FrameRate": [{ client: "fps" }],
  };
  for (const [line, actions] of Object.entries(cases)) assert.deepEqual(routeGameLine(line, { roster }), actions, line);
});

test("the server's chat becomes a line of the log or a bubble", () => {
  const chat = (messageType: number, name: string, subType = 2) => ({
    ...{ messageType, subType, unitGuid: 17 },
    ...{ name: Buffer.from(name), message: Buffer.from("hey") },
  });
  const cases = [
    [chat(1, "Ann"), "ÿc4Annÿc0: hey"],
    [chat(1, "Ann", 1), null],
    [chat(2, "Ann"), "Ann whispers: hey"],
    [chat(2, ""), "hey"],
    [chat(4, "Ann"), "hey"],
    [chat(5, "Ann"), null],
    [chat(6, "Bob"), "ÿc0You whispered to ÿc1Bobÿc0: hey"],
  ] as const;
  for (const [record, line] of cases) assert.equal(gameChatLine(record), line);
  assert.equal(
    gameChatLine(chat(6, "B"), () => "Ã¿c0To %s: %s%d"),
    "ÿc0To B: hey",
  );
  assert.deepEqual(gameChatBubble(chat(5, "", 1)), { unitType: 1, unitGuid: 17, text: "hey" });
  assert.equal(gameChatBubble(chat(1, "Ann")), null);
});

test("a phrase takes its key even when the connection is closed", () => {
  const sent: string[] = [];
  const send = (bytes: ByteList) => sent.push(hex(bytes)) > 0;
  const phrase = 0x1c;
  assert.deepEqual(sendCharacterPhrase("Say 'Thanks'", { isOpen: true, send }), { handled: true, sent: true, phrase });
  assert.deepEqual(sendCharacterPhrase("Say 'Thanks'", { isOpen: false, send }), {
    handled: true,
    sent: false,
    phrase,
  });
  assert.equal(sendCharacterPhrase("Run", { isOpen: true, send }).handled, false);
  assert.deepEqual(sent, ["3f1c00"]);
});
