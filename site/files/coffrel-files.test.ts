import assert from "node:assert/strict";
import { test } from "node:test";
import { givenCoffrelSource, servedCoffrelSource } from "./coffrel-files.ts";

const SHEET = "\x06\0\0\0\x01".padEnd(30, "\0");

test("the host's files are looked for in the launcher's folder first, and an error page is no file", async () => {
  const files: Record<string, string> = {
    "site-config.json": '{"coffrelFolder":"mods"}',
    "retail/mods/Coffrel.ini": "[STASH] first",
    "retail/Coffrel.ini": "[STASH] second",
    "retail/Coffrel/StashBtns.dc6": SHEET,
  };
  const source = await servedCoffrelSource(async (url) => new Response(files[url] ?? "<html>".repeat(9)));
  assert.equal(await source.ini(), "[STASH] first");
  assert.equal((await source.art("StashBtns")).length, SHEET.length);
  await assert.rejects(source.art("TradeStash"), /TradeStash.dc6 not served/);
});

test("the player's files are found by their lower-case names", async () => {
  const source = givenCoffrelSource(new Map([["stashbtns.dc6", new Blob([SHEET])]]));
  assert.equal(await source.ini(), null);
  assert.equal((await source.art("StashBtns")).length, SHEET.length);
  await assert.rejects(source.art("TradeStash"), /TradeStash.dc6 not given/);
});
