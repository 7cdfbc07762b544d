import assert from "node:assert/strict";
import { test } from "node:test";
import palettes from "../chapters/palettes.ts";
import { RAMPS, STORED } from "./palette.ts";

/** Where the blend table of added light begins; a row for each colour that lies under. */
const ADDED = 210_176;
/** Colours that the game looks up, as they are stored: both are far stronger than any picture's. */
const GLARING = ["200,36,24", "255,255,0"];

test("a flame over lit ground has no glaring patches", () => {
  const { bytes } = palettes().find(({ path }) => path.endsWith("fechar\\pal.pl2"))!;
  for (const under of [...RAMPS.earth, ...RAMPS.ember]) {
    for (const flame of RAMPS.ember) {
      const seen = String(STORED[bytes[ADDED + under * 256 + flame]!]);
      assert.ok(!GLARING.includes(seen), `${flame} over ${under} is ${seen}`);
    }
  }
});
