/** The beginning of a film's file: what it shows, its tracks of sound, and where each frame lies. */
import { list, type RecordOf, record, text, u8, u16, u32, viewOf } from "../../lib/record.ts";
import type { PictureFormat } from "./picture.ts";
import type { SoundFormat } from "./sound.ts";

const BIK_HEADER = record(44, {
  magic: text(0, 4),
  revision: u8(3),
  totalSize: u32(4),
  numFrames: u32(8),
  width: u32(20),
  height: u32(24),
  fpsDividend: u32(28),
  fpsDivider: u32(32),
  flags: u32(36),
  numAudioTracks: u32(40),
});
export type BikHeader = RecordOf<typeof BIK_HEADER>;

export function parseBikHeader(bytes: Uint8Array): BikHeader {
  const magic = String.fromCharCode(...bytes.subarray(0, 4));
  if (!magic.startsWith("BIK")) throw new Error(`not a Bink file: ${JSON.stringify(magic)}`);
  return BIK_HEADER.read(viewOf(bytes));
}

export interface FilmLayout {
  readonly picture: PictureFormat;
  readonly tracks: readonly SoundFormat[];
  /** Where each frame begins in the file, and where the last one ends. */
  readonly starts: readonly number[];
}

const TRACK = record(4, { sampleRate: u16(0), flags: u16(2) });

const VERSIONS = ["f", "g", "h", "i", "k"];
const HAS_ALPHA = 1 << 20;
const IS_COSINE = 1 << 12;
const IS_STEREO = 1 << 13;

/** More than any film needs. A damaged one could fill the memory. */
const MAX_PIXELS = 2 ** 23;
const MAX_FRAMES = 1_000_000;
const MAX_TRACKS = 32;

/** A film's file, or what is read like one. It is read from front to back. */
export interface FilmBytes {
  readonly size: number;
  slice(from?: number, to?: number): { arrayBuffer(): Promise<ArrayBuffer> };
}

/** Null for a film of another version than the decoder knows. */
export async function readFilmLayout(file: FilmBytes): Promise<FilmLayout | null> {
  const read = async (from: number, size: number) => {
    if (from + size > file.size) throw new RangeError("truncated film header");
    return new DataView(await file.slice(from, from + size).arrayBuffer());
  };
  const { magic, width, height, numFrames, numAudioTracks, flags } = parseBikHeader(
    new Uint8Array(await file.slice(0, BIK_HEADER.size).arrayBuffer()),
  );
  const version = magic.slice(3);
  if (!VERSIONS.includes(version)) return null;
  if (width === 0 || height === 0 || width * height > MAX_PIXELS) {
    throw new RangeError(`invalid film size ${width}x${height}`);
  }
  if (numFrames === 0 || numFrames > MAX_FRAMES) throw new RangeError(`invalid film of ${numFrames} frames`);
  if (numAudioTracks > MAX_TRACKS) throw new RangeError(`invalid film with ${numAudioTracks} tracks`);

  // Each track has three numbers, of which the second describes it.
  const tracksAt = BIK_HEADER.size + (version === "k" ? 4 : 0) + 4 * numAudioTracks;
  const startsAt = tracksAt + 8 * numAudioTracks;
  const tables = await read(tracksAt, startsAt + 4 * (numFrames + 1) - tracksAt);
  const tracks = Array.from({ length: numAudioTracks }, (_, i) => {
    const { sampleRate, flags } = TRACK.read(tables, i * TRACK.size);
    if (sampleRate === 0) throw new RangeError(`the film's track ${i} has no sample rate`);
    return { sampleRate, channels: flags & IS_STEREO ? 2 : 1, isCosine: (flags & IS_COSINE) !== 0 };
  });
  const starts = list(0, numFrames + 1, u32)
    .get(tables, startsAt - tracksAt)
    // The lowest bit marks key frames.
    .map((start) => start - (start % 2));
  starts.forEach((start, i) => {
    const isInside = start >= (i === 0 ? startsAt + 4 * starts.length : starts[i - 1]! + 1) && start <= file.size;
    if (!isInside) throw new RangeError(`invalid film frame ${i} at ${start}`);
  });
  return { picture: { version, width, height, hasAlpha: (flags & HAS_ALPHA) !== 0 }, tracks, starts };
}
