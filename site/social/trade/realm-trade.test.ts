/** The trade controller against a scripted server: gestures, packets that don't fit, and the clocks. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { CLIENT_PACKETS, WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import { SERVER_PACKETS, WINDOW_CODE } from "../../engine/packets/server-packets.ts";
import type { CanvasPoint } from "../../lib/scene.ts";
import { createRealmTrade } from "./realm-trade.ts";
import type { TradeEvent } from "./trade-record.ts";

const { cancelTrade: CANCEL, acceptOffer: ACCEPT, withdrawAccept: WITHDRAW, offerGold: GOLD } = WINDOW_BUTTON;
const at = (x: number, y: number): CanvasPoint => [x, y, 800, 600];
const [onAccept, onCancel, elsewhere] = [at(319, 460), at(371, 460), at(10, 10)];

function scripted(...codes: number[]) {
  const seen = { events: [] as TradeEvent[], sent: [] as Uint8Array[], now: 0, left: 0, closed: 0, byFinger: false };
  const trade = createRealmTrade({
    byFinger: () => seen.byFinger,
    ...{
      onOpen() {},
      onClose: () => seen.closed++,
      onEvent: (event: TradeEvent) => seen.events.push(event),
      onLeave: () => seen.left++,
    },
    ...{ now: () => seen.now, string: String, measure: () => 48, ownGrid: () => null, carried: () => 66_000 },
    send: (packet) => seen.sent.push(packet),
  });
  const hear = (code: number, busy = false) => trade.feed(Uint8Array.of(0x77, code), { busy });
  for (const code of codes) hear(code);
  seen.sent.length = 0;
  return { trade, seen, hear, buttons: () => seen.sent.splice(0).map((packet) => packet[1]) };
}
const opened = () => scripted(WINDOW_CODE.tradeRequested, WINDOW_CODE.tradeChanged);

test("a finger that lands beside an answer's text, or between two answers, gives the nearest one", () => {
  const { trade, seen } = scripted(WINDOW_CODE.tradeAsked);
  seen.byFinger = true;
  const [, accept, cancel] = trade.boxLayout()!.lines;
  const answers = [accept!, cancel!].flatMap(({ x, y }) => [at(x - 8, y + 5), at(x + 20, y - 20)]);
  assert.deepEqual(answers.map(trade.boxAnswerAt), [true, true, false, false]);
});

test("gestures on the panel send their buttons", () => {
  for (const [points, expected] of [
    [[onAccept, onAccept], [ACCEPT]],
    [[onAccept, elsewhere], [WITHDRAW]],
    [
      [onAccept, onAccept, onAccept, onAccept],
      [ACCEPT, WITHDRAW],
    ],
    [
      [onAccept, onAccept, elsewhere, elsewhere],
      [ACCEPT, WITHDRAW],
    ],
    [[onCancel, onCancel], [CANCEL]],
    [[onCancel, elsewhere], []],
  ] as const) {
    const { trade, buttons } = opened();
    for (const [i, point] of points.entries()) {
      (i % 2 ? trade.release : trade.press)(point);
      if (i % 2) trade.dropPress();
    }
    assert.deepEqual(buttons(), expected, String(points));
  }
  const { trade, buttons } = opened();
  trade.press(onAccept);
  trade.dropPress();
  assert.deepEqual([buttons(), trade.state.latch], [[WITHDRAW], false]);

  const coin = opened();
  coin.trade.press(onAccept);
  coin.trade.release(onAccept);
  coin.trade.goldPress();
  coin.trade.release(elsewhere);
  assert.deepEqual([coin.buttons(), coin.trade.state.latch], [[ACCEPT, WITHDRAW], false], "dragged off the coin");
});

test("a gold offer is capped, and sent with its high word first", () => {
  const { trade, seen } = opened();
  trade.setGold(70_000);
  assert.deepEqual([...seen.sent[0]!], [0x4f, 8, 0, 1, 0, 0xd0, 1]);
});

test("a gold offer that is corrected before the server's answers stays corrected", () => {
  const { trade, seen } = opened();
  const hear = (own: number, amount: number) => trade.feed(SERVER_PACKETS.tradeGold.compose({ own, amount }));
  trade.setGold(100);
  trade.setGold(50);
  seen.sent.length = 0;
  for (const amount of [100, 50]) {
    hear(1, amount);
    trade.feed(SERVER_PACKETS.window.compose({ code: WINDOW_CODE.tradeChanged }));
  }
  const offered = seen.sent.map((packet) => CLIENT_PACKETS.button.read(packet).amountLow);
  assert.deepEqual(offered, [50, 50]);
  hear(1, 0);
  assert.equal(trade.state.ownGold, 0, "the server may take it back");
});

test("a busy player refuses unseen, and a panel that opens before the answer is cancelled", () => {
  const { trade, hear, buttons } = scripted();
  hear(WINDOW_CODE.tradeAsked, true);
  assert.deepEqual([buttons(), trade.box], [[CANCEL], null]);
  hear(WINDOW_CODE.tradeAsked);
  hear(WINDOW_CODE.tradeChanged);
  assert.deepEqual(buttons(), [GOLD, CANCEL]);
});

test("closing cancels once, also an accept that waits; unanswered for 30 seconds it ends the game", () => {
  for (const accepts of [false, true]) {
    const { trade, seen, buttons } = opened();
    if (accepts) {
      trade.press(onAccept);
      trade.release(onAccept);
      buttons();
    }
    const closedAt = (now: number) => Object.assign(seen, { now }) && trade.close();
    assert.deepEqual([closedAt(0), closedAt(20_000), buttons()], [true, false, [CANCEL]]);
    const tickAt = (now: number) => {
      seen.now = now;
      trade.tick({ dead: false, inTown: true });
      return [trade.open, seen.left];
    };
    assert.deepEqual([...tickAt(30_000), ...tickAt(30_001)], [true, 0, false, 1]);
  }
});

test("leaving the town only ends the trade", () => {
  const away = opened();
  away.trade.tick({ dead: false, inTown: false });
  assert.deepEqual([away.buttons(), away.trade.open, away.seen.left], [[CANCEL, CANCEL], false, 0]);
});

test("a request that comes to nothing never had a panel to close", () => {
  for (const code of [WINDOW_CODE.tradeRequested, WINDOW_CODE.tradeAsked]) {
    const { trade, seen, hear } = scripted(code);
    hear(WINDOW_CODE.tradeClosed);
    assert.deepEqual([trade.box, seen.closed], [null, 0]);
  }
  const { seen, hear } = opened();
  hear(WINDOW_CODE.tradeClosed);
  assert.equal(seen.closed, 1);
});

test("item actions in a trade lie more than 250 ms apart", () => {
  const { trade, seen } = opened();
  const allowedAt = (now: number) => Object.assign(seen, { now }) && trade.itemAction();
  assert.deepEqual([1000, 1250, 1251].map(allowedAt), [true, false, true]);
});

test("the hero who lacks room says so, and the panel stays open", () => {
  const { trade, seen, hear } = opened();
  hear(WINDOW_CODE.ownHeroLacksRoom);
  hear(WINDOW_CODE.partnerLacksRoom);
  const speakers = seen.events.flatMap((event) => ("speech" in event ? [event.who] : []));
  assert.deepEqual([speakers, trade.open], [["own", "partner"], true]);
});
