/**
 * A film's file, which is read in order while it arrives. A few seconds of it are fetched ahead of the decoder, so a
 * film may be longer than the memory, and none of its reads waits for the network.
 */
import type { FetchRange, FileFetcher } from "../../files/file-fetcher.ts";
import type { MpqAssetReader, OpenAsset } from "../../files/mpq-assets.ts";
import { type BikHeader, parseBikHeader } from "../../formats/film/header.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { untilAnswered } from "../../lib/memo.ts";
import { clamp } from "../../lib/numbers.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";

export interface FilmSource {
  readonly read: ReadAsset & Partial<Pick<MpqAssetReader, "open">>;
  /** None where every file is at hand. */
  readonly fetcher?: FileFetcher | null;
}

export interface FilmFile {
  readonly header: BikHeader;
  readonly size: number;
  /** Reads it from the beginning, until the signal is aborted. */
  parts(signal: AbortSignal): FilmParts;
}

export interface FilmParts {
  /** The next bytes, once they are there. Rejects when nothing more arrives. */
  next(): Promise<Uint8Array>;
  /** Whether so much has arrived that the film can go on for a while, or all of it. */
  readonly hasReserve: boolean;
  /** Whether nothing more arrives. */
  readonly isLost: boolean;
}

const HEADER_BYTES = 44;
const PART_BYTES = 64 * 1024;
/** Several at once, or a distant host would leave the line idle between them. */
const PARTS_ON_THE_WAY = 4;
const SECONDS_AHEAD = 10;
const SECONDS_IN_RESERVE = 2;
/** 8 MB, half of what is kept of films. */
const MOST_PARTS_AHEAD = 128;

/** Longer than a host is often away for, and than it then takes to be found again. */
const TIMEOUT_MS = 20_000;
const CHECK_MS = 1000;

export async function openFilmFile(source: FilmSource, path: string, signal: AbortSignal): Promise<FilmFile> {
  const { read, fetcher } = source;
  // A file that no film archive holds is read without being fetched before.
  const ranges = fetcher && insist(signal, () => fetcher.byRange(path, signal));
  const fetchRange = (await untilArrived(signal, ranges)) ?? (async () => {});
  await untilArrived(
    signal,
    insist(signal, () => fetchRange(0, PART_BYTES, signal)),
  );
  const file = read.open?.(path);
  if (!file) return openWholeFile(source, path, signal);

  const { size } = file;
  const header = parseBikHeader(readOnce(file, Math.min(size, HEADER_BYTES)));
  const partsIn = (seconds: number) => {
    const bytesPerSecond = (size / header.numFrames) * (header.fpsDividend / header.fpsDivider);
    return clamp(Math.ceil((seconds * bytesPerSecond) / PART_BYTES) || 1, 1, MOST_PARTS_AHEAD);
  };
  return {
    header,
    size,
    parts(signal) {
      const file = read.open!(path)!;
      signal.addEventListener("abort", file.close);
      return arrivingParts({
        file,
        fetchRange,
        signal,
        ahead: partsIn(SECONDS_AHEAD),
        reserve: partsIn(SECONDS_IN_RESERVE),
      });
    },
  };
}

function readOnce(file: OpenAsset, count: number): Uint8Array {
  try {
    return file.read(count);
  } finally {
    file.close();
  }
}

/** For an engine that reads files whole. */
async function openWholeFile({ read, fetcher }: FilmSource, path: string, signal: AbortSignal): Promise<FilmFile> {
  await untilArrived(signal, fetcher?.([path]));
  const bytes = read(path);
  return {
    header: parseBikHeader(bytes),
    size: bytes.length,
    parts() {
      let taken = 0;
      const next = async () => bytes.slice(PART_BYTES * taken, PART_BYTES * ++taken);
      return { next, hasReserve: true, isLost: false };
    },
  };
}

interface ArrivingParts {
  readonly file: OpenAsset;
  readonly fetchRange: FetchRange;
  readonly signal: AbortSignal;
  /** How many parts are fetched ahead, and how many of them make a reserve. */
  readonly ahead: number;
  readonly reserve: number;
}

function arrivingParts({ file, fetchRange, signal, ahead, reserve }: ArrivingParts): FilmParts {
  const count = Math.ceil(file.size / PART_BYTES);
  let taken = 0;
  /** The parts that were asked for and not taken yet, in order, and how many of them are there. */
  const asked: Promise<unknown>[] = [];
  let arrived = 0;
  let isLost = false;
  const hasReserve = () => arrived >= Math.min(reserve, count - taken);

  function fetchAhead(): void {
    while (asked.length < Math.min(ahead, count - taken) && asked.length - arrived < PARTS_ON_THE_WAY) {
      const from = (taken + asked.length) * PART_BYTES;
      const to = Math.min(from + PART_BYTES, file.size);
      const request = insist(signal, () => fetchRange(from, to, signal));
      const part = untilArrived(signal, request, () => !hasReserve());
      asked.push(part);
      part.then(
        () => {
          arrived++;
          fetchAhead();
        },
        () => {
          // The first loss ends the decoder, which aborts the parts that are still on their way.
          isLost ||= !signal.aborted;
        },
      );
    }
  }

  fetchAhead();
  return {
    get hasReserve() {
      return hasReserve();
    },
    get isLost() {
      return isLost;
    },
    async next() {
      await asked[0];
      signal.throwIfAborted();
      const bytes = file.read(Math.min(PART_BYTES, file.size - taken * PART_BYTES));
      asked.shift();
      arrived--;
      taken++;
      fetchAhead();
      return bytes;
    },
  };
}

/** Repeats a request that fails, for as long as it is wanted. */
const insist = <T>(signal: AbortSignal, request: () => Promise<T>): Promise<T | undefined> =>
  untilAnswered(async () => (signal.aborted ? undefined : await request()));

/** Of all archives: a film that waits in line behind other downloads has not stalled. */
const bytesReceived = () => globalThis.__streamfsStats?.received ?? 0;

/** Rejects when the download is urgent and nothing has arrived for `TIMEOUT_MS`, or when nobody wants it. */
async function untilArrived<T>(
  signal: AbortSignal,
  download: Promise<T> | null | undefined,
  isUrgent: () => boolean = () => true,
): Promise<T | null | undefined> {
  let timer: ReturnType<typeof setInterval> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    let last = bytesReceived();
    // Counted in checks and not by the clock: while the page's thread is blocked, no progress can be reported.
    let idleMs = 0;
    timer = setInterval(() => {
      const received = bytesReceived();
      idleMs = received === last && isUrgent() ? idleMs + CHECK_MS : 0;
      last = received;
      if (idleMs >= TIMEOUT_MS) reject(new Error(`the film's archive made no progress for ${TIMEOUT_MS} ms`));
    }, CHECK_MS);
  });
  try {
    return await unlessAborted(signal, Promise.race([download, timeout]));
  } finally {
    clearInterval(timer);
  }
}
