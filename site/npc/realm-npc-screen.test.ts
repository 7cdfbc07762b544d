import assert from "node:assert/strict";
import { test } from "node:test";
import { ITEM_ACTION } from "../engine/packets/server-packets.ts";
import { UNIT_TYPE } from "../engine/values.ts";
import type { ItemEntry } from "../joined/tables/items.ts";
import type { Point } from "../lib/scene.ts";
import { canvasDocument, contextOf, testCanvas } from "../lib/testing/canvas.ts";
import { readPlainArt } from "../panels/testing/plain-art.ts";
import { createBoxArt, type NpcArtSource } from "./menu/box-art.ts";
import { createRealmNpcScreen } from "./realm-npc-screen.ts";
import { createNpcPanel } from "./shop/npc-panel.ts";
import type { ShopWindow } from "./shop/shop-window.ts";
import { BUILT_IN_GRID } from "./shop/vendor-layout.ts";
import { createVendorPanel } from "./shop/vendor-panel.ts";
import { createSpeechBox } from "./speech/speech-box.ts";
import { townsperson } from "./testing/townsperson.ts";

const source: NpcArtSource = { read: readPlainArt, documentObject: canvasDocument, string: () => "" };
const art = { ...createBoxArt(source), measure: () => 60 };
const [SMITH, CAPTAIN] = [154, 198];
const [LEFT, RIGHT] = [0, 2];
const AWAY: Point = [630, 5];
const HELD = 60;
const [UP_ARROW, DOWN_ARROW]: readonly Point[] = [
  [506, 105],
  [506, 306],
];

/** On a small canvas, where the frame is scaled. */
function screenOf(
  person: ReturnType<typeof townsperson>,
  vendor: ShopWindow = createVendorPanel(source, BUILT_IN_GRID),
) {
  const canvas = testCanvas(640, 480);
  const clock = { now: 1000 };
  const sold: number[] = [];
  const hand = { isFull: false, restsOn: null as Point | null };
  const screen = createRealmNpcScreen({
    npc: () => person.npc,
    art,
    speech: createSpeechBox(source),
    vendor,
    itemTable: { byCode: () => ({ invFile: "potion", invWidth: 1, invHeight: 1 }) as ItemEntry },
    canvas,
    string: source.string,
    now: () => clock.now,
    nameOf: () => "Brand",
    describe: () => ({ lines: ["Potion"], colours: [0] }),
    gold: () => 100,
    stashGold: () => 0,
    playerItems: () => [{ id: 50, invFile: "axe", invPage: 0, gridX: 9, gridY: 3 }],
    sell: (id) => sold.push(id),
    holdsItem: () => hand.isFull,
    layOnShelf: () => sold.push(HELD),
  });
  function draw(byFinger = false, voicePlays = false, hideSpeech = false) {
    const frame = {
      ctx: contextOf(canvas),
      act: 1,
      pointer: hand.restsOn,
      pressed: null,
      feet: [320, 240],
      byFinger,
      voicePlays,
      hideSpeech,
    } as const;
    screen.draw(frame);
    screen.drawOverlay(frame);
    return screen.targets();
  }
  /** Returns the release. */
  function press(at: Point, button = LEFT): (at: Point) => void {
    const control = screen.controlAt(at);
    screen.pointerDown(at, button);
    return (to) => control !== null && screen.controlAt(to) === control && screen.click(to);
  }
  const drag = (from: Point | undefined, to = from, button = LEFT) => press(from!, button)(to!);
  person.takeSent();
  return {
    screen,
    clock,
    sold,
    hand,
    draw,
    drag,
    press,
    opcodes: () => person.takeSent().map((hex) => hex.slice(0, 2)),
  };
}

function shop(vendor?: ShopWindow) {
  const person = townsperson(SMITH);
  person.choose("trade");
  person.stock(9);
  return { ...person, ...screenOf(person, vendor) };
}

test("a line outlasts the click that opened it, and Escape dismisses only the line", () => {
  const person = townsperson(SMITH, [{ menu: 0, stringId: 5 }]);
  const { screen, clock, draw } = screenOf(person);
  draw();
  clock.now += 99;
  assert.deepEqual([screen.pointerDown(AWAY, LEFT), screen.escape(), person.npc.view()?.mode], [true, true, "speech"]);
  clock.now += 1;
  screen.escape();
  assert.equal(person.npc.view()?.mode, "menu");
});

test("a line goes by itself once it has scrolled out and its voice is silent, and so does one that was only heard", () => {
  const person = townsperson(SMITH, [{ menu: 0, stringId: 5 }]);
  const { clock, draw } = screenOf(person);
  for (let second = 0; second < 100; second++) {
    draw(false, true);
    assert.equal(person.npc.view()?.mode, "speech");
    clock.now += 1000;
  }
  draw();
  assert.equal(person.npc.view()?.mode, "menu");

  const heard = townsperson(SMITH, [{ menu: 0, stringId: 5 }]);
  const listener = screenOf(heard);
  listener.draw(false, true, true);
  assert.equal(heard.npc.view()?.mode, "speech");
  listener.draw();
  assert.equal(heard.npc.view()?.mode, "menu");
});

test("a row acts when released where it was pressed; a press outside ends the conversation", () => {
  const person = townsperson(SMITH);
  const { draw, drag } = screenOf(person);
  const { menu } = draw();
  drag(menu?.talk, menu?.trade);
  assert.equal(person.npc.view()?.mode, "menu");
  drag(menu?.talk);
  assert.ok(draw().menu?.gossip);
  drag(AWAY);
  assert.equal(person.npc.view(), null);
});

test("a menu that opens under a resting pointer lights the row that a click there takes", () => {
  const { screen, hand, draw } = screenOf(townsperson(SMITH));
  hand.restsOn = draw().menu!.trade!;
  draw();
  assert.equal(screen.box()?.evidence.selected, "trade");
});

test("the Talk box keeps its selection over a spoken line, and a renewed conversation shows its own rows", () => {
  let label: string | null = null;
  const person = townsperson(CAPTAIN, [], { resurrectLabel: () => label });
  const { screen, clock, draw, drag } = screenOf(person);
  draw();
  label = "Raise";
  person.address(UNIT_TYPE.monster, []);
  assert.ok(draw().menu?.resurrect);
  drag(draw().menu?.talk);
  drag(draw().menu?.gossip);
  draw();
  clock.now += 100;
  screen.escape();
  assert.equal(screen.box()?.evidence.selected, "gossip");
});

test("a finger that slips by ten pixels gives the answer that it meant", () => {
  for (const answer of ["yes", "no"]) {
    const { draw, drag, opcodes } = shop();
    drag(draw().offers?.[9]);
    const [x = 0, y = 0] = draw(true).confirm?.[answer] ?? [];
    drag([x, answer === "yes" ? y + 10 : y - 10]);
    assert.equal(opcodes().length > 0, answer === "yes", answer);
  }
});

test("a left press on an offer asks first, and right presses buy at most twice a second", () => {
  const { screen, clock, draw, drag, opcodes } = shop();
  const offer = draw().offers?.[9];
  drag(offer);
  assert.deepEqual(screen.box()?.evidence.labels.slice(0, 4), ["Buy", "Potion", "Gold:", "777"]);
  drag(draw().confirm?.no);
  assert.deepEqual([screen.enter(), opcodes()], [false, []]);
  drag(offer);
  drag(draw().confirm?.yes);
  for (const wait of [300, 300]) {
    clock.now += wait;
    drag(offer, offer, RIGHT);
  }
  assert.deepEqual(opcodes(), ["32", "32"]);
  assert.equal(screen.pointerDown(AWAY, LEFT), false);
});

test("a shop opens on the first page with stock, and stays on one that is bought empty", () => {
  const { clock, draw, drag, stock, opcodes } = shop();
  stock(9, ITEM_ACTION.emptyShop);
  for (const tab of [2, 1]) stock(tab, ITEM_ACTION.stockShop, tab);
  const offer = draw().offers?.[1];
  for (const button of [RIGHT, RIGHT, LEFT]) {
    drag(offer, offer, button);
    stock(1, ITEM_ACTION.emptyShop);
    clock.now += 1000;
  }
  assert.deepEqual([opcodes(), draw().offers, draw().confirm], [["32"], {}, undefined]);
  drag(draw().tabs?.moreWeapons);
  assert.ok(draw().offers?.[2]);
});

test("an item in hand is sold on a free place of the shelf, and not beside it or on an offer", () => {
  const { screen, draw, drag, sold, hand } = shop();
  const [x = 0, y = 0] = draw().offers?.[9] ?? [];
  assert.equal(screen.controlAt([x + 29, y]), null, "a finger without an item means the offer beside it");
  hand.isFull = true;
  assert.notEqual(screen.controlAt([x + 29, y]), null);
  drag([x, y - 25]);
  drag([x, y]);
  assert.deepEqual([screen.confirmOpen, sold], [true, []]);
  screen.escape();
  drag([x + 29, y]);
  assert.deepEqual([screen.confirmOpen, sold], [false, [HELD]]);
});

test("the shop's buttons act on their own release, and Escape closes a refusal before the shop", () => {
  const { npc, screen, draw, drag, result, opcodes } = shop();
  const { buttons } = draw();
  drag(buttons?.sell, buttons?.repairAll);
  assert.deepEqual([npc.view()?.sellMode, opcodes()], [false, []]);
  drag(buttons?.sell);
  drag(buttons?.repair);
  assert.deepEqual([npc.view()?.sellMode, npc.view()?.repairMode], [false, true]);
  drag(buttons?.repairAll);
  result(9);
  assert.ok(draw().confirm?.continue);
  screen.escape();
  assert.deepEqual([screen.confirmOpen, npc.view()?.repairMode], [false, false]);
  screen.escape();
  assert.deepEqual(opcodes(), ["35", "30"]);
});

test("the hire list scrolls by the wheel and its arrows, and hires the offer under a press and its release", () => {
  const person = townsperson(CAPTAIN);
  for (let name = 0; name < 10; name++) person.offer(name);
  person.choose("hire");
  const { screen, draw, drag } = screenOf(person);
  const top = () => Object.keys(draw().hire ?? {})[0];
  drag(DOWN_ARROW);
  assert.equal(top(), "1");
  drag(UP_ARROW);
  assert.equal(top(), "0");
  screen.scroll(5);
  assert.equal(top(), "3");
  const { hire } = draw();
  drag(hire?.[4], hire?.[5]);
  drag(hire?.[5]);
  assert.deepEqual(person.takeSent(), ["360700000005000000"]);
});

test("an offer that is released under a refusal is not hired", () => {
  const person = townsperson(CAPTAIN);
  person.offer(1);
  person.choose("hire");
  const { draw, drag, press, opcodes } = screenOf(person);
  const offer = draw().hire![0]!;
  drag(offer);
  const release = press(offer);
  person.result(8);
  release(offer);
  assert.deepEqual(opcodes(), ["36"]);
});

test("the plain window stands in for a vendor panel whose buttons are missing", () => {
  const read = (path: string) => (path.includes("buysellbtn") ? assert.fail("missing") : readPlainArt(path));
  assert.throws(() => createVendorPanel({ ...source, read }, BUILT_IN_GRID), /missing/);
  const { draw, drag, sold, opcodes } = shop(createNpcPanel({ ...source, read }));
  const offer = draw().offers?.[9];
  drag(offer, offer, RIGHT);
  drag([64 + 20 + 29 * 9 + 5, 48 + 255 + 29 * 3 + 5]);
  assert.deepEqual([opcodes(), sold], [["32"], [50]]);
});

test("after a reset, a conversation with the same unit id shows neither the old stage nor its question", () => {
  const { screen, draw, drag, opcodes } = shop();
  drag(draw().offers?.[9]);
  assert.ok(screen.confirmOpen);
  screen.reset();
  assert.deepEqual([screen.confirmOpen, screen.enter(), opcodes()], [false, false, []]);
});
