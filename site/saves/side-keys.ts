/** Keys of the side records: the files that are stored next to the characters, in the same key space. */

const PREFIX = "_EWK_";

/** No character may have such a name: its record would replace a side record. */
export const isSideKey = (name: string): boolean => name.startsWith(PREFIX);

/** The stash pages that all characters share. */
export const SHARED_STASH_KEY = `${PREFIX}SharedStashSave.sss`;

/** The side records that each character has, by the endings of their keys. They are deleted with him. */
const ENDINGS = [".q9x", ".sss", ".ma0"] as const;
const keyOf = (name: string, ending: (typeof ENDINGS)[number]): string => `${PREFIX}${name}${ending}`;

export const stashPagesKey = (name: string): string => keyOf(name, ".q9x");
/** An older form of a character's stash pages, which is only read. */
export const olderStashPagesKey = (name: string): string => keyOf(name, ".sss");
export const automapAuxKey = (name: string): string => keyOf(name, ".ma0");

/** What is deleted with a character. The shared stash never is, whatever the character's name. */
export const sideKeysOf = (name: string): string[] =>
  ENDINGS.map((ending) => keyOf(name, ending)).filter((key) => key !== SHARED_STASH_KEY);
