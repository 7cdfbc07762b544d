import assert from "node:assert/strict";
import { test } from "node:test";
import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { browserProfile, saveFile } from "../../saves/testing/saves.ts";
import { SCREEN } from "../state/screens.ts";
import { playing } from "../testing/fake-shell.ts";
import { convertSavedCharacter, importDroppedFiles, playSavedCharacter } from "./saved-characters.ts";

const CLASSIC = saveFile("Ulf", { level: 1 });
const EXPANSION = saveFile("Ulf", { level: 2, flags: SAVE_FLAG.expansion });

/** Character selection with one stored hero. */
async function choosing() {
  let isConverted = false;
  const { shell, fake } = playing({
    q9_session_set_character_name: () => 1,
    q9_session_convert_expansion(_from, _length, _difficulty, to) {
      if (isConverted) return -1;
      isConverted = true;
      fake.write(to, EXPANSION);
      return EXPANSION.length;
    },
  });
  const saveStore = browserProfile().openTab();
  await saveStore.put(CLASSIC, 7);
  Object.assign(shell.saves, { saveStore });
  shell.game.session = null;
  shell.screen = SCREEN.SELECT;
  return shell;
}

test("a hero who is converted and played at once starts from his new file", async () => {
  const shell = await choosing();
  await Promise.all([convertSavedCharacter(shell, "Ulf"), playSavedCharacter(shell, "Ulf")]);
  assert.deepEqual(shell.game.hero.stored, { bytes: EXPANSION, born: 7 });
});

test("a conversion takes an earlier error away, also when it is asked for twice", async () => {
  const shell = await choosing();
  shell.frontEnd.charSelectError = "bad .q9s checksum";
  await Promise.all([convertSavedCharacter(shell, "Ulf"), convertSavedCharacter(shell, "Ulf")]);
  assert.deepEqual([shell.frontEnd.charSelectError, shell.saves.savedCharacters[0]?.level], ["", 2]);
});

test("a hero whose player left the screen meanwhile isn't played, and a double click plays him once", async () => {
  const shell = await choosing();
  const left = playSavedCharacter(shell, "Ulf");
  shell.screen = SCREEN.TITLE;
  shell.screen = SCREEN.SELECT;
  await left;
  assert.deepEqual([shell.screen, shell.game.hero.stored], [SCREEN.SELECT, null]);

  await Promise.all([playSavedCharacter(shell, "Ulf"), playSavedCharacter(shell, "Ulf")]);
  assert.deepEqual([shell.screen, shell.game.hero.stored?.bytes], [SCREEN.GAME, CLASSIC]);
  assert.equal(shell.frontEnd.charSelectError, "");
});

test("a file isn't imported in the place of a new hero whom another tab plays and hasn't stored yet", async () => {
  const shell = await choosing();
  const file = saveFile("Tova") as Uint8Array<ArrayBuffer>;
  Object.assign(shell.saves, { lock: { claim: async () => false } });
  await importDroppedFiles(shell, [new File([file], "Tova.q9s")]);
  assert.equal(shell.frontEnd.charSelectError, "Tova is being played in another tab");
  assert.equal(await shell.saves.saveStore.get("Tova"), null);
});
