/** Where a new character's game begins, and the worlds that automation can pick from a file. */
import { fixed, type RecordOf, record, u8, u16, u32, viewOf } from "../lib/record.ts";

const CORPUS = record(24, { kind: fixed(u32(8), 4), recordSize: fixed(u32(12), 20), count: u32(16) });
const FIXTURE = record(20, { seed: u32(0), difficulty: u8(4), act0: u8(5), level: u16(6) });

export type SessionFixture = Readonly<RecordOf<typeof FIXTURE>> & { readonly label?: string };

const start = (act0: number, level: number, label?: string): SessionFixture =>
  Object.freeze({ seed: 1, difficulty: 0, act0, level, ...(label !== undefined && { label }) });

/** Every new game is made from the first one, with a seed of its own. */
export const DEFAULT_SESSION_FIXTURES: readonly SessionFixture[] = Object.freeze([
  start(0, 1),
  start(1, 40),
  start(2, 76),
  start(3, 106),
  start(4, 112),
  start(0, 37, "Act I · Morvaine's Lair"),
  start(0, 28, "Act I · Barracks"),
  start(0, 27, "Act I · Outer Cloister"),
]);

/** Reads a corpus file; its records lie back to back behind the head. The page doesn't call it. */
export function parseMonspawnFixtures(corpus: ArrayBuffer | ArrayBufferView): SessionFixture[] {
  const view = corpus instanceof ArrayBuffer ? new DataView(corpus) : viewOf(corpus);
  const count = CORPUS.matches(view) ? CORPUS.read(view).count : 0;
  if (count === 0) throw new Error("invalid monspawn vector corpus");
  if (CORPUS.size + count * FIXTURE.size > view.byteLength) throw new Error("truncated monspawn vector corpus");
  return Array.from({ length: count }, (_, i) => FIXTURE.read(view, CORPUS.size + i * FIXTURE.size));
}

/** The page doesn't call it. */
export const parseMonspawnFixture = (corpus: ArrayBuffer | ArrayBufferView): SessionFixture =>
  parseMonspawnFixtures(corpus)[0]!;
