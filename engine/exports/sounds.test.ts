import assert from "node:assert/strict";
import { test } from "node:test";
import type { ArgumentsOf } from "../../site/engine/exports/exports.ts";
import { AMBIENT_PAIR } from "../../site/engine/records/sounds.ts";
import { HIT_CLASS } from "../rules/house-rules.ts";
import { engineWithArchives } from "../testing/engine.ts";

const XL = "data\\global\\excel\\";
const { engine } = engineWithArchives({
  [`${XL}Levels.txt`]: "Id\tSoundEnv\tRain\r\n1\t1\t0\r\n2\t2\t1\r\n",
  [`${XL}SoundEnviron.txt`]:
    "Index\tDay Ambience\tNight Ambience\tEvent\tEvent Delay\r\n0\t0\t0\t0\t0\r\n1\t4\t5\t0\t0\r\n2\t4\t4\t3\t100\r\n",
  [`${XL}Sounds.txt`]: "Sound\r\nnone\r\nhit\r\nswing\r\nbird\r\nrain\r\nhusk_hurt\r\nhusk_step\r\nhero_death\r\n",
  [`${XL}monstats.txt`]: "Id\tstep\thurt\r\nhusk\thusk_step\thusk_hurt\r\n",
});

test("the hero's feet come down twice in a cycle, as evenly as whole ticks allow", () => {
  const gaps = (phase: number, step: number, half: number, count: number) => {
    const found: number[] = [];
    let at = phase;
    for (let since = 1; found.length < count; since++) {
      at = (at + step) % half;
      if (engine.call("q9_client_footstep_due", at, 2 * half, step, 2, 0, since, 0) === 0) continue;
      found.push(since);
      since = 0;
    }
    return found;
  };
  assert.deepEqual(gaps(1207, 320, 1536, 8), [6, 5, 4, 5, 5, 5, 5, 4]);
  assert.deepEqual(gaps(0, 151, 1024, 4), [7, 7, 6, 7]);
});

test("a monster steps twice while its walk runs once through", () => {
  const steps = Array.from({ length: 8 }, (_, tick) =>
    engine.call("q9_client_monster_footstep_row", 0, 2, tick * 256, 2048, 256, tick, 0, 1),
  );
  assert.deepEqual(steps.filter((row) => row === 6).length, 2);
  assert.equal(engine.call("q9_client_monster_footstep_row", 0, 1, 256, 2048, 256, 1, 0, 1), 0);
});

test("a struck monster gives the blow and its voice, an empty fist no swing, an arrow or a bolt only its own hit", () => {
  const cues = (...args: ArgumentsOf<"q9_client_unit_mode_sounds">) =>
    Array.from({ length: engine.call("q9_client_unit_mode_sounds", ...args) }, (_, i) => {
      const word = engine.call("q9_client_unit_mode_sound_at", i);
      return [word & 0xffff, word >>> 16];
    });
  assert.deepEqual(cues(1, 9, 0, 0, -1, 3, HIT_CLASS.blade, 0, 0, -1), [
    [1, 1],
    [5, 2],
  ]);
  for (const own of [HIT_CLASS.missile, HIT_CLASS.spell])
    assert.deepEqual(cues(1, 9, 0, 0, -1, 3, own, 0, 0, -1), [[5, 2]]);
  assert.deepEqual(cues(0, 1, 0, 0, -1, 0, 0, 0, 1, -1), [[7, 3]]);
  assert.deepEqual(cues(0, 1, 0, 0, -1, 7, 0, 1, 1, -1), [[2, 7]]);
  assert.deepEqual(cues(0, 1, 0, 0, -1, 7, 0, 0, 1, -1), []);
  assert.deepEqual(cues(1, 9, 0, 0, -1, 1, HIT_CLASS.blade, 0, 0, -1), []);
});

test("the area's environment gives its loops; rain rises, is told once and dies away", () => {
  const select = (level: number, period: number) =>
    [0, 1, 2, 3].map((field) => engine.call("q9_client_ambient_select", level, period, field));
  assert.deepEqual(
    [select(1, 0), select(1, 2), select(2, 0), select(9, 0)],
    [
      [1, 4, 0, 0],
      [1, 5, 0, 0],
      [2, 4, 3, 100],
      [-1, -1, -1, -1],
    ],
  );

  const takes = (count: number) =>
    engine.withScratch(64 * 8, (out) =>
      Array.from({ length: count }, () => {
        const pairs = engine.call("q9_ambient_take", BigInt(out), 64);
        return Array.from({ length: pairs }, (_, i) => AMBIENT_PAIR.read(engine.view(out, 512), i * 8));
      }).flat(),
    );
  engine.call("q9_ambient_level", 2);
  const heard = takes(400);
  assert.deepEqual(
    heard.filter(({ kind }) => kind === 1),
    [{ row: 4, kind: 1 }],
  );
  assert.ok(heard.some(({ row, kind }) => row === 3 && kind === 2));
  assert.equal(engine.call("q9_ambient_weather_level"), 255);
  engine.call("q9_ambient_level", 1);
  assert.deepEqual(takes(400), []);
  assert.equal(engine.call("q9_ambient_weather_level"), 0);

  engine.call("q9_ambient_level", 2);
  for (let tick = 0; tick < 6200; tick++) engine.call("q9_realm_client_motion_tick");
  takes(400);
  assert.equal(engine.call("q9_ambient_weather_level"), 0, "the first rain has passed");
});
