/** Reads records at addresses that the engine returns. They are copied out before the next call can move them. */
import type { Fields, RecordLayout, RecordOf } from "../lib/record.ts";
import type { Engine } from "./engine.ts";

/** Null for address 0, and for a record of another version or size than its layout fixes. */
export function recordAt<F extends Fields>(
  engine: Engine,
  layout: RecordLayout<F>,
  address: number,
): RecordOf<RecordLayout<F>> | null {
  if (address === 0) return null;
  const view = engine.view(address, layout.size);
  return layout.matches(view) ? layout.read(view) : null;
}

export function recordsAt<F extends Fields>(
  engine: Engine,
  layout: RecordLayout<F>,
  address: number,
  count: number,
): RecordOf<RecordLayout<F>>[] {
  const view = engine.view(address, count * layout.size);
  return Array.from({ length: count }, (_, i) => layout.read(view, i * layout.size));
}
