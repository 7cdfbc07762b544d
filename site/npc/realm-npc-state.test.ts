import assert from "node:assert/strict";
import { test } from "node:test";
import { ITEM_ACTION } from "../engine/packets/server-packets.ts";
import { deadHireling, type HirelingRosterEntry } from "../engine/session/read-hireling.ts";
import { UNIT_TYPE } from "../engine/values.ts";
import { entriesAfterSpeech, menuReturnsAfterSpeech, npcMenuInputCoolingDown, row } from "./menu/menu-entries.ts";
import { talkSpeechId } from "./npc-topics.ts";
import { npcPackets, parseNpcInfo } from "./realm-npc-packets.ts";
import type { RealmNpcOptions } from "./realm-npc-state.ts";
import { PERSON, townsperson } from "./testing/townsperson.ts";

const [START, END] = ["2f0100000007000000", "300100000007000000"];
const greeting = (stringId: number) => ({ menu: 0, stringId });
const topic = (stringId: number) => ({ menu: 2, stringId });

test("a menu's rows depend on the class, the quests, the edition and a dead mercenary", () => {
  const allQuests = { questBit: () => true, questDone: () => true };
  const cases: [number, Partial<RealmNpcOptions>, number[] | undefined][] = [
    [257, {}, [3334, 3400]],
    [999, {}, undefined],
    [155, { questBit: (word) => word !== 6 }, [3381, 3400]],
    [155, allQuests, [3381, 3382, 3400]],
    [367, allQuests, [3381, 22738, 3400]],
    [367, { ...allQuests, expansion: () => false }, [3381, 3400]],
    [150, {}, [3381, 3400]],
    [515, allQuests, [3381, 3397, 3400]],
    [198, { resurrectLabel: () => "Raise" }, [3381, 5383, 3397, 3400]],
    [198, { resurrectLabel: () => "Raise", resurrectIndex: () => -1 }, [3381, 3397, 3400]],
    [148, { resurrectLabel: () => "Raise" }, [3381, 3396, 3400]],
  ];
  for (const [classId, options, rows] of cases) {
    const entries = townsperson(classId, [], options).npc.view()?.entries;
    assert.deepEqual(
      entries?.map(({ stringId }) => stringId),
      rows,
      `class ${classId}`,
    );
  }
});

test("each row sends its request", () => {
  const cases: [number, string, string[]][] = [
    [154, "trade", ["38010000000700000000000000"]],
    [147, "gamble", ["38020000000700000000000000"]],
    [246, "identify", ["3407000000", END]],
    [198, "resurrect", ["6207000000", END]],
    [198, "hire", []],
    [210, "other", [END, "3800000000070000004b000000"]],
    [367, "other", [END, "3800000000070000006d000000"]],
    [154, "cancel", [END]],
  ];
  for (const [classId, action, packets] of cases) {
    const { choose, takeSent } = townsperson(classId, [], { questBit: () => true, resurrectLabel: () => "Raise" });
    takeSent();
    assert.ok(choose(action));
    assert.deepEqual(takeSent(), packets, action);
  }
});

test("a journey waits until the hero may leave, unless he chooses something else or ends the conversation", () => {
  for (const otherwise of [null, "talk", "cancel"]) {
    const here = new Set<number>();
    const { npc, choose, takeSent } = townsperson(175, [], { mayEnter: (level) => here.has(level) });
    takeSent();
    assert.ok(choose("other"));
    npc.setOut();
    assert.deepEqual([takeSent(), npc.view()?.goal], [[], 1]);
    if (otherwise) choose(otherwise);
    takeSent();
    here.add(1);
    npc.setOut();
    npc.setOut();
    assert.deepEqual(takeSent(), otherwise ? [] : [END, "38000000000700000001000000"]);
  }
});

test("greetings are spoken in order and acknowledged, after the hire list was asked for", () => {
  const { npc, takeSent } = townsperson(150, [greeting(0x300), greeting(0x100)]);
  assert.deepEqual([npc.dismissSpeech(), npc.dismissSpeech(), npc.dismissSpeech()], [true, true, false]);
  assert.deepEqual(takeSent(), [START, "38030000000700000001000000", "310700000000010000", "310700000000030000"]);
  assert.equal(npc.view()?.mode, "menu");

  const stranger = townsperson(999, [greeting(1)]);
  stranger.npc.dismissSpeech();
  assert.deepEqual([stranger.npc.view(), stranger.takeSent().at(-1)], [null, END]);
});

test("a topic speaks each line once, tells the server nothing and returns to the Talk box", () => {
  const { npc, choose, takeSent } = townsperson(148, [topic(0x41), topic(0x0b), topic(0x42)]);
  takeSent();
  choose("talk");
  assert.deepEqual(
    npc.view()?.entries?.map(({ label, action }) => label ?? action),
    ["intro", "gossip", "Quest 1.1", "cancel"],
  );
  choose("topic");
  const spoken = [];
  for (; npc.view()?.mode === "speech"; npc.dismissSpeech()) spoken.push(npc.view()?.speech[0]);
  assert.deepEqual([spoken, npc.view()?.mode, takeSent()], [[0x41, 0x0b, 0x42], "talk", []]);
});

test("only stock can be bought, and only an awaited refusal is shown", () => {
  const { npc, choose, stock, result, takeSent } = townsperson(147);
  stock(9);
  assert.equal(npc.buy(9), false);
  choose("gamble");
  takeSent();
  result(12);
  assert.deepEqual([npc.view()?.refusal, npc.buy(8), npc.buy(9, true)], [0, false, true]);
  assert.deepEqual(takeSent(), ["3207000000090000000200008009030000"]);
  npc.setSellMode(true);
  result(12);
  assert.equal(npc.view()?.refusal, 3362);
  for (const [code, refusal] of [
    [9, 3361],
    [10, 3359],
    [13, 3361],
  ] as const) {
    npc.sell(9);
    result(code);
    assert.equal(npc.view()?.refusal, refusal, `result ${code}`);
  }
  takeSent();
  assert.deepEqual([npc.dismissRefusal(), npc.dismissRefusal(), npc.view()?.sellMode], [true, false, false]);
  stock(9, ITEM_ACTION.emptyShop);
  assert.equal(npc.buy(9), false);
  assert.deepEqual([npc.talkSent(PERSON), npc.talkSent(8), takeSent()], [false, true, [END]]);
});

test("an answer to a second click neither replaces what the first has opened nor brings it back", () => {
  let isHeardAgain = false;
  const { npc, choose, address, takeSent } = townsperson(154, [], { isHeardAgain: () => isHeardAgain });
  choose("trade");
  isHeardAgain = true;
  address(UNIT_TYPE.monster, []);
  assert.deepEqual([npc.view()?.mode, npc.hasLeft(PERSON)], ["trade", false]);
  npc.end();
  takeSent();
  address(UNIT_TYPE.monster, []);
  assert.deepEqual([npc.view(), npc.hasLeft(PERSON), takeSent()], [null, true, []]);
  isHeardAgain = false;
  address(UNIT_TYPE.monster, []);
  assert.deepEqual([npc.view()?.mode, npc.hasLeft(PERSON)], ["menu", false]);

  npc.talkSent(8);
  address(UNIT_TYPE.monster, []);
  assert.deepEqual([npc.view(), npc.hasLeft(PERSON)], [null, true], "he has spoken to somebody else since");
  address(UNIT_TYPE.monster, [], 8);
  assert.deepEqual([npc.view()?.guid, npc.hasLeft(PERSON)], [8, true], "also when both answers come at once");
  npc.talkSent(PERSON);
  assert.equal(npc.hasLeft(PERSON), false, "he speaks to the first one again");
});

test("each of two quick deals has its own result, and nothing is sold or hired twice", () => {
  const smith = townsperson(154);
  smith.stock(9);
  smith.choose("trade");
  assert.deepEqual([smith.npc.buy(9), smith.npc.buy(9)], [true, true]);
  smith.result(0);
  assert.equal(smith.npc.view()?.refusal, 0);
  smith.result(9);
  assert.equal(smith.npc.view()?.refusal, 3361, "the gold was enough for one");
  assert.deepEqual([smith.npc.sell(5), smith.npc.sell(5), smith.npc.sell(6)], [true, false, true]);

  const captain = townsperson(198);
  captain.choose("hire");
  assert.deepEqual([captain.npc.hire(3), captain.npc.hire(4)], [true, false]);
});

test("a hire's result ends the conversation or is shown first", () => {
  for (const [code, refusal] of [[0], [6], [2, 3361], [8, 3358], [16, 3357], [20, 3361]]) {
    const { npc, choose, result } = townsperson(198);
    choose("hire");
    npc.hire(3);
    result(code!);
    assert.equal(npc.view()?.refusal, refusal, `result ${code}`);
    npc.dismissRefusal();
    assert.equal(npc.view(), null);
  }
});

test("the last deal is handed out once, also after the conversation, and a gambled item needs none", () => {
  const { npc, choose, stock, result, takeSent } = townsperson(147);
  stock(9);
  choose("gamble");
  npc.buy(9);
  result(9);
  const outcome = { result: 9, guid: 0, gold: 0, refusal: 3361 };
  assert.deepEqual(npc.view()?.result, outcome);
  npc.end();
  takeSent();
  npc.identifyGambled(9);
  assert.deepEqual([npc.takeResult(), npc.takeResult(), takeSent()], [outcome, null, ["3709000000"]]);
});

test("what a packet's caller leaves out has a default", () => {
  const cases = [
    [npcPackets.sell(7, 9), "3307000000090000000000000000000000"],
    [npcPackets.repair(1, 2), "3501000000020000000000000000000000"],
    [npcPackets.request(1, 3), "380100000003000000ffffffff"],
  ] as const;
  for (const [packet, hex] of cases) assert.equal(Buffer.from(packet).toString("hex"), hex);
});

test("a row of the Talk box speaks the engine's line, or a stand-in", () => {
  const cases = [
    ["topic", { retail: 5 }, 97],
    ["gossip", { retail: -1, plain: 9, said: 12 }, null],
    ["intro", { retail: -1, said: 12 }, 12],
    ["intro", { retail: 5, plain: 9 }, 5],
    ["intro", { plain: 9, said: 12 }, 9],
    ["intro", {}, null],
  ] as const;
  for (const [action, lines, spoken] of cases) assert.equal(talkSpeechId(action, { stringId: 97, ...lines }), spoken);
});

test("a menu that closes for a line comes back without the spoken topic, and ignores input at first", () => {
  const rows = [row(97, "topic"), row(98, "topic"), row(97, "intro")];
  assert.deepEqual(entriesAfterSpeech(rows, 97), rows.slice(1));

  const pending = { npcId: 7, entries: rows };
  const returns = [
    menuReturnsAfterSpeech(pending, 7),
    menuReturnsAfterSpeech(pending, 8),
    menuReturnsAfterSpeech(pending, 7, false),
    menuReturnsAfterSpeech({ npcId: 7, entries: [] }, 7),
    menuReturnsAfterSpeech(null, 7),
  ];
  assert.deepEqual(returns, [true, false, false, false, false]);

  const coolsDown = (creationTick: number, nowTick: number) => npcMenuInputCoolingDown({ nowTick, creationTick });
  // The deadline wraps at 32 bits, and then lies in the past.
  assert.deepEqual([coolsDown(5, 84), coolsDown(5, 85), coolsDown(2 ** 32 - 6, 2 ** 32 - 1)], [true, false, false]);

  const roster = [2, 3, 1].map((flags) => ({ flags }) as HirelingRosterEntry);
  assert.deepEqual([deadHireling(roster), deadHireling([])], [roster[1], null]);
});

test("an object's line is handed out once and opens nothing", () => {
  const { npc, address, takeSent } = townsperson(999);
  address(UNIT_TYPE.object, [{ menu: 3, stringId: 1 }]);
  assert.equal(npc.takeObjectSpeech(), null);
  address(UNIT_TYPE.object, [greeting(396)]);
  assert.deepEqual([npc.takeObjectSpeech(), npc.takeObjectSpeech()], [{ guid: PERSON, stringId: 396 }, null]);
  npc.objectSpeechDone(0xffffffff, 396);
  assert.deepEqual([npc.view(), takeSent()], [null, ["31ffffffff8c010000"]]);
});

test("an object may say more after one click, and repeats nothing for a second click", () => {
  const heard = new Set<unknown>();
  const { npc, address } = townsperson(999, [], { isHeardAgain: (what) => heard.has(what) || !heard.add(what) });
  const said = [396, 397, 396].map((line) => {
    address(UNIT_TYPE.object, [greeting(line)]);
    return npc.takeObjectSpeech()?.stringId;
  });
  assert.deepEqual(said, [396, 397, undefined]);
});

test("a list of lines that is cut short yields its complete lines", () => {
  const packet = Buffer.from("2701070000000200000034120200", "hex");
  assert.deepEqual(parseNpcInfo(packet)?.messages, [greeting(0x1234)]);
  assert.equal(parseNpcInfo(packet.subarray(0, 7)), null);
});
