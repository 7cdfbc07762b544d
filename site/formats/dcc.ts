/** DCC animations: one layer of a unit, in up to 64 directions that decode one by one. */
import { list, record, u8, u32, viewOf } from "../lib/record.ts";
import { type DccDirection, decodeDccDirection } from "./dcc-direction.ts";

export interface Dcc {
  readonly version: number;
  readonly directions: number;
  readonly framesPerDirection: number;
  readonly totalSizeCoded: number;
  /** Null for each direction that was not asked for. */
  readonly directionRecords: readonly (DccDirection | null)[];
}

/**
 * The fields are packed without gaps, so the four-byte ones start at odd offsets and could not be
 * read through a `Uint32Array` on the same buffer.
 */
const DCC_HEADER = record(15, {
  signature: u8(0),
  version: u8(1),
  directions: u8(2),
  framesPerDirection: u32(3),
  sanity: u32(7),
  totalSizeCoded: u32(11),
});
const DCC_SIGNATURE = 0x74;
/**
 * The 15-byte header and a single four-byte direction offset.
 */
const MIN_DCC_BYTES = 19;

/** Decodes the named directions, or all of them. */
export function decodeDcc(input: Uint8Array, options?: { readonly directions?: readonly number[] | null }): Dcc {
  if (!(input instanceof Uint8Array)) throw new TypeError("DCC input must be bytes");
  if (input.length < MIN_DCC_BYTES) throw new RangeError("truncated DCC header");
  const view = viewOf(input);
  // `signature` and `sanity` are only checked; taking them out here leaves in `header` just the
  // fields that go into the result.
  const { signature, sanity, ...header } = DCC_HEADER.read(view);
  const { directions, framesPerDirection } = header;
  if (signature !== DCC_SIGNATURE) throw new RangeError(`invalid DCC signature 0x${signature.toString(16)}`);
  if (sanity !== 1) throw new RangeError(`invalid DCC sanity value ${sanity}`);
  if (directions === 0 || directions > 64 || framesPerDirection === 0 || framesPerDirection > 256) {
    throw new RangeError(`invalid DCC frame grid ${directions}x${framesPerDirection}`);
  }

  const tableEnd = DCC_HEADER.size + directions * 4;
  if (tableEnd > input.length) throw new RangeError("truncated DCC direction table");
  const offsets = list(0, directions, u32).get(view, DCC_HEADER.size);
  offsets.forEach((offset, d) => {
    if (offset < tableEnd || offset >= input.length)
      throw new RangeError(`invalid DCC direction ${d} offset ${offset}`);
    // A direction ends where the next one begins, so equal or falling offsets would leave it
    // without bytes.
    if (d > 0 && offset <= offsets[d - 1]!) throw new RangeError("DCC direction offsets are not strictly increasing");
  });

  // Null and a missing option both mean all directions. An empty list means none, and the records
  // are then all null.
  const wanted = options?.directions ?? [...offsets.keys()];
  for (const direction of wanted) {
    if (Number.isInteger(direction) && direction >= 0 && direction < directions) continue;
    throw new RangeError(`requested DCC direction ${direction} is outside 0..${directions - 1}`);
  }
  // Places in the result match direction numbers: asking for 1 out of three gives null, a record,
  // null. The last direction has no next offset and ends with the file.
  const directionRecords = offsets.map((offset, d) =>
    wanted.includes(d)
      ? decodeDccDirection(input, offset, offsets[d + 1] ?? input.length, framesPerDirection, d)
      : null,
  );
  return { ...header, directionRecords };
}
