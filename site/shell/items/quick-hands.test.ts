/** Quick hands in an online game: each press does what it would if the server's answers came at once. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { inBelt, moveItem, wornAt } from "../../../engine/server/items/inventory.ts";
import { openSpot } from "../../../engine/server/populate.ts";
import { createRandom, type Random } from "../../../engine/server/random.ts";
import { travel } from "../../../engine/server/travel.ts";
import { engineWithSampleGame } from "../../../engine/testing/engine.ts";
import { findUnit, give } from "../../../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../../../engine/testing/sample-game.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_MODE, ITEM_PAGE, PLAYER_CLASS } from "../../engine/values.ts";
import { CUBE_CLOSE } from "../../items/stash-geometry.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import type { Point } from "../../lib/scene.ts";
import { INVENTORY_CLOSE } from "../../panel-basics/panel-close.ts";
import { beltTargets } from "../hud/belt.ts";
import { pressTargetAt } from "../input/press-owners.ts";
import { realmInput } from "../joined/action-sender.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { itemTargets } from "../probes/item-probes.ts";
import { playLate } from "../testing/late-game.ts";
import { heldItem } from "./held-item.ts";

const ANSWER_MS = 400;
/** Try hundreds after a change to how presses take turns. */
const SEEDS = [1, 2, 3];
const PRESSES = 40;

const { module } = await engineWithSampleGame();
const data = await sampleGameData();

const PACK = ["box", "gax", "shd", "cap", "hp1", "hp1", "mp1", "mp1"];
const BELT = new Map([
  [0, "hp1"],
  [4, "mp1"],
  [8, "rvs"],
  [1, "ids"],
  [5, "mp1"],
  [2, "tps"],
]);

/** Beside the stash, with things that can be moved, worn, drunk, read and transmuted. */
async function play(answerMs: number | null, expansion = true) {
  const server = sampleServer(data);
  const identity = { name: "Tova", playerClass: PLAYER_CLASS.Barbarian, hardcore: false, expansion };
  const hero = server.createHero(identity);
  const stash = findUnit(server, "object", ({ row }) => row.operate === "stash");
  travel(server.game, hero, server.game.ground.levels.get(1)!, openSpot(server.game, stash.at, 1));
  hero.stats.set(STAT.strength, 200);
  for (const item of [...hero.items.values()]) if (item.bits.mode !== ITEM_MODE.worn) hero.items.delete(item.guid);
  moveItem(server.game, hero, give(server, { hero }, "lbl"), wornAt(BODY_LOC.belt));
  for (const [slot, code] of BELT) moveItem(server.game, hero, give(server, { hero }, code), inBelt(slot));
  for (const code of PACK) give(server, { hero }, code);
  give(server, { hero }, "rng", { flags: 0 });
  const game = await playLate({ module, server, hero, answerMs });
  return {
    ...game,
    /** Each item of the hero with its place, as the server has it. */
    items: () =>
      Array.from(hero.items.values(), ({ bits: { code, mode, page, x, y, bodyLoc } }) => {
        const place = [`page ${page} ${x},${y}`, `slot ${bodyLoc}`, `belt ${x}`, "ground", "in hand"][mode];
        return `${code} ${place}`;
      }).sort(),
    /** The panels that are open. */
    panels: () => [...game.shell.panels.open].sort().join(),
  };
}
type Game = Awaited<ReturnType<typeof play>>;

const middle = ({ left, top, width, height }: typeof CUBE_CLOSE): Point => [left + width / 2, top + height / 2];
const WEAPON_TAB: Point = [440, 96];

/** The points of all that can be pressed. */
function controls({ shell }: Game): Record<string, Point> {
  const { inventoryGrid, inventorySlots, stashGrid, cubeGrid, cubeButtons } = itemTargets(shell, 800, 600);
  const groups = { pack: inventoryGrid, slot: inventorySlots, stash: stashGrid, cube: cubeGrid, button: cubeButtons };
  const named = Object.entries(groups).flatMap(([group, points]) =>
    Object.entries(points ?? {}).map(([name, at]) => [`${group} ${name}`, at as Point] as const),
  );
  const chest = realmInput(shell)
    .clickTargets(5)
    .find(({ kind }) => kind === "object");
  return {
    ...Object.fromEntries(named),
    ...Object.fromEntries(beltTargets(shell).map((at, slot) => [`belt ${slot}`, at])),
    ...(inventoryGrid && { tab: WEAPON_TAB, "close pack": middle(INVENTORY_CLOSE) }),
    ...(cubeGrid && { "close cube": middle(CUBE_CLOSE) }),
    ...(chest && !openPanelAt(shell, ...chest.screen) && { chest: chest.screen }),
  };
}

/** `name`: a key, or a control; "use" is the right button. */
interface Press {
  readonly name: string;
  readonly at: Point | undefined;
  readonly after: number;
  /** It opens something, and the player goes on when he sees these panels. */
  readonly seen?: string;
}

async function make(game: Game, { name, at, after, seen }: Press): Promise<void> {
  await game.pass(after);
  if (at) await game.click(at, name.startsWith("use ") ? RIGHT_BUTTON : LEFT_BUTTON);
  else game.key(name);
  if (seen === undefined) return;
  for (let waits = 0; waits < 100 && game.panels() !== seen; waits++) await game.pass(100);
  await game.pass(1000);
}

/** Makes the presses that `next` chooses in a game whose answers come at once, and then in one where they are late. */
async function compare(
  count: number,
  next: (game: Game, i: number) => { name: string; after: number; opens: boolean },
) {
  const presses: Press[] = [];
  const atOnce = await play(null);
  for (let i = 0; i < count; i++) {
    const { name, after, opens } = next(atOnce, i);
    const press = { name, after, at: controls(atOnce)[name.replace("use ", "")] };
    await make(atOnce, press);
    if (opens) await atOnce.pass(1000);
    presses.push(opens ? { ...press, seen: atOnce.panels() } : press);
  }
  await atOnce.pass(1000);
  atOnce.end();
  const late = await play(ANSWER_MS);
  for (const press of presses) await make(late, press);
  await late.pass(10_000);
  late.end();
  const list = presses.map(({ name, after }) => `${name} after ${after} ms`).join(", ");
  return { atOnce: atOnce.items(), late: late.items(), presses: list };
}

test("a press does what it would if the answer to the one before had come", async () => {
  const cases: readonly (readonly [what: string, presses: readonly string[], place: string])[] = [
    ["the pack is closed over the item", ["KeyI", "pack 4,0", "pack 8,2", "close pack"], "cap page 0 8,2"],
    ["by its key, too", ["KeyI", "pack 4,0", "pack 8,2", "KeyI"], "cap page 0 8,2"],
    ["the menu is opened", ["KeyI", "pack 4,0", "pack 8,2", "Escape", "Escape"], "cap page 0 8,2"],
    ["the weapons are changed", ["KeyI", "pack 0,2", "slot 5", "tab"], "shd slot 12"],
    ["by their key, too", ["KeyI", "pack 0,2", "slot 5", "KeyW"], "shd slot 12"],
    ["a scroll is refused twice", ["KeyI", "Digit3", "Digit3", "pack 4,0", "pack 8,2"], "cap page 0 8,2"],
    ["two potions are drunk", ["Digit1", "Digit1"], "rvs belt 0"],
    ["a scroll is read once", ["KeyI", "Digit2", "Digit2", "pack 6,0"], "mp1 belt 1"],
  ];
  for (const [what, names, place] of cases) {
    const { atOnce, late } = await compare(names.length, (_, i) => ({ name: names[i]!, after: 100, opens: false }));
    assert.deepEqual(late, atOnce, what);
    assert.ok(late.includes(place), `${what}: ${late}`);
  }
});

test("a potion doesn't wait for an answer about an item that can't be used", async () => {
  const game = await play(ANSWER_MS);
  for (const name of ["KeyI", "use pack 0,2", "Digit1"]) {
    await make(game, { name, at: controls(game)[name.replace("use ", "")], after: 100 });
  }
  await game.pass(100);
  assert.ok(!game.items().includes("hp1 belt 0"));
  game.end();
});

test("a hero without the expansion has one set of weapons, and asks for no other", async () => {
  const game = await play(ANSWER_MS, false);
  game.key("KeyI");
  await game.pass(500);
  const { evidence } = realmInput(game.shell);
  const asked = evidence.attempts;
  game.key("KeyW");
  await game.click(WEAPON_TAB);
  assert.deepEqual([pressTargetAt(game.shell, ...WEAPON_TAB), evidence.attempts], [null, asked]);
  game.end();
});

/** What a player who sees the answers at once may do next. */
function think(game: Game, random: Random): { name: string; after: number; opens: boolean } {
  const names = Object.keys(controls(game));
  const isHolding = heldItem(game.shell) !== null;
  const items = game.items();
  /** With an empty hand he goes for the items, and he drops nothing on the ground. */
  const isWorthIt = (name: string) => {
    const [group, cell] = name.split(" ");
    if (group === "chest") return !isHolding;
    const page = { pack: ITEM_PAGE.inventory, cube: ITEM_PAGE.cube, stash: ITEM_PAGE.stash }[group ?? ""];
    return isHolding || page === undefined || items.some((item) => item.endsWith(`page ${page} ${cell}`));
  };
  const groups = ["pack", "pack", "stash", "cube", "slot", "belt", "tab", "button", "close", "chest"];
  const of = (group: string) => names.filter((name) => name.startsWith(group) && isWorthIt(name));
  const keys = names.includes("tab") ? ["KeyI", "KeyC", "KeyW", "Digit1", "Digit3", "Digit4"] : ["KeyI"];
  const group = random.pick([keys, ...groups.map(of)].filter(({ length }) => length > 0));
  const name = random.pick(group);
  const isCube = name.startsWith("pack") && items.includes(`box ${name.replace("pack", "page 0")}`);
  const opens = name === "chest" || (isCube && !isHolding);
  return { name: isCube && !isHolding ? `use ${name}` : name, after: random.between(210, 420), opens };
}

for (const seed of SEEDS) {
  test(`random quick play moves the items as if the answers came at once, seed ${seed}`, async () => {
    const random = createRandom(seed);
    const { atOnce, late, presses } = await compare(PRESSES, (game) => think(game, random));
    assert.deepEqual(late, atOnce, presses);
  });
}
