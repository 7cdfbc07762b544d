import assert from "node:assert/strict";
import { test } from "node:test";
import { measureServerPacket, SERVER_PACKETS, STAT } from "../engine/packets/server-packets.ts";
import { joinBytes } from "../lib/record.ts";
import { createRealmHud, waypointActCompletion } from "./hero-progress.ts";
import type { SkillRow } from "./hero-progress-tables.ts";

const skill = (id: number, row: Partial<SkillRow> = {}): SkillRow => ({
  id,
  page: 1,
  row: 1,
  column: 1,
  requiredLevel: 1,
  iconCel: 0,
  nameStr: 0,
  descStr: 0,
  manaStr: 0,
  inGame: true,
  reqSkills: [],
  reqStr: 0,
  reqDex: 0,
  reqInt: 0,
  reqVit: 0,
  maxLevel: 20,
  costFormula: false,
  manaLine: false,
  mana: 2,
  lvlMana: 1,
  manaShift: 8,
  minMana: 1,
  ...row,
});

const ALPHA = skill(6);
const BETA = skill(7, { requiredLevel: 6, maxLevel: 3, reqSkills: [6] });
const GAMMA = skill(8, { requiredLevel: 12, reqStr: 25, reqSkills: [6, 7] });
const OTHERS = [skill(9, { inGame: false }), skill(10, { costFormula: true })];

function hud() {
  const experience: Readonly<Record<number, number>> = { 1: 500, 2: 1500 };
  const state = createRealmHud({
    experience: { start: (level) => experience[level - 1] ?? 0, next: (level) => experience[level] ?? null },
    waypoints: {
      all: () =>
        [0, 1, 2, 9].map((waypointNo) => ({
          waypointNo,
          levelId: waypointNo + 1,
          act: waypointNo >> 3,
          nameKey: `w${waypointNo}`,
        })),
    },
    skills: { classSkills: () => [ALPHA, BETA, GAMMA, ...OTHERS] },
  });
  const feed = (...packets: Uint8Array[]) => state.feed(joinBytes(packets), measureServerPacket);
  const setStats = (stats: Partial<Record<keyof typeof STAT, number>>) =>
    feed(
      ...Object.entries(stats).map(([name, value]) =>
        SERVER_PACKETS.stat.compose({ stat: STAT[name as keyof typeof STAT], value }),
      ),
    );
  return { state, feed, setStats };
}

test("nothing is known before the server has said it", () => {
  const { state } = hud();
  assert.deepEqual(
    [state.advancement(0), state.attributeTotals(), state.characterSlots(0), state.classSkills(0, new Map())],
    [null, null, null, null],
  );
  assert.deepEqual([state.waypointTable(), state.takeMenu()], [null, null]);
});

test("stats add up in stream order, and other units' are ignored", () => {
  const { state, feed, setStats } = hud();
  const { statOfPlayer, addGold, addExperienceByte, addExperienceWord, experience } = SERVER_PACKETS;
  const stream = [
    statOfPlayer.compose({ guid: 7, stat: STAT.level, value: 2 }),
    addGold.compose({ amount: 40 }),
    addExperienceByte.compose({ amount: 7 }),
    addExperienceWord.compose({ amount: 300 }),
  ];
  feed(...stream);
  assert.equal(state.hasStats, false);
  state.reset();
  state.setOwner(7);
  feed(...stream);
  assert.deepEqual([state.stat(STAT.gold), state.stat(STAT.experience)], [40, 307]);
  feed(experience.compose({ value: 700 }));
  setStats({ fireResistance: -10 >>> 0, statPoints: 5 });
  const advancement = state.advancement(0);
  assert.deepEqual(
    [advancement?.experience, advancement?.prevExperience, advancement?.nextExperience, advancement?.statPoints],
    [700, 500, 1500, 5],
  );
  const slots = state.characterSlots(0, Array(15).fill(9));
  assert.deepEqual([slots?.[4], slots?.[6], slots?.[10]], [9, -10, 1500]);
  state.setOwner(8);
  feed(statOfPlayer.compose({ guid: 7, stat: STAT.level, value: 9 }));
  assert.equal(state.stat(STAT.level), 2);
});

test("a skill takes a point when the server would", () => {
  const { state, setStats } = hud();
  const offered = (levels: [number, number][]) =>
    state
      .classSkills(0, new Map(levels))
      ?.filter(({ canLearn }) => canLearn)
      .map(({ id }) => id);
  setStats({ level: 6, skillPoints: 3, strength: 30 });
  assert.deepEqual(offered([[0, 1]]), [6]);
  assert.deepEqual(offered([[6, 1]]), [6, 7]);
  assert.deepEqual(
    offered([
      [6, 6],
      [7, 3],
    ]),
    [],
  );
  setStats({ level: 18 });
  assert.deepEqual(
    offered([
      [6, 1],
      [7, 1],
    ]),
    [6, 7, 8],
  );
  setStats({ strength: 24 });
  assert.deepEqual(
    offered([
      [6, 1],
      [7, 1],
    ]),
    [6, 7],
  );
  setStats({ skillPoints: 0 });
  assert.deepEqual(offered([[6, 1]]), []);

  const [alpha, beta] =
    state.classSkills(
      0,
      new Map([[6, 3]]),
      new Map([
        [6, 2],
        [7, 2],
      ]),
    ) ?? [];
  assert.deepEqual([alpha?.manaCost, beta?.manaCost, beta?.bonus], [6 * 256, 512, 2]);
});

test("the waypoint menu opens once, and not in the next act", () => {
  const { state, feed } = hud();
  const waypoints = SERVER_PACKETS.waypoints.compose({ guid: 0x4242, flags: Uint8Array.of(0b101, 0b10, 0, 0, 0) });
  feed(waypoints);
  assert.deepEqual([state.takeMenu(), state.takeMenu()], [{ id: 0x4242 }, null]);
  const table = state.waypointTable();
  assert.deepEqual(table?.tabs, [1, 2]);
  assert.deepEqual(
    table?.rows(1).map(({ active }) => active),
    [true, false, true],
  );
  assert.deepEqual([table?.rows(2)[0]?.name, table?.rows(3)], ["w9", []]);
  feed(waypoints, SERVER_PACKETS.loadAct.compose({ act: 1, mapSeed: 0, townLevel: 40, gameTick: 0 }));
  assert.equal(state.menuOpen, false);
  feed(waypoints);
  state.feed(Uint8Array.of(SERVER_PACKETS.loadAct.opcode), () => 1);
  assert.equal(state.menuOpen, false, "whatever the packet's length");

  const quests = Array(48).fill(0);
  for (const word of [7, 15, 28]) quests[word] = 1;
  assert.deepEqual(waypointActCompletion(quests), [true, true, false, true]);
  assert.deepEqual(waypointActCompletion(null), [false, false, false, false]);
});
