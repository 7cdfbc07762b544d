import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import type { Point } from "../lib/scene.ts";
import { createGestures, type GestureOutput } from "./gestures.ts";
import type { FingerGround, TouchedItem } from "./under-finger.ts";

/**
 * A screen one pixel high: world up to 500, with a button beside its end, then an empty cell, two items, a potion, a
 * skill, an offer, a panel's bare ground, a button, and rest ground.
 */
const ITEMS: Readonly<Record<number, TouchedItem>> = {
  600: { kind: "item", key: "item:1" },
  650: { kind: "item", key: "item:2" },
  700: { kind: "belt", key: "belt:3" },
  750: { kind: "skill", key: "skill:5" },
  800: { kind: "shop", key: "shop:4" },
};

const [BESIDE_BUTTON, BUTTON] = [480, 490];

/**
 * Plays steps such as "down 1 100, wait 60, up 1" and returns what the shell would get. The page updates after each, but
 * not between two that are joined by a plus. After a "stutter" it updates before it hears of what happened meanwhile.
 */
function play({ mock }: TestContext, script: string, dead = false): string {
  const ground: FingerGround = {
    // Each aim marks the point with a fraction of its own.
    aim: ([x, y]) => [x === BESIDE_BUTTON ? BUTTON : x + 0.1, y],
    heldAim: ([x, y]) => [x + 0.1, y],
    isBesideControl: ([x]) => x === BESIDE_BUTTON,
    rightAim: ([x, y]) => [x + 0.2, y],
    pressedAt: ([x]) => (x < 500 ? "world" : x === 850 ? "nothing" : "control"),
    moveAim: (at) => at,
    itemAt: ([x]) => ITEMS[x] ?? null,
    isItemGround: ([x]) => x >= 500 && x <= 700,
    isRestGround: ([x]) => x === 900,
    awaitsRespawn: () => dead,
  };
  const sent: string[] = [];
  const output: GestureOutput = {
    pointer(type, [x], { button, buttons, shiftKey }) {
      const name = buttons === 0 ? "hover" : type.slice("pointer".length);
      sent.push(`${shiftKey ? "shift-" : ""}${button ? "right-" : ""}${name} ${x}`);
    },
    contextMenu: () => sent.push("menu"),
    escape: () => sent.push("escape"),
  };
  mock.timers.enable({ apis: ["setTimeout"] });
  const gestures = createGestures(ground, output);
  for (const update of script.split(", ")) {
    for (const step of update.split(" + ")) {
      const [verb, first, x] = step.split(" ");
      const [id, at] = [Number(first), [Number(x), 0] as Point];
      if (verb === "down" || verb === "move") gestures[verb](id, at);
      else if (verb === "wait") for (let ms = 0; ms < Number(first); ms++) mock.timers.tick(1);
      else if (verb === "stutter") mock.timers.tick(Number(first));
      else if (verb === "blur") gestures.callOff();
      else gestures.lift(id, verb === "cancel");
    }
    gestures.flush();
  }
  assert.equal(gestures.anyDown(), false);
  return sent.join(", ");
}

const tap = (x: number) => `down 1 ${x}, up 1`;
const leftClick = (x: number) => `move ${x}.1, down ${x}.1, up ${x}.1`;
const rightClick = (x: number) => `move ${x}.1, right-down ${x}.1, menu, right-up ${x}.1`;

const CASES: readonly (readonly [name: string, script: string, sent: string])[] = [
  ["a tap clicks once", tap(100), leftClick(100)],
  ["a jitter is no drag", "down 1 100, move 1 112, up 1", leftClick(100)],
  ["a drag presses where it landed", "down 1 100, move 1 113, up 1", "move 100.1, down 100.1, move 113, up 113"],
  ["a press goes out after its wait", "down 1 100, wait 60, cancel 1", "move 100.1, down 100.1, cancel 100.1"],
  ["a tap on the ground beside a button presses it", "down 1 480, wait 150, up 1", "move 490, down 490, up 490"],
  [
    "a finger that moves or stays there means the ground",
    "down 1 480, wait 60, move 1 493, up 1, down 1 480, wait 400, up 1",
    "move 480.1, down 480.1, move 493, up 493, move 480.1, down 480.1, up 480.1",
  ],
  [
    "a finger that slips off a button presses it, and one that leaves it doesn't",
    "down 1 870, wait 60, move 1 895, up 1, down 1 870, wait 60, move 1 896, up 1",
    "move 870.1, down 870.1, move 895, up 870.1, move 870.1, down 870.1, move 896, up 896",
  ],
  [
    "a thumb that rests beside all buttons leaves the pointer to the other one",
    `down 1 850, wait 60, ${[2, 3].map((id) => `down ${id} 100, up ${id}`).join(", ")}, up 1`,
    `move 850.1, down 850.1, cancel 850.1, ${leftClick(100)}, ${leftClick(100)}`,
  ],
  [
    "a thumb that has gone from there into the world is the pointer",
    "down 1 850, wait 60, move 1 300, down 2 100, up 2, up 1",
    "move 850.1, down 850.1, move 300, up 300.2, right-down 300.2, menu, right-up 300.2",
  ],
  ["a waiting finger is cancelled without a trace", "down 1 100, wait 59, cancel 1", ""],
  [
    "two fingers make a right click and no left one; a third does nothing",
    "down 1 100, wait 40, down 2 300, down 3 400, wait 60, up 3, up 2, up 1",
    "move 100.2, right-down 100.2, menu, right-up 100.2",
  ],
  [
    "a late second finger ends the left press, and the first one steers",
    "down 1 100, wait 60, down 2 300, move 1 150, move 2 350, up 1, cancel 2",
    "move 100.1, down 100.1, up 100.2, right-down 100.2, menu, right-move 150.2, right-up 150.2",
  ],
  [
    "each further finger is a new right click",
    "down 1 100, down 2 300, up 2, move 1 150, down 3 300, blur",
    "move 100.2, right-down 100.2, menu, right-up 100.2, right-down 150.2, menu, right-up 150.2",
  ],
  [
    "a resting finger is Shift while it is down",
    `down 2 900, ${tap(100)}, up 2, wait 60, ${tap(100)}`,
    `shift-move 100.1, shift-down 100.1, shift-up 100.1, ${leftClick(100)}`,
  ],
  [
    "a resting finger is Shift for a button that is held already",
    "down 1 100, wait 60, down 2 900, up 2, wait 60, up 1",
    "move 100.1, down 100.1, shift-move 100, move 100, up 100.1",
  ],
  [
    "a resting finger that leaves just before the other one lets nobody walk",
    "down 2 900, down 1 100, wait 60, up 2, wait 59, up 1, wait 60",
    "shift-move 100.1, shift-down 100.1, shift-up 100.1",
  ],
  ["a tap on a page that stutters is no hold", "down 1 500, stutter 900, up 1", leftClick(500)],
  [
    "two fingers make no left click on a page that stutters",
    "down 1 100, stutter 900, down 2 300, up 2, up 1",
    "move 100.2, right-down 100.2, menu, right-up 100.2",
  ],
  ["a short hold on a grid is a left click", "down 1 500, wait 399, up 1", leftClick(500)],
  [
    "a long hold is a right click, which inspects the item",
    `down 1 600, wait 400, down 2 100, blur, ${tap(600)}`,
    `${rightClick(600)}, ${leftClick(600)}`,
  ],
  [
    "only the second tap in a row takes an item",
    [600, 650, 600, 600].map(tap).join(", "),
    `hover 600.1, hover 650.1, hover 600.1, ${leftClick(600)}`,
  ],
  [
    "a slow first tap that slips takes nothing",
    "down 1 600, wait 130, move 1 620, up 1, down 1 750, wait 130, move 1 770, up 1",
    "hover 600.1, hover 750.1",
  ],
  [
    "the second tap drinks a potion",
    [700, 700, 700].map(tap).join(", "),
    `hover 700.1, ${rightClick(700)}, hover 700.1`,
  ],
  [
    "a long tap that slips drinks it too, on a page that updates late",
    `${tap(700)}, down 1 700, wait 400 + move 1 720 + up 1`,
    `hover 700.1, ${rightClick(700)}`,
  ],
  ["a first touch never buys, even dragged", "down 1 800, wait 500, move 1 850, up 1", "hover 800.1"],
  [
    "nor does a second finger beside one that rests on an offer",
    "down 1 800, wait 500, down 2 100, blur",
    "hover 800.1",
  ],
];

for (const [name, script, sent] of CASES) test(name, (t) => assert.equal(play(t, script), sent));

test("a touch after death is one Escape", (t) => assert.equal(play(t, "down 1 100, wait 500, up 1", true), "escape"));
