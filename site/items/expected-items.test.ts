import assert from "node:assert/strict";
import { test } from "node:test";
import { BODY_LOC, ITEM_MODE, ITEM_PAGE } from "../engine/values.ts";
import type { RealmItemView } from "../joined/item-view.ts";
import { packets } from "../joined/packets.ts";
import { createItemRequests, type ItemRules, type Things } from "./expected-items.ts";

const { rightArm, otherRightArm } = BODY_LOC;
const [AXE, SWORD, CAP, BOOK, RING, POTION, DRAUGHT] = [1, 2, 3, 4, 5, 6, 7];
const { stored, worn, belt } = ITEM_MODE;

const THINGS = [
  { id: AXE, mode: worn, bodyLoc: rightArm },
  { id: SWORD, mode: worn, bodyLoc: otherRightArm },
  { id: CAP, mode: stored, gridX: 0, invPage: ITEM_PAGE.inventory },
  { id: BOOK, mode: stored, gridX: 2, invPage: ITEM_PAGE.inventory },
  { id: RING, mode: stored, gridX: 3, invPage: ITEM_PAGE.stash },
  { id: POTION, mode: belt, gridX: 0 },
  { id: DRAUGHT, mode: belt, gridX: 4 },
].map((item) => ({ gridX: 0, gridY: 0, invPage: ITEM_PAGE.none, bodyLoc: 0, itemFlags: 0, ...item }) as RealmItemView);

const RULES: ItemRules = {
  identifies: ({ id }) => id === BOOK,
  mayWear: ({ id }) => id === AXE || id === SWORD,
};

/** What a server that does each request makes of the things, step by step. */
function statesAfter(requests: readonly Uint8Array[]): Things[] {
  const states: Things[] = [THINGS];
  for (const request of requests) {
    const one = createItemRequests();
    one.note(request, states.at(-1)!, RULES, 0);
    states.push(one.expected(states.at(-1)!, 0));
  }
  return states;
}

test("however many of the answers have come, the same outcome is expected", () => {
  const cases: Readonly<Record<string, readonly Uint8Array[]>> = {
    "back to its cell": [packets.fromGrid(CAP), packets.toGrid(CAP, 0, 0, ITEM_PAGE.inventory)],
    "from one page to the other": [
      packets.fromGrid(CAP),
      packets.swapCursorBuffer(CAP, RING, 3, 0),
      packets.toGrid(RING, 0, 0, ITEM_PAGE.inventory),
      packets.fromGrid(BOOK),
    ],
    "weapons changed three times": [packets.swapWeapons(), packets.swapWeapons(), packets.swapWeapons()],
    "another weapon in each set": [
      packets.unequip(rightArm),
      packets.swapWeapons(),
      packets.swapWithBody(AXE, rightArm),
      packets.swapWeapons(),
      packets.equip(SWORD, rightArm),
    ],
    "a book read for two rings": [
      packets.useItem(BOOK, 0, 0),
      packets.useOnItem(RING, BOOK),
      packets.useItem(BOOK, 0, 0),
      packets.useOnItem(CAP, BOOK),
    ],
    "both potions of a column": [packets.useBeltItem(POTION, false), packets.useBeltItem(DRAUGHT, false)],
  };
  for (const [what, requests] of Object.entries(cases)) {
    const states = statesAfter(requests);
    for (let seen = 1; seen < states.length; seen++) {
      const line = createItemRequests();
      for (const request of requests) line.note(request, THINGS, RULES, 0);
      // The answers up to this one come together, the others singly.
      for (const state of states.slice(seen)) assert.deepEqual(line.expected(state, 0), states.at(-1), what);
    }
  }
});

test("nobody waits longer than two seconds for a request that the server refuses", () => {
  const line = createItemRequests();
  const handAt = (now: number) => line.expected(THINGS, now).find(({ mode }) => mode === ITEM_MODE.cursor)?.id;
  line.note(packets.fromGrid(CAP), THINGS, RULES, 0);
  assert.deepEqual([handAt(1999), handAt(2000)], [CAP, undefined]);
});

test("an item that the game has taken elsewhere stays there", () => {
  const line = createItemRequests();
  const requests = [packets.fromGrid(CAP), packets.toGrid(CAP, 4, 0, ITEM_PAGE.ownOffer)];
  for (const request of requests) line.note(request, THINGS, RULES, 0);
  const moved = THINGS.map((item) => (item.id === CAP ? { ...item, gridX: 6 } : item));
  assert.deepEqual([line.expected(moved, 0), line.expected(THINGS, 0)], [moved, statesAfter(requests).at(-1)]);
});

test("what has gone into the cube can be taken out and laid down at once", () => {
  const line = createItemRequests();
  const withCap = (place: Partial<RealmItemView>) =>
    THINGS.map((item) => (item.id === CAP ? { ...item, ...place } : item));
  const inHand = withCap({ mode: ITEM_MODE.cursor });
  line.note(packets.itemToCube(CAP, BOOK), inHand, RULES, 0);
  line.note(packets.fromGrid(CAP), withCap({ invPage: ITEM_PAGE.cube }), RULES, 500);
  assert.deepEqual(line.expected(inHand, 1000), inHand);
});
