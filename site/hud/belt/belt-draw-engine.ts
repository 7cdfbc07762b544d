/** Asks the engine what the belt draws: packs the belt's state into a block of words, and parses the answer. */
import type { Engine } from "../../engine/engine.ts";
import { BELT_BOXES, BELT_OP } from "../../engine/records/panels.ts";
import type { BeltBox } from "../../joined/tables/panels.ts";
import { FRAME_HEIGHT, FRAME_WIDTH } from "../../panel-basics/hud-origin.ts";

export interface BeltItem {
  /** The index of its box. */
  readonly gridX: number;
  /** The name of its picture; "" for none. */
  readonly invFile: string;
}

export interface BeltState {
  /** The worn belt's row of the belt table. */
  readonly record: number;
  readonly open: boolean;
  readonly boxes: readonly BeltBox[];
  readonly items: readonly BeltItem[];
  /** The names of the four columns' keys. */
  readonly keys: readonly (string | null)[];
}

/** A background stands on its point, an item's box hangs from it, and a text has its glyphs' bottom row there. */
export type BeltOp = { readonly x: number; readonly y: number } & (
  | { readonly op: "bg" }
  | { readonly op: "item"; readonly item: number }
  | { readonly op: "text"; readonly text: string; readonly color: number }
);

/** Returns null when there is nothing to draw. */
export type BeltDraw = (belt: BeltState) => BeltOp[] | null;

const MAX_BOXES = 16;
const KEY_WORDS = 16;
const INPUT_WORDS = 150;
const OP_WORDS = 1024;
const WORD = 4;
const RESOLUTION_800 = 1;

/** All boxes of a belt of the engine's own session, the bottom row first. */
export function readEngineBeltBoxes(engine: Engine, record: number): BeltBox[] {
  const { size } = BELT_BOXES;
  const read = engine.tryScratch(size, (out) => {
    const count = engine.call("q9_session_belt_boxes", record, RESOLUTION_800, BigInt(out), size / WORD);
    const { boxes } = BELT_BOXES.read(engine.view(out, size));
    return boxes
      .slice(0, Math.max(0, count))
      .map(([left = 0, right = 0, top = 0, bottom = 0]) => ({ left, right, top, bottom }));
  });
  return read ?? [];
}

function keyWords(name: string | null): number[] {
  const label = (name ?? "").slice(0, KEY_WORDS - 1);
  const units = Array.from({ length: KEY_WORDS - 1 }, (_, i) => label.charCodeAt(i) || 0);
  return [label.length || -1, ...units];
}

export function packBelt({ record, open, boxes, items, keys }: BeltState): Int32Array {
  const slots = items.slice(0, MAX_BOXES).map(({ gridX }) => gridX);
  return Int32Array.from([
    ...[FRAME_WIDTH, FRAME_HEIGHT, record, Number(open), boxes.length, slots.length],
    ...boxes.flatMap(({ left, right, top, bottom }) => [left, right, top, bottom]),
    ...slots,
    ...keys.flatMap(keyWords),
  ]);
}

export function parseBeltOps(words: Int32Array): BeltOp[] {
  const ops: BeltOp[] = [];
  let at = 0;
  const next = () => words[at++] ?? 0;
  while (at < words.length) {
    const kind = next();
    if (kind === BELT_OP.popup) ops.push({ op: "bg", x: next(), y: next() });
    else if (kind === BELT_OP.item) ops.push({ op: "item", item: next(), x: next(), y: next() });
    else if (kind === BELT_OP.label) {
      const [x, y, color, length] = [next(), next(), next(), Math.max(0, next())];
      ops.push({ op: "text", x, y, color, text: String.fromCharCode(...words.subarray(at, at + length)) });
      at += length;
    } else throw new Error(`belt op ${kind}`);
  }
  return ops;
}

/** `advances`: the label font's width of each code point. The engine memory taken here is kept for the page's life. */
export function createBeltDraw(engine: Engine, advances: Uint8Array): BeltDraw | null {
  if (!engine.has("q9_client_belt_draw")) return null;
  const input = engine.alloc(INPUT_WORDS * WORD);
  const out = engine.alloc(OP_WORDS * WORD);
  const table = engine.alloc(advances.length);
  engine.write(table, advances);

  return (belt) => {
    if (belt.boxes.length === 0 || belt.boxes.length > MAX_BOXES) return null;
    engine.write(input, new Uint8Array(packBelt(belt).buffer));
    const count = engine.call("q9_client_belt_draw", BigInt(input), BigInt(table), BigInt(out), OP_WORDS);
    return count < 0 ? null : parseBeltOps(new Int32Array(engine.copy(out, count * WORD).buffer));
  };
}
