import assert from "node:assert/strict";
import { test } from "node:test";
import { bindClientRules } from "../../engine/client-rules.ts";
import { createEngine } from "../../engine/engine.ts";
import { SKILL_DAMAGE_CELL, SKILL_DESCRIPTION } from "../../engine/records/session-hero.ts";
import { readSessionCharacterScreen } from "../../engine/session/read-character.ts";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { type CharacterSheet, characterFields } from "./character-fields.ts";
import { characterPanelCloseAt, statButtonAt } from "./character-panel.ts";

const engine = createEngine(
  fakeEngine({
    q9_client_cell_colour: (value, base) => [1, 0, 3][Math.sign(value - base) + 1]!,
    q9_session_character_screen(out) {
      engine.write(Number(out), new Uint8Array(Int32Array.of(5, 60, 2, 9, 70, 80).buffer));
      return 1;
    },
    q9_session_character_stamina_base: () => 75,
    q9_session_player_stat: (stat) => (stat === 7 ? 512 : 0),
    q9_session_player_base_stat: () => 256,
    q9_client_skilldesc_for_skill(id) {
      const address = engine.alloc(SKILL_DESCRIPTION.size);
      engine.write(
        address,
        SKILL_DESCRIPTION.bytes({ titleStr: id, descdam: id === 8 ? 25 : 1, descatt: id === 8 ? 5 : 72 }),
      );
      return BigInt(address);
    },
    q9_client_char_skill_damage(hand, out) {
      engine.write(Number(out), SKILL_DAMAGE_CELL.bytes({ drawn: hand, colour: 3 }));
      return hand;
    },
    q9_client_char_skill_damage_text: () => "11-22",
  }).module,
);
bindClientRules(engine);

const ATTRIBUTES = { strength: 30, energy: 30, dexterity: 30, vitality: 30 };

/** Returns "text/colour" for each key, or undefined for a field that is left out. */
function shown(changes: Partial<CharacterSheet>, ...keys: string[]) {
  const fields = characterFields({
    ...{
      ...ATTRIBUTES,
      level: 1,
      experience: 0,
      nextExperience: 1000,
      prevExperience: 0,
      statPoints: 0,
      skillPoints: 0,
    },
    ...{ name: "", className: "", totals: null, resMax: null, screen: null, life: 1, lifeMax: 2, mana: 3, manaMax: 4 },
    string: (key) => `${key}}two`,
    line: (index) => `s${index}\nof ${index}`,
    ...changes,
  });
  return keys.map(
    (key) => fields.filter((field) => field.key === key).map(({ text, colour }) => text && `${text}/${colour}`)[0],
  );
}

test("experience is unsigned and grouped, and an attribute's colour says what items do to it", () => {
  const totals = { ...ATTRIBUTES, strength: 35, energy: 25 };
  assert.deepEqual(
    shown({ experience: 3_500_000_000 | 0, totals }, "experience", "nextExperience", "strength", "energy", "vitality"),
    ["3,500,000,000/0", "1,000/0", "35/3", "25/1", "30/0"],
  );
});

test("the session's values give each hand its own rows and colour the raised and lowered maximums", () => {
  const screen = readSessionCharacterScreen(engine, { left: 8, right: 9 });
  assert.equal(screen?.length, 37);
  assert.deepEqual(shown({ screen }, "dmgA", "arA", "arA2", "dmgB", "arB"), [
    undefined,
    "60/0",
    "of 4063/0",
    "11-22/3",
    undefined,
  ]);
  assert.deepEqual(shown({ screen }, "staminaMax", "lifeMax", "manaMax"), ["80/3", "0/3", "0/1"]);
});

test("a joined game's shorter list gives both hands the plain attack, and no list leaves the figures out", () => {
  const screen = readSessionCharacterScreen(engine, { left: 8, right: 9 })!.slice(0, 17);
  assert.deepEqual(shown({ screen }, "dmgA", "dmgB", "arB2", "lifeMax"), ["2-9/0", "2-9/0", "two/0", "0/0"]);
  assert.deepEqual(shown({}, "defense", "fireRes", "lifeMax"), [undefined, undefined, "2/0"]);
});

test("the buttons are hit where they are drawn, and a plus only while points remain", () => {
  assert.deepEqual(
    [statButtonAt(205, 199, 800, 600, 1), statButtonAt(235, 199, 800, 600, 1), statButtonAt(205, 199, 800, 600, 0)],
    [2, null, null],
  );
  assert.deepEqual(
    [characterPanelCloseAt(640, 780, 1600, 1200), characterPanelCloseAt(641, 780, 1600, 1200)],
    [true, false],
  );
});
