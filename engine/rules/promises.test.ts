/** What an item, a skill and a hireling show of themselves is held against what the game makes of it. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { type ItemBits, PLAIN_ITEM } from "../../site/engine/item-bits.ts";
import { NOBODY, STAT } from "../../site/engine/packets/server-packets.ts";
import {
  readSessionClassSkills,
  readSessionSkillDesc,
  readSkillStrings,
} from "../../site/engine/session/read-skills.ts";
import { BODY_LOC, ITEM_FLAG } from "../../site/engine/values.ts";
import { parseItemLines } from "../../site/joined/item-lines.ts";
import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";
import { buildSkillPlate, type PlateLookups } from "../../site/panels/skills/skill-plate.ts";
import { itemLines } from "../language/item-texts.ts";
import { heroStrikes, monsterStrikes } from "../server/combat/combat.ts";
import { derivedStat, type Game, type Hero, type Item, stat } from "../server/game.ts";
import { setSkillLevel, updateDerivedStats } from "../server/heroes.ts";
import { hire } from "../server/hirelings.ts";
import { misfit, receiveItem, whyNotWorn, wornAt } from "../server/items/inventory.ts";
import { enchanted, isGear, makeItem, plainItem } from "../server/items/item-generation.ts";
import { createRandom } from "../server/random.ts";
import { remove } from "../server/visibility.ts";
import { engineWithSampleGame } from "../testing/engine.ts";
import { findUnit, give, monsterNamed, newPlayer, standBeside } from "../testing/player.ts";
import { sampleGameData, sampleServer } from "../testing/sample-game.ts";
import { deriveStats } from "./derived-stats.ts";
import { hireOffer } from "./hireling-values.ts";
import { HANDS, HIT_CLASS } from "./house-rules.ts";
import { statsFor } from "./requirements.ts";
import { canLearn, skillDamage, THROW } from "./skill-values.ts";
import type { SkillRow } from "./tables.ts";

const data = await sampleGameData();
const { rows: tables, strings, table } = data;
const words = { tables, strings, table };

const ENDLESS = 1e9;

/** A hero who can't die, alone in the field with a monster that can't die either. */
function duel(playerClass = 4) {
  const server = sampleServer(data);
  const { game } = server;
  const player = newPlayer(server, "Tova", { playerClass });
  const { hero } = player;
  const foe = findUnit(server, "monster", ({ row, room }) => row.name === "husk" && room?.level === 2);
  for (const unit of game.units.values())
    if (unit.kind === "monster" && unit.row.killable && unit !== foe) remove(game, unit);
  standBeside(server, player, foe);
  const heal = () => {
    for (const id of [STAT.life, STAT.lifeMax, STAT.mana, STAT.manaMax]) hero.stats.set(id, ENDLESS);
    updateDerivedStats(game, hero);
    Object.assign(foe, { life: ENDLESS, lifeMax: ENDLESS });
  };
  heal();
  return { server, game, player, hero, foe, heal };
}

type Duel = ReturnType<typeof duel>;

function makeStrong(hero: Hero): void {
  for (const id of [STAT.strength, STAT.dexterity, STAT.level]) hero.stats.set(id, 99);
}

/** Puts an item on the body, wherever it belongs. */
function wear(game: Game, hero: Hero, bits: ItemBits): Item {
  hero.items.clear();
  makeStrong(hero);
  const item = makeItem(game, bits);
  receiveItem(game, hero, item, wornAt(placeOf(game, hero, item)));
  updateDerivedStats(game, hero);
  return item;
}

const placeOf = (game: Game, hero: Hero, item: Item) =>
  Object.values(BODY_LOC).find((location) => location !== BODY_LOC.none && !misfit(game, hero, item, location)) ??
  assert.fail(`a ${item.bits.code} is worn nowhere`);

/** What these items make of a hero who has nothing of his own. */
function gain(stat: number, bits: ItemBits, ...others: readonly ItemBits[]): number {
  const place = tables.items.get(bits.code)?.table === "weapons" ? BODY_LOC.rightArm : BODY_LOC.torso;
  const sum = (gear: readonly ItemBits[]) => deriveStats(new Map(), gear, [], 0, tables).get(stat) ?? 0;
  return sum([{ ...bits, ...wornAt(place) }, ...others]) - (others.length > 0 ? sum(others) : 0);
}

interface Find {
  readonly bits: ItemBits;
  /** The item before it was enchanted. */
  readonly plain: ItemBits;
}

/** The numbers of a line, and the item that shows it. */
type Keep = (numbers: readonly number[], find: Find) => void;

const bare = (bits: ItemBits): ItemBits => ({ ...bits, properties: [] });
const adds =
  (stat: number, unit = 1): Keep =>
  ([amount = 0], { bits }) =>
    assert.equal(gain(stat, bits) - gain(stat, bare(bits)), amount * unit);
const damages =
  (least: number, most: number): Keep =>
  (range, { bits }) =>
    assert.deepEqual([gain(least, bare(bits)), gain(most, bare(bits))], range);
const needs =
  (stat: number): Keep =>
  ([amount = 0], { bits }) => {
    const { game, hero } = duel();
    const item = makeItem(game, bits);
    const place = placeOf(game, hero, item);
    hero.items.clear();
    makeStrong(hero);
    const mayWearWith = (points: number) => {
      hero.stats.set(stat, points);
      return !whyNotWorn(game, hero, item, place);
    };
    assert.deepEqual([mayWearWith(amount - 1), mayWearWith(amount)], [false, true]);
  };

const wearsOut: Keep = (_, { bits }) => {
  const field = duel();
  const item = wear(field.game, field.hero, bits);
  for (let blow = 0; blow < 2000 && item.bits.durability === bits.durability; blow++) {
    heroStrikes(field.game, field.hero, field.foe, [0, 0], HIT_CLASS.blade);
    monsterStrikes(field.game, field.foe, field.hero);
    field.heal();
  }
  assert.equal(item.bits.durability, bits.durability - 1);
};

const usesUp: Keep = ([quantity = 0], { bits }) => {
  const { server, player, hero, foe } = duel();
  if (tables.items.get(bits.code)?.table === "weapons") {
    const spears = wear(server.game, hero, bits);
    player.send("selectSkill", { skill: THROW, owner: NOBODY });
    player.send("rightSkillOnUnit", monsterNamed(foe));
    player.wait(10);
    assert.equal(spears.bits.quantity, quantity - 1);
    return;
  }
  const book = give(server, player, bits.code);
  const ring = give(server, player, "rng", { flags: 0 });
  player.send("useItem", { item: book.guid, x: 0, y: 0 });
  player.send("useOnItem", { target: ring.guid, armed: book.guid });
  assert.equal(book.bits.quantity, quantity - 1);
};

const takesGems: Keep = ([sockets = 0], { bits }) => {
  const { server, player } = duel();
  player.hero.items.clear();
  const item = give(server, player, bits.code, bits);
  const taken = Array.from({ length: sockets + 1 }, () => {
    const gem = give(server, player, "gmr");
    player.send("fromGrid", { item: gem.guid });
    const isTaken = player.send("socketItem", { cursor: gem.guid, target: item.guid });
    player.hero.items.delete(gem.guid);
    return isTaken;
  });
  assert.deepEqual(taken, [...new Array(sockets).fill(1), 0]);
};

/** A hundredfold, so that nothing is lost in rounding. */
const raisesDefence: Keep = ([percent = 0], { bits }) => {
  assert.ok(bits.defence > 0, "there is nothing to raise");
  assert.equal(gain(STAT.defence, { ...bits, defence: 100 }) - 100, percent);
};

const betterThanPlain: Keep = (_, { bits, plain }) => {
  const worth = (item: ItemBits) => gain(STAT.defence, item) + gain(STAT.damageMax, item);
  assert.ok(worth(bits) > worth(plain));
};

const ITEM_PROMISES: readonly (readonly [line: RegExp, keep: Keep])[] = [
  [/^(One|Two)-hand damage: \d+ to \d+$/, damages(STAT.damageMin, STAT.damageMax)],
  [/^Throw damage: \d+ to \d+$/, damages(STAT.throwDamageMin, STAT.throwDamageMax)],
  [/^Defense: \d+$/, ([defence], { bits }) => assert.equal(gain(STAT.defence, bits), defence)],
  [/^Quantity: \d+$/, usesUp],
  [/^Durability: \d+ of \d+$/, wearsOut],
  [/^Strength needed: \d+$/, needs(STAT.strength)],
  [/^Level needed: \d+$/, needs(STAT.level)],
  [/^\+\d+% defense$/, raisesDefence],
  [/^\+\d+ to Attack Rating$/, adds(STAT.attackRating)],
  [/^Fire resistance \+\d+%$/, adds(STAT.fireResistance)],
  [
    /^\+\d+ to Strength$/,
    ([amount], { bits }) => assert.equal(statsFor(PLAIN_ITEM, new Map(), [bits]).get(STAT.strength), amount),
  ],
  [/^Ethereal$/, betterThanPlain],
  [/^Sockets \(\d+\)$/, takesGems],
];

const numbersIn = (line: string) => (line.match(/\d+/g) ?? []).map(Number);

test("an item does what each of its lines says", () => {
  const random = createRandom(3);
  const kept = new Set<RegExp>();
  const seen = new Set<string>();
  for (const row of tables.items.values()) {
    const { code } = row;
    for (let roll = 0; roll < 300; roll++) {
      const plain = plainItem(code, tables, random);
      if (plain.flags & ITEM_FLAG.compact) break;
      const made = isGear(row) ? enchanted(plain, 30, tables, random) : plain;
      const bits = { ...made, flags: made.flags | ITEM_FLAG.identified };
      for (const line of parseItemLines(itemLines(bits, new Map(), words).split("\n").filter(Boolean)).lines) {
        if (seen.has(`${code} ${line}`)) continue;
        seen.add(`${code} ${line}`);
        const promise = ITEM_PROMISES.find(([wording]) => wording.test(line));
        assert.ok(promise, `nobody keeps "${line}" of a ${code}`);
        try {
          promise[1](numbersIn(line), { bits, plain });
        } catch (error) {
          throw new Error(`a ${code} doesn't keep "${line}"`, { cause: error });
        }
        kept.add(promise[0]);
      }
    }
  }
  assert.equal(kept.size, ITEM_PROMISES.length);
});

/** A level of a skill, as a hero uses it on his foe. */
interface Use {
  readonly field: Duel;
  readonly skill: SkillRow;
  readonly level: number;
  /** Uses it once, and returns what it cost and did. */
  act(): { readonly mana: number; readonly damage: number };
}

function useOf(field: Duel, skill: SkillRow, level: number): Use {
  const { player, hero, foe, game, heal } = field;
  const act = () => {
    heal();
    player.send("rightSkillOnUnit", monsterNamed(foe));
    const mana = (ENDLESS - stat(hero, STAT.mana)) / 256;
    player.wait(HANDS.cast);
    return { mana, damage: ENDLESS - foe.life };
  };
  setSkillLevel(game, hero, skill.id, level);
  player.send("selectSkill", { skill: skill.id, owner: NOBODY });
  return { field, skill, level, act };
}

/** The damage of a blow that didn't miss. */
function hit({ act }: Use): number {
  for (let blow = 0; blow < 50; blow++) {
    const { damage } = act();
    if (damage > 0) return damage;
  }
  return 0;
}

const isWithin = (value: number, least = 0, most = least) =>
  assert.ok(value >= least && value <= most, `${value} is not within ${least} and ${most}`);

const SKILL_PROMISES: readonly (readonly [line: RegExp, keep: (numbers: readonly number[], use: Use) => void])[] = [
  [/^Mana: [\d.]+$/, ([cost], { act }) => assert.equal(act().mana, cost)],
  [/^Damage: \d+-\d+$/, (range, use) => isWithin(hit(use), ...range)],
  [
    /^Damage: \+\d+-\d+$/,
    ([least = 0, most = 0], use) => {
      const { hero } = use.field;
      isWithin(hit(use), derivedStat(hero, STAT.damageMin) + least, derivedStat(hero, STAT.damageMax) + most);
    },
  ],
  [
    /^Lasts: \d+ seconds$/,
    ([seconds = 0], { act, skill, field: { game, hero } }) => {
      hero.states.clear();
      const begun = game.tick + HANDS.effect;
      act();
      assert.equal(hero.states.get(skill.with), begun + seconds * TICKS_PER_SECOND);
    },
  ],
  [
    /^Defense: \+\d+%$/,
    ([percent = 0], { act, field: { hero } }) => {
      hero.stats.set(STAT.dexterity, 400);
      act();
      assert.equal(derivedStat(hero, STAT.defence), 100 + percent);
    },
  ],
  [
    /^Weapon damage: \+\d+%$/,
    ([percent = 0], { act, field: { hero, game } }) => {
      hero.stats.set(STAT.strength, 900);
      hero.states.clear();
      updateDerivedStats(game, hero);
      const without = derivedStat(hero, STAT.damageMax);
      act();
      assert.equal(derivedStat(hero, STAT.damageMax), Math.floor(without * (1 + percent / 100)));
    },
  ],
  [
    /^Highest level: \d+$/,
    ([most = 0], { skill, field: { hero } }) => {
      const mayLearnAt = (level: number) => {
        const skills = new Map([...skill.needs, skill.id].map((id) => [id, level]));
        return canLearn(skill, { playerClass: hero.playerClass, level: 99, skillPoints: 1, skills });
      };
      assert.deepEqual([mayLearnAt(most - 1), mayLearnAt(most)], [true, false]);
    },
  ],
  [
    /^[A-Z][a-z ]+: \+\d+% damage per level$/i,
    ([percent = 0], { skill, level }) => {
      const most = (learned: number) => skillDamage(skill, level, new Map(skill.needs.map((id) => [id, learned])))[1];
      assert.equal(most(10), Math.floor(most(0) * (1 + percent / 10)));
    },
  ],
];

test("a skill does what each of its lines says, and more with every point", async () => {
  const { engine } = await engineWithSampleGame();
  const lookups: PlateLookups = {
    string: strings.byKey,
    line: strings.byIndex,
    skillDesc: (id, level) => readSessionSkillDesc(engine, id, level),
    skillMana: (id, level) => engine.call("q9_session_skill_mana", id, level),
    skillStrings: (id) => readSkillStrings(engine, id),
  };
  const kept = new Set<RegExp>();
  for (const playerClass of tables.classes.keys()) {
    engine.call("q9_session_create_class", 7, 0, 0, 1, playerClass);
    const field = duel(playerClass);
    for (const { id } of readSessionClassSkills(engine) ?? []) {
      const skill = tables.skills[id] as SkillRow;
      let before = "";
      for (let level = 1; level <= skill.maxLevel; level++) {
        engine.call("q9_session_fixture_skill_level", id, level);
        const shown = readSessionClassSkills(engine)?.find((one) => one.id === id);
        assert.ok(shown);
        const { lines, unmodelled } = buildSkillPlate(shown, lookups);
        assert.deepEqual(unmodelled, []);
        // What the next level does is checked in its turn.
        const next = lines.findIndex(({ text }) => text === "Next level");
        const isLast = lines[next + 1]?.text === `Highest level: ${skill.maxLevel}`;
        assert.equal(isLast, level === skill.maxLevel, `what follows level ${level} of ${skill.name}`);
        const rest = lines.findIndex(({ kind }, i) => i > next && kind === "blank");
        const now = [...lines.slice(0, next), ...(rest < 0 ? [] : lines.slice(rest))].filter(({ kind }) =>
          ["mana", "stat", "syn"].includes(kind),
        );
        const said = now.map(({ text }) => text).join();
        assert.notEqual(said, before, `level ${level} of ${skill.name} buys nothing`);
        before = said;
        for (const { text } of now) {
          const promise = SKILL_PROMISES.find(([wording]) => wording.test(text));
          assert.ok(promise, `nobody keeps "${text}" of ${skill.name}`);
          try {
            promise[1](numbersIn(text), useOf(field, skill, level));
          } catch (error) {
            throw new Error(`level ${level} of ${skill.name} doesn't keep "${text}"`, { cause: error });
          }
          kept.add(promise[0]);
        }
      }
    }
  }
  assert.equal(kept.size, SKILL_PROMISES.length);
});

test("a hireling's defence turns blows away", () => {
  const missesAt = (level: number) => {
    const { game, hero, foe } = duel();
    hero.stats.set(STAT.gold, ENDLESS);
    hire(game, hero, hireOffer(level, 0));
    const unit = hero.hireling?.unit ?? assert.fail("nobody came");
    const blows = Array.from({ length: 1000 }, () => {
      unit.life = unit.lifeMax;
      monsterStrikes(game, foe, unit);
      return unit.life;
    });
    return blows.filter((life) => life === unit.lifeMax).length;
  };
  const [weak, strong] = [1, 40].map(missesAt) as [number, number];
  assert.ok(strong > 2 * weak, `${strong} of 1000 blows missed, and ${weak} when he was weak`);
});
