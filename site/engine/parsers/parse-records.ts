/** Parses a list of records from the engine: back to back, with the count passed separately. */
import { type Fields, type RecordLayout, type RecordOf, viewOf } from "../../lib/record.ts";

/** Error messages for a list that can't be read; one invalid record fails the whole list. */
export interface ListFaults<T> {
  /** There aren't `count` whole records. */
  readonly truncated: string;
  /** A record has a wrong fixed field or fails `isValid`; its index is appended. */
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
