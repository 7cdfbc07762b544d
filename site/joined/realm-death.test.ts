import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeEngine } from "../engine/testing/fake-engine.ts";
import { settled } from "../lib/testing/until.ts";
import {
  bindDeathRules,
  corpseLootable,
  createRealmDeath,
  markCharactersDead,
  realmCorpseViews,
  realmHeroFlags,
} from "./realm-death.ts";

const rules = bindDeathRules(
  fakeEngine({
    q9_hero_is_down: (_: number, mode: number) => (mode === 0 || mode === 17 ? 1 : 0),
    q9_death_closes_panel: (panel: number) => (panel === 8 || panel === 10 || panel === 0x15 ? 0 : 1),
  }).engine,
);

test("a dead hero's packets and keys are blocked, with few exceptions", () => {
  const sends = [
    [5, "walk", true],
    [17, "walk", false],
    [17, "respawn", true],
    [0, "respawn", false],
    [undefined, "walk", true],
  ] as const;
  for (const [mode, what, allowed] of sends)
    assert.equal(rules.deathSendAllowed(mode, what), allowed, `${mode} ${what}`);
  const keys = [
    [0, "Escape", null, false],
    [17, "Enter", "Chat", false],
    [17, "KeyI", "Inventory Screen", true],
    [0, "KeyQ", null, true],
    [5, "KeyI", "Inventory Screen", false],
  ] as const;
  for (const [mode, code, action, blocked] of keys)
    assert.equal(rules.deathBlocksKey(mode, code, action), blocked, code);
  assert.deepEqual(
    [rules.panelsClosedOnDeath().length, rules.closedOnDeath(10), rules.closedOnDeath(8)],
    [17, true, false],
  );
});

function death(isHardcore: boolean, writes: boolean[] = []) {
  const did: string[] = [];
  const deal = { open: true };
  const hero = createRealmDeath({
    rules,
    hardcore: () => isHardcore,
    respawn: () => did.push("respawn"),
    async leave() {
      did.push("leave");
      return writes.shift() ?? true;
    },
    close: (panels) => did.push(`close ${panels.length}`),
    trade: () => deal,
    send: (packet) => did.push(Buffer.from(packet).toString("hex")),
    markDead: () => did.push("dead"),
  });
  return { hero, did };
}

test("each death closes the panels and the trade once", () => {
  const { hero, did } = death(false);
  assert.deepEqual([1, 0, 0, 17, 5, 0].map(hero.observe), [false, true, false, false, false, true]);
  assert.deepEqual(did, ["4f020000000000", "close 17", "close 17"]);
  const hard = death(true);
  hard.hero.observe(0);
  assert.ok(hard.did.includes("dead"), "his line may break before he leaves");
});

test("Escape respawns a dead hero, and takes a hardcore one out of the game", () => {
  const soft = death(false);
  assert.deepEqual([1, 0, 17, 17].map(soft.hero.escape), [false, true, true, true]);
  assert.deepEqual([soft.did, soft.hero.leaving], [["respawn", "respawn"], false]);
  const hard = death(true);
  assert.deepEqual([0, 17, 17].map(hard.hero.escape), [true, true, true]);
  assert.deepEqual([hard.did, hard.hero.leaving], [["respawn", "leave"], true]);
});

test("a dead hardcore hero who couldn't be saved can leave at the next Escape", async () => {
  const { hero, did } = death(true, [false, true]);
  for (const leaving of [false, true, true]) {
    hero.escape(17);
    await settled();
    assert.equal(hero.leaving, leaving);
  }
  assert.equal(did.filter((step) => step === "leave").length, 2);
});

test("a corpse can be looted by its owner and by players he permits", () => {
  const corpses = [
    { owner: 1, corpse: 10 },
    { owner: 2, corpse: 20 },
    { owner: 2, corpse: 0x77 },
    { owner: 3, corpse: 30 },
  ];
  const players = [10, 20, 30].map((guid) => ({ guid, x: guid, y: 1, renderState: { mode: 17 } }));
  const bare = realmCorpseViews(corpses, players, 1);
  assert.deepEqual(
    bare.map((corpse) => [corpse.guid, corpseLootable(corpse)]),
    [
      [10, true],
      [20, false],
      [30, false],
    ],
  );

  let relation = 8;
  const roster = {
    get: (id: number) => (id < 3 ? { name: `Player ${id}` } : null),
    relation: (from: number, to: number) => (from === 2 && to === 1 ? relation : 0xffff),
  };
  const lootable = () =>
    realmCorpseViews(corpses, players, 1, roster).map((corpse) => [corpse.name, corpseLootable(corpse)]);
  assert.deepEqual(lootable(), [
    ["Player 1", true],
    ["Player 2", false],
  ]);
  relation = 9;
  assert.deepEqual(lootable()[1], ["Player 2", true]);
});

test("a dead hardcore hero shows as dead before the server's list says so", () => {
  const list = [
    { name: "Soft", flags: 0x20 },
    { name: "HARD", flags: 0x24 },
  ];
  const marked = markCharactersDead(list, new Set(["hard", "soft"]));
  assert.deepEqual(
    marked.map(({ flags }) => flags),
    [0x20, 0x2c],
  );
  assert.equal(marked[0], list[0]);
  assert.deepEqual(
    [realmHeroFlags(marked, "hard"), realmHeroFlags(marked, "Nobody"), realmHeroFlags(null)],
    [0x24, 0x20, 0x20],
  );
});
