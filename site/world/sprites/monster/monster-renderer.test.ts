import assert from "node:assert/strict";
import { test } from "node:test";
import { writeDc6 } from "../../../../sample/writers/dc6.ts";
import { MONSTER_MODE } from "../../../engine/values.ts";
import { noteArrival, noteUnreachableFile } from "../../../lib/memo.ts";
import { canvasDocument } from "../../../lib/testing/canvas.ts";
import { cof, dcc, GLOWING_HEAD, GROUND, ground, spriteArchive, squares } from "../testing/sprite-files.ts";
import { createFacingWarmUp } from "./facing-warm-up.ts";
import { type DrawnMonster, loadMonsterAnimation } from "./monster-animation.ts";
import { monsterFrame } from "./monster-frame.ts";
import { createMonsterRenderer } from "./monster-renderer.ts";

const FILES = {
  "MONSTERS/zz/COF/zzNU2HS.COF": cof(8, "TR", GLOWING_HEAD, "LG"),
  "MONSTERS/zz/TR/zzTRLITNUHTH.DC6": writeDc6(squares(4, 8)),
  "MONSTERS/zz/HD/zzHDLITNUHTH.DCC": dcc(10, 1, 2),
  "MONSTERS/zz/LG/zzLGLITNUHTH.DCC": dcc(10).subarray(0, 30),
  "MONSTERS/zz/COF/zzDDHTH.COF": cof(1, "TR"),
  "MONSTERS/zz/TR/zzTRLITDDHTH.DCC": dcc(50),
};

const monster = (fields: Partial<DrawnMonster> = {}): DrawnMonster => ({
  id: 1,
  classId: 5,
  code: "zz",
  mode: 1,
  direction: 0,
  components: ["LIT", "LIT", "LIT"],
  framePrecise: 0,
  frameCountPrecise: 1024,
  animSpeed: 512,
  hasAnimSequence: false,
  seqMode: 0,
  supportsDeadMode: true,
  ...fields,
});

test("the layout is searched under the weapon classes that the mode can have", () => {
  const cases: [Partial<DrawnMonster>, string][] = [
    [{ mode: 13 }, "GHHTH GH1HS GH1HT GH2HS GH2HT"],
    [{ mode: 13, cofPath: "DATA\\GLOBAL\\MONSTERS\\ZZ\\COF\\ZZGH1HS.COF" }, "GH1HS"],
    [{ mode: 0, baseWeaponClass: "1HS" }, "DTHTH"],
    [{ mode: 14, hasAnimSequence: true, seqMode: 4, baseWeaponClass: "BOW" }, "A1BOW"],
    [{ mode: 4, baseWeaponClass: "1hs" }, "A1HTH A11HS A11HT A12HS A12HT"],
  ];
  for (const [fields, names] of cases) {
    const { read, reads } = spriteArchive({});
    assert.throws(() => loadMonsterAnimation(read, monster(fields)), /no retail COF for monster zz/);
    assert.deepEqual(
      reads,
      names.split(" ").map((name) => `MONSTERS/zz/COF/zz${name}.COF`),
    );
  }
});

test("layers come from DCC or DC6 and blend as the layout says; a damaged one is left out", () => {
  const renderer = createMonsterRenderer(spriteArchive(FILES).read, canvasDocument);
  const cases = [
    // act, highlighted; then the torso, the head over it, the head over the ground
    [1, false, [20, 30, GROUND + 10]],
    [1, true, [34, 34 + 17, GROUND + 17]],
    [2, false, [20, 10, 10]],
  ] as const;
  for (const [act, highlight, pixels] of cases) {
    const { ctx, at } = ground();
    const result = renderer.draw(ctx, 10, 20, monster(), act, highlight);
    assert.deepEqual([at(10, 17), at(12, 20), at(15, 20)], pixels);
    assert.deepEqual(
      result?.drawnComponents.map(({ container }) => container),
      ["DC6", "DCC"],
    );
  }
});

test("a monster without art draws nothing and isn't searched for again", () => {
  const { read, reads } = spriteArchive(FILES);
  const renderer = createMonsterRenderer(read, canvasDocument);
  const draw = (fields: Partial<DrawnMonster>) => renderer.draw(ground().ctx, 0, 0, monster({ mode: 4, ...fields }), 1);
  assert.equal(draw({}), null);
  renderer.resetSession();
  assert.deepEqual([draw({}), reads.length, renderer.failures], [null, 5, 1]);
  assert.equal(draw({ cofPath: "x\\COF\\zzDDHTH.COF" })?.token, "DD");
});

test("without time to load, a new unit waits, another goes on as it was, and both rather show a near facing", () => {
  let hasTime = false;
  const renderer = createMonsterRenderer(spriteArchive(FILES).read, canvasDocument, { mayLoad: () => hasTime });
  const waits = (fields: Partial<DrawnMonster>) =>
    !renderer.draw(ground().ctx, 0, 0, monster(fields), 1) && renderer.deferred;
  assert.equal(waits({}), true);
  hasTime = true;
  assert.equal(waits({}), false);
  hasTime = false;
  const { ctx, at } = ground();
  const torso = (fields: Partial<DrawnMonster>) => renderer.draw(ctx, 10, 20, monster(fields), 1) && at(10, 17);
  const facingSouth = torso({});
  assert.equal(torso({ direction: 8 }), facingSouth, "there was no time to turn");
  hasTime = true;
  assert.notEqual(torso({ direction: 8 }), facingSouth);
  hasTime = false;
  assert.equal(waits({ id: 2, direction: 32 }), true);
  assert.equal(renderer.prepare(monster({ direction: 32 }), 1), 4);
  assert.equal(waits({ id: 2, direction: 32 }), false);
  assert.equal(waits({ id: 3, direction: 20 }), false);
  assert.equal(torso({ direction: 60 }), facingSouth);
  renderer.resetSession();
  assert.equal(waits({ direction: 48 }), true);
});

test("a monster without a picture for what it does now doesn't blink when a frame has no time to load", () => {
  let hasTime = true;
  const renderer = createMonsterRenderer(spriteArchive(FILES).read, canvasDocument, { mayLoad: () => hasTime });
  const isDrawn = (mode: number) => renderer.draw(ground().ctx, 0, 0, monster({ mode }), 1) !== null;
  assert.equal(isDrawn(MONSTER_MODE.NU), true);
  const frames = [true, false, true, false].map((has) => {
    hasTime = has;
    return isDrawn(MONSTER_MODE.A1);
  });
  assert.deepEqual(frames, [false, false, false, false]);
});

test("a monster stays as it was until the pictures of what it does now have come", () => {
  const { read } = spriteArchive({
    ...FILES,
    "MONSTERS/zz/COF/zzWLHTH.COF": cof(1, "TR", "LG"),
    "MONSTERS/zz/TR/zzTRLITWLHTH.DCC": dcc(60),
    "MONSTERS/zz/LG/zzLGLITWLHTH.DCC": dcc(90),
  });
  const onTheirWay = new Set(["COF", "LG"]);
  const readWhatIsHere = (path: string) => {
    const awaited = [...onTheirWay].find((part) => path.includes(`zz\\${part}\\zz`) && path.includes("WL"));
    if (!awaited) return read(path);
    noteUnreachableFile();
    throw new Error("on its way");
  };
  const renderer = createMonsterRenderer(readWhatIsHere, canvasDocument, { mayLoad: () => true });
  const shown = (mode: number, framePrecise: number) => {
    const drawn = renderer.draw(ground().ctx, 10, 20, monster({ mode, framePrecise }), 1);
    return drawn && `${drawn.token} ${drawn.frame}`;
  };
  assert.equal(shown(MONSTER_MODE.NU, 0x300), "NU 3");
  for (const part of onTheirWay) {
    assert.equal(shown(MONSTER_MODE.WL, 0), "NU 3");
    onTheirWay.delete(part);
    noteArrival();
  }
  assert.equal(shown(MONSTER_MODE.WL, 0x100), "WL 1");
});

test("an animation past its length holds its last frame", () => {
  assert.deepEqual(
    [0x800, 0, 0xa00].map((length) => monsterFrame(0x900, length, 8)),
    [7, 1, 1],
  );
});

test("a corpse plays once by the game's ticks, casts no shadow, and starts again on a new death", () => {
  const renderer = createMonsterRenderer(spriteArchive(FILES).read, canvasDocument, { shadow: true });
  const { ctx, at } = ground();
  const frames = (ticks: number[], fields: Partial<DrawnMonster>) =>
    ticks.map((gameFrame) => renderer.draw(ctx, 10, 20, monster({ mode: 12, gameFrame, ...fields }), 1)?.frame);
  assert.deepEqual(frames([5, 5, 6, 7, 90, 3], {}), [0, 0, 2, 2, 2, 0]);
  assert.deepEqual(frames([5, 6, 7, 8], { id: 2, supportsDeadMode: false }), [0, 2, 3, 3]);
  assert.deepEqual(frames([9, 10], { id: 2, modeEvents: [{ sequence: 1, toMode: 12 }] }), [0, 2]);
  assert.equal(at(9, 19), GROUND);
});

test("idle time decodes the two neighbouring facings of each new pose", () => {
  const callbacks: IdleRequestCallback[] = [];
  const requestIdleCallback = (callback: IdleRequestCallback) => callbacks.push(callback);
  Object.assign(globalThis, { requestIdleCallback, window: { navigator: { webdriver: false } } });
  const idle = (left: number) => callbacks.shift()?.({ didTimeout: false, timeRemaining: () => left });
  const facings: number[] = [];
  const { warm } = createFacingWarmUp(({ direction }) => facings.push(direction));
  for (const direction of [0, 0, 8]) warm(monster({ direction }));
  idle(2);
  assert.deepEqual(facings, []);
  idle(10);
  assert.deepEqual([facings, callbacks], [[4, 60, 12, 4], []]);
});
