import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithArchives } from "../testing/engine.ts";

const { engine } = engineWithArchives();

test("a hero's name has 2 to 15 letters and at most one mark between them", () => {
  const allowed = (name: string) =>
    engine.withBytes(new Uint8Array(Buffer.from(`${name}\0`, "utf16le")), (at) =>
      engine.call("q9_launch_charname_ok", BigInt(at)),
    ) === 1;
  const names = ["Ka", "Kara-Vey", "Kara_Vey", "Abcdefghijklmno"];
  const refused = ["", "K", "-Kara", "Kara-", "Ka-ra-a", "Kara2", "Ka ra", "Kära", "Abcdefghijklmnop", "Kara\n"];
  assert.deepEqual(names.filter(allowed), names);
  assert.deepEqual(refused.filter(allowed), []);
});

test("cards and cels are hit inside their edges alone", () => {
  const card = (x: number, y: number) => engine.call("q9_launch_card_at", x, y, 1);
  assert.deepEqual([card(37, 86), card(308, 178), card(36, 86), card(37, 179)], [0, 0, -1, -1]);
  assert.deepEqual([card(309, 86), card(400, 86 + 3 * 95), card(400, 86 + 4 * 95)], [1, 7, -1]);
  const cel = (x: number, y: number) => engine.call("q9_win_anim_hit", x, y, 100, 300, 20, 50, -10, 5);
  assert.deepEqual(
    [cel(90, 255), cel(109, 304), cel(110, 304), cel(90, 305), cel(89, 255), cel(90, 254)],
    [1, 1, 0, 0, 0, 0],
  );
});
