/** Reads records at addresses that the engine returns. They are copied out before the next call can move them. */
import type { Fields, RecordLayout, RecordOf } from "../lib/record.ts";
import type { Engine } from "./engine.ts";

/** Null for a record of another version or size than its layout fixes. */
export const matchingRecord = <F extends Fields>(
  layout: RecordLayout<F>,
  view: DataView,
): RecordOf<RecordLayout<F>> | null => (layout.matches(view) ? layout.read(view) : null);

/** The same for a record of the engine's; null also for address 0. */
export function recordAt<F extends Fields>(
  engine: Engine,
  layout: RecordLayout<F>,
  address: number,
): RecordOf<RecordLayout<F>> | null {
  return address === 0 ? null : matchingRecord(layout, engine.view(address, layout.size));
}

/** A negative count, by which an export refuses, is none. */
export function recordsAt<F extends Fields>(
  engine: Engine,
  layout: RecordLayout<F>,
  address: number,
  count: number,
): RecordOf<RecordLayout<F>>[] {
  const length = Math.max(0, count);
  const view = engine.view(address, length * layout.size);
  return Array.from({ length }, (_, i) => layout.read(view, i * layout.size));
}

/** The record that an export writes to `out`; null when it returns 0. */
export const writtenRecord = <F extends Fields>(
  engine: Engine,
  layout: RecordLayout<F>,
  write: (out: bigint) => number,
): RecordOf<RecordLayout<F>> | null =>
  engine.withScratch(layout.size, (out) => (write(BigInt(out)) === 0 ? null : recordAt(engine, layout, out)));
