/**
 * The game's texts. Three tables lie over each other: the base game's, the patch's and the
 * expansion's, told apart by their range of indices; a key is looked up in the patch first.
 */

export interface Strings {
  /** "" where the tables have none. */
  byIndex(index: number): string;
  byKey(key: string): string;
  /** The index of an unknown key belongs to an empty text. */
  indexOf(key: string): number;
}

const UNKNOWN_KEY = 5382;
/** Strings that have a key but no index in their file are numbered from here on. */
const FIRST_FREE_INDEX = 6000;
/** Later ones win over earlier ones. */
const FILES_BY_RANK = ["string.tbl", "expansionstring.tbl", "patchstring.tbl"];

const ESCAPES: Readonly<Record<string, string>> = { "\\n": "\n", "\\t": "\t", "\\\\": "\\" };

export function loadStrings(read: (file: string) => Uint8Array | undefined): Strings {
  const texts = new Map<number, string>();
  const indices = new Map<string, number>();
  let nextFree = FIRST_FREE_INDEX;

  for (const file of FILES_BY_RANK) {
    for (const line of new TextDecoder().decode(read(file)).split(/\r?\n/)) {
      const [index, key, text] = line.split("\t");
      if (text === undefined) continue;
      const place = index ? Number(index) : nextFree++;
      texts.set(
        place,
        text.replace(/\\[nt\\]/g, (sign) => ESCAPES[sign] as string),
      );
      if (key) indices.set(key, place);
    }
  }

  const byIndex = (index: number) => texts.get(index) ?? "";
  const indexOf = (key: string) => indices.get(key) ?? UNKNOWN_KEY;
  return { byIndex, indexOf, byKey: (key) => byIndex(indexOf(key)) };
}
