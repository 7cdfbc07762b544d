import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument } from "../../../lib/testing/canvas.ts";
import { warmEntryFiles } from "../entry-warm.ts";
import { cof, dcc, GROUND, ground, spriteArchive } from "../testing/sprite-files.ts";
import { loadAmazonAnimation } from "./player-animation.ts";
import { createPlayerCompositeResolver, START_BASE, type WornItem } from "./player-composite.ts";
import { playerRasterCacheKey, selectPlayerFrame } from "./player-frame.ts";
import { createPlayerRenderer } from "./player-renderer.ts";
import type { PlayerFigure } from "./player-state.ts";

const FILES = {
  "excel/armor.txt": [
    "code\tcomponent\talternategfx\trArm\tlArm\tTorso\tLegs\trSPad\tlSPad",
    "cap\t0\tCAP",
    "buc\t7\tbuc",
    "plt\t1\t\t\t9\t2\tx\t1\t0",
  ].join("\r\n"),
  "excel/weapons.txt": "code\tcomponent\talternategfx\t2handed\naxe\t5\taxe\nswd\t5\tswd\t0\nbow\t6\tbow\t1\n",
  "excel/ArmType.txt": "Token\nlit\nmed\nhvy\n",
  "CHARS/BA/COF/BAA11HS.COF": cof(16, "TR", { component: "RH", weaponClass: "1HS" }, "SH"),
  "CHARS/BA/TR/BATRLITA1HTH.DCC": dcc(100, 16),
  "CHARS/BA/RH/BARHaxeA11HS.DCC": dcc(200, 8, 2),
  "CHARS/BA/COF/BADDHTH.COF": cof(1, "TR"),
  "CHARS/BA/TR/BATRLITDDHTH.DCC": dcc(10),
  "CHARS/BA/COF/BAGH1HS.COF": cof(1, "SH", "LH"),
};

const worn = (code: string | number, bodyLoc: number): WornItem => ({ id: bodyLoc, mode: 1, bodyLoc, code });
const ATTACKING = { playerClass: 4, mode: 7, direction: 4, weaponClass: "1hs", items: [worn("axe", 4)] };

test("worn items choose the variants of their layers", () => {
  const { resolve } = createPlayerCompositeResolver(spriteArchive(FILES).read);
  const cases: [string, WornItem[], Record<number, string>][] = [
    ["carried or unknown", [{ ...worn("cap", 1), mode: 0 }, worn("zzz", 4)], {}],
    ["a code as a number", [worn(0x20706163, 1)], { 0: "cap" }],
    ["body armour", [worn("plt", 3)], { 3: "lit", 1: "hvy", 8: "med", 9: "lit" }],
    ["a shield in hand", [worn("buc", 5)], { 7: "buc" }],
    ["a shield of the other set", [worn("buc", 11)], {}],
    ["two blades, the left one selected", [worn("axe", 4), worn("swd", 5)], { 5: "swd", 6: "axe" }],
    ["no pair with a two-handed weapon", [worn("axe", 4), worn("bow", 5)], { 5: "axe", 6: "bow" }],
  ];
  for (const [name, items, changed] of cases) {
    assert.deepEqual(resolve(items, START_BASE, "hth", 5).components, { ...START_BASE, ...changed }, name);
  }
});

test("each layer shows its own block for the facing, over the shadow and with the feet on the anchor", () => {
  const { read, reads } = spriteArchive(FILES);
  const renderer = createPlayerRenderer(read, canvasDocument, { shadow: true });
  const { ctx, at } = ground();
  const result = renderer.draw(ctx, 10.4, 19.5, { ...ATTACKING, framePrecise: 1000 });
  assert.deepEqual([at(10, 20), at(12, 17), at(9, 19), at(10, 21)], [100 + 4 * 8 + 3, 200 + 3, 40, GROUND]);
  assert.deepEqual(
    result.drawn.map(({ component, direction, source, blank }) => [component, direction, source, blank]),
    [
      ["TR", 8, null, false],
      ["RH", 0, "axe", false],
      ["SH", 8, null, true],
    ],
  );

  const readSoFar = reads.length;
  renderer.draw(ctx, 0, 0, { ...ATTACKING, mode: 18, seqMode: 7, seqFrame: 3 });
  assert.deepEqual([renderer.decodedModes, renderer.rasterizedFrames, reads.length], [1, 1, readSoFar]);
  assert.equal(renderer.draw(ctx, 0, 0, { ...ATTACKING, tick: 100 }).frame, 2);
});

test("a corpse needs no weapon class; whatever can't be drawn says why", () => {
  const renderer = createPlayerRenderer(spriteArchive(FILES).read, canvasDocument);
  const draw = (state: Partial<PlayerFigure>) => () => renderer.draw(ground().ctx, 0, 0, { ...ATTACKING, ...state });
  assert.equal(draw({ mode: 17, weaponClass: null })().token, "DD");
  assert.throws(draw({ weaponClass: null }), /engine weapon class is required/);
  assert.throws(draw({ items: [worn("buc", 5)] }), /no file CHARS\/BA\/SH\/BASHbucA1HTH.DCC/);
  assert.throws(draw({ mode: 19 }), /Barbarian GH\/1HS animation loaded none of its retail components/);
});

test("the warm-up fetches each file that a draw will read once, and before it is read", async () => {
  const { read, reads } = spriteArchive({ ...FILES, "OBJECTS/pp/COF/ppNUHTH.COF": cof(1, "HD", "TR") });
  const portal = { token: "pp", mode: 9, componentMask: 2 };
  const asked: string[] = [];
  const { signal } = new AbortController();
  const fetched = async (path: string) => {
    const name = path.split("\\").at(-1)!;
    asked.push(reads.some((known) => known.endsWith(name)) ? "too late" : name);
    throw new Error("the network failed");
  };
  assert.equal(await warmEntryFiles({ read, fetched, hero: ATTACKING, objects: [portal, portal], signal }), 6);
  assert.deepEqual(asked, [
    "BAA11HS.COF",
    "ppNUHTH.COF",
    "BATRLITA1HTH.DCC",
    "BARHaxeA11HS.DCC",
    "BASHLITA1HTH.DCC",
    "ppTRLITNUHTH.DCC",
  ]);
  const once = spriteArchive(FILES).read;
  assert.equal(await warmEntryFiles({ read: once, fetched, hero: ATTACKING, signal, rounds: 1 }), 1);
});

test("a script can load every facing of a player at once, or the head alone", () => {
  const layout = cof(16, "HD", "TR", "LG");
  const { read, reads } = spriteArchive({
    "CHARS/AM/COF/AMNUHTH.COF": layout,
    ...Object.fromEntries(
      ["HD", "TR", "LG"].map((layer, i) => [`CHARS/AM/${layer}/AM${layer}LITNUHTH.DCC`, dcc(64 * i, 16)]),
    ),
  });
  const animation = loadAmazonAnimation(read, 1);
  const keyOf = (direction: number) => selectPlayerFrame(animation, { direction }).componentDirectionKey;
  assert.deepEqual([keyOf(0), keyOf(4)], ["0.4,1.4,2.4", "0.8,1.8,2.8"]);
  const selection = selectPlayerFrame(animation, { direction: 4, framePrecise: 1000 });
  assert.equal(selection.composed.indexed[0], 2 * 64 + 8 * 4 + 3, "the legs are on top");
  assert.equal(playerRasterCacheKey({ ...animation, ...selection, act: 0 }), "AM:NU:hth:lit,lit,lit:1:0.8,1.8,2.8:3:0");
  reads.length = 0;
  assert.equal(loadAmazonAnimation(read, 1, { headOnly: true }).components.size, 1);
  assert.equal(reads.length, 2);
});

test("decoded animations beyond the byte limit aren't kept", () => {
  const renderer = createPlayerRenderer(spriteArchive(FILES).read, canvasDocument, { decodeCacheByteLimit: 1 });
  renderer.draw(ground().ctx, 0, 0, ATTACKING);
  assert.equal(renderer.decodedModes, 0);
});
