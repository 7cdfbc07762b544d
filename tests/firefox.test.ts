/** Firefox has no pickers that return handles, and reads the visitor's files in a way of its own. */
import assert from "node:assert/strict";
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { startFirefox } from "../play/browser.ts";
import { makeSampleFiles } from "../sample/make.ts";
import { useBrowser } from "./browser.ts";
import { choose, enter, openDoor, playOnAfterReload } from "./door-visitor.ts";
import { startNewHero } from "./player.ts";

const browser = useBrowser(startFirefox);
const retail = join(await makeSampleFiles(), "retail");
const archives = readdirSync(retail).filter((name) => name.endsWith(".mpq"));

test("a visitor with Firefox gives his files, plays, and is let in again after a reload", async () => {
  const { page } = await openDoor(browser);
  assert.equal(await choose(page, ...archives.map((name) => join(retail, name))), "All files found.");
  await enter(page);
  await startNewHero(page);

  await playOnAfterReload(page);
});
