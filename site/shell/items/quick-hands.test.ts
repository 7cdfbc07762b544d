/** Quick hands in an online game: each press does what it would if the server's answers came at once. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createRandom } from "../../../engine/server/random.ts";
import { chebyshev } from "../../lib/numbers.ts";
import { pressTargetAt } from "../input/press-owners.ts";
import { realmInput } from "../joined/action-sender.ts";
import { npcView } from "../state/slices/npc-state.ts";
import { chooser, compare, type PlayOptions, play, press, WEAPON_TAB } from "../testing/quick-play.ts";

const ANSWER_MS = 400;
/** Try hundreds after a change to what a press means. */
const SEEDS: readonly (readonly [seed: number, beside: PlayOptions["beside"]])[] = [
  [1, "stash"],
  [2, "stash"],
  [3, "shop"],
];
const PRESSES = 40;

const AWAY = ["Escape", "step 250,300", "step 250,300"];

test("a press does what it would if the answers to those before had come", async () => {
  const cases: readonly (readonly [what: string, presses: readonly string[], ...places: string[]])[] = [
    ["the pack is closed over the item", ["KeyI", "pack 4,0", "pack 8,2", "close pack"], "cap page 0 8,2"],
    ["by its key, too", ["KeyI", "pack 4,0", "pack 8,2", "KeyI"], "cap page 0 8,2"],
    ["the menu is opened", ["KeyI", "pack 4,0", "pack 8,2", "Escape", "Escape"], "cap page 0 8,2"],
    ["the weapons are changed", ["KeyI", "pack 0,2", "slot 5", "tab"], "shd slot 12"],
    ["by their key, too", ["KeyI", "pack 0,2", "slot 5", "KeyW"], "shd slot 12"],
    ["a scroll is refused twice", ["KeyI", "Digit3", "Digit3", "pack 4,0", "pack 8,2"], "cap page 0 8,2"],
    ["a cap goes into the cube", ["KeyI", "pack 4,0", "pack 0,0", "pack 0,2", "slot 5"], "shd slot 5"],
    ["two potions are drunk", ["Digit1", "Digit1"], "rvs belt 0"],
    ["a scroll is read once", ["KeyI", "Digit2", "Digit2", "pack 6,0"], "mp1 belt 1"],
    [
      "three things are stored, and he walks off",
      ["chest", "pack 4,0", "stash 0,0", "pack 0,2", "stash 2,0", "pack 6,0", "stash 4,0", ...AWAY],
      ...["cap page 4 0,0", "shd page 4 2,0", "rng page 4 4,0 0"],
    ],
  ];
  for (const [what, names, ...places] of cases) {
    const { atOnce, late } = await compare({ answerMs: ANSWER_MS }, names.length, (_, i) => ({
      name: names[i]!,
      after: 180,
      opens: names[i] === "chest",
    }));
    assert.deepEqual(late.belongings(), atOnce.belongings(), what);
    for (const place of places) assert.ok(late.belongings().includes(place), `${what}: ${late.belongings()}`);
  }
});

test("what is sold at the last moment is sold, and nothing that the player doesn't see", async () => {
  const play = (after: number, ...names: string[]) =>
    compare({ answerMs: 700, beside: "shop" }, names.length, (_, i) => ({ name: names[i]!, after }));
  const left = await play(180, "sell pack 0,2", ...AWAY);
  assert.deepEqual(left.late.belongings(), left.atOnce.belongings());
  assert.ok(!left.late.belongings().some((item) => item.startsWith("shd")));

  const moved = await play(450, "pack 4,0", "pack 8,2", "sell pack 8,2");
  assert.ok(!moved.late.belongings().some((item) => item.startsWith("cap")), "he has only just laid it there");

  const identified = await play(450, "Digit2", "sell button", "sell pack 6,0");
  assert.ok(identified.late.belongings().includes("rng page 0 6,0 16"), identified.late.belongings().join());

  // Where he clicks last he still sees the cap, and the shield is on its way there.
  const { late } = await play(80, "pack 0,2", "pack 4,0", "pack 0,2", "sell button", "pack 4,0");
  assert.ok(
    ["cap page 0 0,2", "shd page 0 4,0"].every((item) => late.belongings().includes(item)),
    late.belongings().join(),
  );
});

test("nothing waits for the answer to a click that the server refuses", async (t) => {
  const game = await play({ answerMs: ANSWER_MS });
  t.after(game.end);
  for (const name of ["KeyI", "use pack 0,2", "use pack 0,2", "Digit1", "KeyW"])
    await press(game, { name, after: 100 });
  await game.pass(100);
  const belongings = game.belongings();
  assert.ok(belongings.includes("hax slot 11") && !belongings.includes("hp1 belt 0"), belongings.join());

  const shop = await play({ answerMs: ANSWER_MS, beside: "shop" });
  t.after(shop.end);
  await press(shop, { name: "sell pack 0,0", after: 500 });
  await press(shop, { name: "pack 0,0", after: 700 });
  await shop.pass(100);
  assert.ok(shop.belongings().includes("box in hand"), "no shop buys the cube");
});

test("a shop stays open when its owner answers one more click", async (t) => {
  const game = await play({ answerMs: ANSWER_MS, beside: "shop" });
  t.after(game.end);
  await game.openShop?.();
  assert.equal(npcView(game.shell)?.mode, "trade");
});

test("nobody is pulled back to what he has run away from", async () => {
  const names = [
    "step 400,470",
    "step 400,470",
    "KeyI",
    "use pack 0,2",
    "KeyI",
    "chest",
    "step 400,470",
    "step 400,470",
  ];
  const { atOnce, late } = await compare({ answerMs: ANSWER_MS }, names.length, (_, i) => ({
    name: names[i]!,
    after: 200,
  }));
  assert.deepEqual([late.panels(), atOnce.panels()], ["", ""]);
  assert.ok(chebyshev(late.position(), atOnce.position()) < 3);
});

test("a hero without the expansion has one set of weapons, and asks for no other", async (t) => {
  const game = await play({ answerMs: ANSWER_MS, expansion: false });
  t.after(game.end);
  game.key("KeyI");
  await game.pass(500);
  const { evidence } = realmInput(game.shell);
  const asked = evidence.attempts;
  game.key("KeyW");
  await game.click(WEAPON_TAB);
  assert.deepEqual([pressTargetAt(game.shell, ...WEAPON_TAB), evidence.attempts], [null, asked]);
});

for (const [seed, beside] of SEEDS) {
  test(`random quick play moves the items as if the answers came at once, seed ${seed}`, async () => {
    const choose = chooser(createRandom(seed));
    const { atOnce, late, presses } = await compare({ answerMs: ANSWER_MS, beside }, PRESSES, choose);
    assert.deepEqual(late.belongings(), atOnce.belongings(), presses);
  });
}
