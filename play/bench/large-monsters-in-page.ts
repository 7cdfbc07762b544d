/** The half of the benchmarks `large-files.ts` that runs in the browser: the page's renderer, on generated art. */
import { paint, picture } from "../../sample/art/picture.ts";
import { byteWriter } from "../../sample/writers/bytes.ts";
import { writeDcc } from "../../sample/writers/dcc.ts";
import { PL2_BYTES } from "../../site/formats/pl2.ts";
import { mayLoadSprite } from "../../site/shell/display/sprite-budget.ts";
import { COMPONENT } from "../../site/world/sprites/layered-animation.ts";
import type { DrawnMonster } from "../../site/world/sprites/monster/monster-animation.ts";
import { createMonsterRenderer } from "../../site/world/sprites/monster/monster-renderer.ts";

declare global {
  interface Window {
    /** Lets a pack of 12 kinds walk about the view, and returns the milliseconds of each frame. */
    benchPack(): Promise<readonly number[]>;
    /** Draws every monster of a game, as a hero meets them in an evening. */
    benchAllMonsters(): Promise<void>;
  }
}

const KINDS = 735;
const DIRECTIONS = 16;
const FRAMES = 10;
const FACINGS = 64;
const MODES = { neutral: 1, walk: 2, attack: 4 };

const SIZE = 40;
/** Each layer lies somewhere else on the body, so that the whole is some 90 pixels high. */
const layerFile = (layer: number) =>
  writeDcc(
    Array.from({ length: DIRECTIONS }, (_, direction) =>
      Array.from({ length: FRAMES }, (_, frame) =>
        paint(picture(SIZE, SIZE, (layer % 4) * 8 - 36, -(layer >> 2) * 14), (x, y) =>
          Math.hypot(x - SIZE / 2, y - SIZE / 2) < SIZE / 2
            ? 16 + (((x >> 2) * (layer + 3) + (y >> 2) * (frame + direction)) % 200)
            : 0,
        ),
      ),
    ),
  );

const layers = new Map(COMPONENT.map((component, i) => [component, layerFile(i)]));

/** The sample's writer of layouts knows only the layers that the sample has. */
function writeLayout(): Uint8Array {
  const numbers = [...COMPONENT.keys()];
  const out = byteWriter().u8(numbers.length, FRAMES, DIRECTIONS).zeros(21).u8(255).zeros(3);
  for (const component of numbers) out.u8(component, 1, 1, 0, 0).text("HTH\0");
  out.zeros(FRAMES);
  for (let i = 0; i < DIRECTIONS * FRAMES; i++) out.append(numbers);
  return out.done();
}
const layout = writeLayout();
const palettes = { dat: new Uint8Array(768).map((_, at) => at / 3), pl2: new Uint8Array(PL2_BYTES) };

function read(path: string): Uint8Array {
  const name = path.toLowerCase();
  const file = name.endsWith(".cof")
    ? layout
    : name.endsWith(".dcc")
      ? layers.get(path.split("\\").at(-2)!)
      : palettes[name.endsWith("pl2") ? "pl2" : "dat"];
  if (!file) throw new Error(`no file ${path}`);
  return file.slice();
}

const monster = (id: number, kind: number, mode: number, direction: number, frame: number): DrawnMonster => ({
  id,
  classId: kind,
  code: kind.toString(36).padStart(3, "m"),
  mode,
  direction,
  components: COMPONENT.map(() => "LIT"),
  framePrecise: (frame % FRAMES) << 8,
  frameCountPrecise: FRAMES << 8,
  animSpeed: 256,
  hasAnimSequence: false,
  seqMode: 0,
  supportsDeadMode: true,
});

const loop = { liveFrame: true, spriteLoadUntil: 0 };
const page = { automated: false, now: () => performance.now() };
const mayLoad = () => mayLoadSprite({ loop, page } as Parameters<typeof mayLoadSprite>[0]);
const renderer = createMonsterRenderer(read, document, { shadow: true, mayLoad });
const canvas = Object.assign(document.createElement("canvas"), { width: 800, height: 600 });
const ctx = canvas.getContext("2d", { willReadFrequently: true })!;

/** Returns the milliseconds that it took. */
async function drawFrame(monsters: readonly DrawnMonster[]): Promise<number> {
  await new Promise(requestAnimationFrame);
  const start = performance.now();
  loop.spriteLoadUntil = 0;
  monsters.forEach((actor, i) => {
    const drawn = renderer.draw(ctx, 50 + (i % 10) * 75, 100 + Math.floor(i / 10) * 80, actor, 1);
    if (drawn) renderer.warm(actor);
  });
  ctx.getImageData(0, 0, 1, 1);
  return performance.now() - start;
}

const PACK = 60;
const PACK_KINDS = 12;
const PACK_FRAMES = 240;
/** Each of them takes another way this often, some after the others. */
const FRAMES_PER_TURN = 45;

window.benchPack = async () => {
  const times: number[] = [];
  for (let frame = 0; frame < PACK_FRAMES; frame++) {
    const pack = Array.from({ length: PACK }, (_, id) => {
      const turn = Math.floor((frame + id * 7) / FRAMES_PER_TURN);
      const mode = [MODES.walk, MODES.attack, MODES.walk, MODES.neutral][(turn + id) % 4]!;
      return monster(id, id % PACK_KINDS, mode, (id * 13 + turn * 11) % FACINGS, (frame + id) >> 2);
    });
    times.push(await drawFrame(pack));
  }
  return times;
};

window.benchAllMonsters = async () => {
  loop.liveFrame = false;
  for (let kind = 0; kind < KINDS; kind++) {
    await new Promise((resolve) => setTimeout(resolve));
    for (let frame = 0; frame < FRAMES; frame++) {
      for (const facing of [0, 20]) {
        renderer.draw(ctx, 400, 300, monster(kind, kind, MODES.walk, (kind * 7 + facing) % FACINGS, frame), 1);
      }
    }
  }
};
