/**
 * The draw log: while the page global `__q9DrawList` holds a list, every sprite, letter and shape drawn
 * adds a record to it, in the terms of the game's own renderer, so that a frame can be compared with one
 * of the game draw by draw. Off in play.
 */

import type { Dc6Frame } from "../formats/dc6.ts";
import { getOrCreate } from "../lib/memo.ts";
import { gCelDraw } from "./graphics-trace.ts";

/** How a picture is laid over what is there: to a quarter and so on, added to it, multiplied with it, or in its place. */
export const DRAW_MODE = Object.freeze({
  quarter: 0,
  half: 1,
  threeQuarters: 2,
  add: 3,
  multiply: 4,
  opaque: 5,
  /** Opaque in brighter colours, as under the pointer. */
  highlighted: 7,
});

export interface DrawRecord {
  /** "cel", "celcolor" for one with a colour shift, the kind of a shape, or what other renderers add. */
  readonly op: string;
  /** The normalised archive path; for a shape its corners. */
  readonly path: string;
  /** The frame index; for a shape its colour. */
  readonly frame: number;
  /** The anchor: the left column is at x plus the frame's x offset, the bottom row at y plus its y offset. */
  readonly x: number;
  readonly y: number;
  /** `DRAW_MODE` */
  readonly mode: number;
  /** The colour shift of a "celcolor" draw. */
  readonly extra?: number;
  readonly w?: number;
  readonly h?: number;
  /** Of the frame's stored bytes; 0 where the log has none. */
  readonly hash: number;
}

/** How a sprite is drawn, as the log tells it. */
export interface DrawAs {
  readonly op?: string;
  readonly mode?: number;
  readonly extra?: number;
}

export interface Blits {
  readonly cels: readonly DrawRecord[];
  readonly glyphs: readonly DrawRecord[];
}

export const NO_BLITS: Blits = Object.freeze({ cels: [], glyphs: [] });

declare global {
  var __q9DrawList: DrawRecord[] | null | undefined;
}

export const drawListActive = (): boolean => Array.isArray(globalThis.__q9DrawList);

function append(record: DrawRecord): void {
  if (drawListActive()) globalThis.__q9DrawList?.push(record);
}

let collected: DrawRecord[] | null = null;

const isGlyph = ({ path }: DrawRecord) => path.includes("\\font\\");

/** Runs a draw and returns its result with the records of its cels and letters, whether the log is on or not. */
export function collectDraws<T>(draw: () => T): Blits & { readonly result: T } {
  const records: DrawRecord[] = [];
  collected = records;
  try {
    const result = draw();
    return { result, cels: records.filter((record) => !isGlyph(record)), glyphs: records.filter(isGlyph) };
  } finally {
    collected = null;
  }
}

/** The log's name for a sprite file, however its path is spelled. */
export const drawPath = (path: string): string =>
  path
    .replaceAll("/", "\\")
    .toLowerCase()
    .replace(/^data\\/, "")
    .replace(/\.dc[6c]$/, "");

const drawDccPath = (path: string): string => `dcc:${drawPath(path).replace(/^global\\/, "")}`;

/** FNV-1a, 32 bits. */
export function fnv1a(bytes: Uint8Array): number {
  let hash = 0x811c9dc5;
  for (let i = 0; i < bytes.length; i++) hash = Math.imul(hash ^ bytes[i]!, 0x01000193);
  return hash >>> 0;
}

const frameHashes = new WeakMap<object, number>();

function dc6FrameHash(frame: { readonly encoded?: Uint8Array | null }): number {
  const { encoded } = frame;
  return encoded ? getOrCreate(frameHashes, frame, () => fnv1a(encoded)) : 0;
}

/** The record of a frame drawn with its top left pixel at this point; logged only while the log is on. */
export function recordDc6(
  path: string,
  index: number,
  frame: Dc6Frame,
  left: number,
  top: number,
  drawAs?: DrawAs,
): DrawRecord;
export function recordDc6(
  path: string,
  index: number,
  frame: Dc6Frame | null | undefined,
  left: number,
  top: number,
  drawAs?: DrawAs,
): DrawRecord | null;
export function recordDc6(
  path: string,
  index: number,
  frame: Dc6Frame | null | undefined,
  left: number,
  top: number,
  { op = "cel", mode = DRAW_MODE.opaque, extra = 0 }: DrawAs = {},
): DrawRecord | null {
  if (!frame) return null;
  const record = {
    op,
    path: drawPath(path),
    frame: index,
    x: Math.round(left - frame.offsetX),
    y: Math.round(top + frame.height - 1 - frame.offsetY),
    mode,
    extra,
    w: frame.width,
    h: frame.height,
    // Only a reader of the log asks for it.
    get hash() {
      return dc6FrameHash(frame);
    },
  };
  append(record);
  collected?.push(record);
  gCelDraw(record.x, record.y, mode);
  return record;
}

/** A DCC frame has no offsets of its own, so the caller gives the anchor. */
export function recordDcc(
  path: string,
  index: number,
  anchorX: number,
  anchorY: number,
  { op = "cel", mode = DRAW_MODE.opaque }: DrawAs = {},
): void {
  if (!drawListActive()) return;
  append({
    op,
    path: drawDccPath(path),
    frame: index,
    x: Math.round(anchorX),
    y: Math.round(anchorY),
    mode,
    hash: 0,
  });
}

/** A shape between two corners in a palette colour. */
export function recordPrim(
  op: string,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  color: number,
  mode: number,
): void {
  if (!drawListActive()) return;
  append({ op, path: `${x1},${y1},${x2},${y2}`, frame: color, x: x1, y: y1, mode, hash: 0 });
}

/** A sprite of the world at its anchor, with whatever further fields its renderer reports. */
export function recordSprite(sprite: Omit<DrawRecord, "hash"> & Readonly<Record<string, unknown>>): void {
  if (drawListActive()) append({ ...sprite, x: Math.round(sprite.x), y: Math.round(sprite.y), hash: 0 });
}
