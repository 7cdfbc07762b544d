/**
 * Reads and writes the two files of the Coffrel stash mod: the shared pages with their gold (.sss), and a character's
 * own pages (.q9x). A page's items stay an opaque section, in the form that the engine exports and inserts.
 */
import { joinBytes } from "../lib/record.ts";
import { fromLatin1, latin1 } from "../lib/tables.ts";

export const MAX_PAGES = 1000;
const MAX_NAME = 20;

export interface StashPage {
  /** "JM", a 16-bit item count, and the items. */
  readonly section: Uint8Array;
  /** The mod's own; they are only written back. */
  readonly flags: number;
  readonly name: string;
}

/** The page that was showing when a file was written. */
export interface LivePage {
  readonly page: number;
  readonly shared: boolean;
  /** With a shared page: the personal page that the character's file holds. Without it, that file holds the shared one. */
  readonly personal?: number;
}

/** Returns the length of the item at the offset, with the items in its sockets. */
export type ItemSize = (bytes: Uint8Array, offset: number) => number;

/** The file may well be sound: its pages can't be told apart without the game's item tables. */
export class ItemDecoderMissing extends Error {}

const textAt = (bytes: Uint8Array, at: number, length: number) => latin1(bytes.subarray(at, at + length));
const numberAt = (bytes: Uint8Array, at: number, length = 4) =>
  bytes.subarray(at, at + length).reduceRight((sum, byte) => sum * 256 + byte, 0);
const numberBytes = (value: number, length = 4) => Uint8Array.from({ length }, (_, i) => value >>> (8 * i));

const SECTION_HEADER = 4;
export const EMPTY_PAGE: StashPage = Object.freeze({ section: fromLatin1("JM\0\0"), flags: 0, name: "" });
export const coffrelCount = (section: Uint8Array): number => numberAt(section, 2, 2);

const SSS_TAG = "SSS\0";
const Q9X_TAG = "CSTM01";
/** The live page is marked in three bytes that the mod ignores: two 10-bit pages if paired, else one of 16 bits. */
const MARKER = { at: 7, length: 3, paired: 1 << 23, shared: 1 << 16, pageBits: 10, pageMask: 0x3ff } as const;

/** A hole in the list is an empty page. */
type Pages = readonly (StashPage | undefined)[];

export function pagesToSss(pages: Pages, gold: number, itemSize: ItemSize | null): Uint8Array {
  const version = gold === 0 ? [fromLatin1("01")] : [fromLatin1("02"), numberBytes(gold)];
  return joinBytes([fromLatin1(SSS_TAG), ...version, ...writePages(pages, itemSize)]);
}

export function sssToPages(bytes: Uint8Array, itemSize: ItemSize | null): { pages: StashPage[]; gold: number } {
  if (textAt(bytes, 0, 4) !== SSS_TAG) throw new Error("bad SSS header");
  const version = textAt(bytes, 4, 2);
  if (version === "01") return { pages: readPages(bytes, 6, itemSize), gold: 0 };
  if (version === "02") return { pages: readPages(bytes, 10, itemSize), gold: numberAt(bytes, 6) };
  throw new Error(`bad SSS version ${version}`);
}

export function pagesToQ9x(pages: Pages, { page, shared, personal }: LivePage, itemSize: ItemSize | null): Uint8Array {
  const plain = page | (shared ? MARKER.shared : 0);
  const marker = shared && personal !== undefined ? MARKER.paired | (page << MARKER.pageBits) | personal : plain;
  return joinBytes([fromLatin1(`${Q9X_TAG}\0`), numberBytes(marker, MARKER.length), ...writePages(pages, itemSize)]);
}

export function q9xToPages(bytes: Uint8Array, itemSize: ItemSize | null): { pages: StashPage[]; live: LivePage } {
  if (textAt(bytes, 0, Q9X_TAG.length) !== Q9X_TAG) throw new Error("bad Q9X header");
  const pages = readPages(bytes, MARKER.at + MARKER.length, itemSize);
  const marker = numberAt(bytes, MARKER.at, MARKER.length);
  // This file's page count says nothing about the shared pages.
  const capped = (page: number, shared: boolean) => Math.min(page, (shared ? MAX_PAGES : pages.length) - 1);
  if (marker & MARKER.paired) {
    const page = capped((marker >> MARKER.pageBits) & MARKER.pageMask, true);
    return { pages, live: { page, shared: true, personal: capped(marker & MARKER.pageMask, false) } };
  }
  const shared = (marker & MARKER.shared) !== 0;
  return { pages, live: { page: capped(marker & 0xffff, shared), shared } };
}

/** If any page's items can't be measured, each page is named "L" and its length, which any reader can split. */
function writePages(list: Pages, itemSize: ItemSize | null): Uint8Array[] {
  const pages = Array.from(list, (page) => page ?? EMPTY_PAGE);
  const measurable = pages.every((page) => page === EMPTY_PAGE || isMeasurable(page.section, itemSize));
  const records = pages.flatMap(({ section, flags, name }) =>
    measurable
      ? [fromLatin1("ST"), numberBytes(flags), fromLatin1(`${name.slice(0, MAX_NAME)}\0`), section]
      : [fromLatin1(`STL${section.length}\0`), section],
  );
  return [numberBytes(pages.length), ...records];
}

function isMeasurable(section: Uint8Array, itemSize: ItemSize | null): boolean {
  try {
    return sectionEnd(section, 0, itemSize) === section.length;
  } catch {
    return false;
  }
}

function sectionEnd(bytes: Uint8Array, start: number, itemSize: ItemSize | null): number {
  if (!itemSize) throw new ItemDecoderMissing("item decoder required for a Coffrel page");
  let end = start + SECTION_HEADER;
  for (let left = coffrelCount(bytes.subarray(start)); left > 0; left--) {
    const size = itemSize(bytes, end);
    if (size <= 0) throw new Error("bad item");
    end += size;
  }
  if (end > bytes.length) throw new Error("bad item");
  return end;
}

function readPages(bytes: Uint8Array, countAt: number, itemSize: ItemSize | null): StashPage[] {
  const count = numberAt(bytes, countAt);
  if (count < 1 || count > MAX_PAGES) throw new Error("bad page count");
  let at = countAt + 4;
  return Array.from({ length: count }, () => {
    const { end, ...page } = readPage(bytes, at, itemSize);
    at = end;
    return page;
  });
}

function readPage(bytes: Uint8Array, at: number, itemSize: ItemSize | null): StashPage & { end: number } {
  const holds = (tag: string, offset: number) => textAt(bytes, offset, tag.length) === tag;
  function afterZero(from: number): number {
    const zero = bytes.indexOf(0, from);
    if (zero < 0) throw new Error("unterminated page name");
    return zero + 1;
  }

  if (!holds("ST", at)) throw new Error("bad ST tag");
  // In the mod's older files the name follows the tag at once.
  const flagBytes = holds("JM", afterZero(at + 2)) ? 0 : 4;
  const flags = numberAt(bytes, at + 2, flagBytes);
  const nameAt = at + 2 + flagBytes;
  const start = afterZero(nameAt);
  const name = textAt(bytes, nameAt, start - 1 - nameAt);
  if (!holds("JM", start)) throw new Error("bad JM tag");

  const statedEnd = start + Number(/^L(\d+)$/.exec(name)?.[1] ?? 0);
  const isStated = statedEnd >= start + SECTION_HEADER && (statedEnd === bytes.length || holds("ST", statedEnd));
  const end = isStated ? statedEnd : sectionEnd(bytes, start, itemSize);
  return { section: bytes.slice(start, end), flags, name: isStated ? "" : name, end };
}
