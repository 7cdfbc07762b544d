/** Reads a list of records as the engine hands it over: back to back, with their number said apart. */
import { type Fields, type RecordLayout, type RecordOf, viewOf } from "../../lib/record.ts";

/** What is said of a list that can't be read; one wrong record spoils the whole list. */
export interface ListFaults<T> {
  /** There aren't `count` whole records. */
  readonly truncated: string;
  /** A record isn't as its layout fixes it, or not as `isValid` wants it; its place follows. */
  readonly invalid?: string;
  readonly isValid?: (record: T) => boolean;
}

export function parseRecords<F extends Fields>(
  layout: RecordLayout<F>,
  bytes: ArrayBufferView,
  count: number,
  { truncated, invalid = truncated, isValid = () => true }: ListFaults<RecordOf<RecordLayout<F>>>,
): RecordOf<RecordLayout<F>>[] {
  if (!Number.isSafeInteger(count) || count < 0 || bytes.byteLength < count * layout.size) {
    throw new RangeError(truncated);
  }
  const view = viewOf(bytes);
  return Array.from({ length: count }, (_, place) => {
    const record = layout.read(view, place * layout.size);
    if (!layout.matches(view, place * layout.size) || !isValid(record)) throw new Error(`${invalid} ${place}`);
    return record;
  });
}
