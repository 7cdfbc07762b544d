/** Keys of the side records: the files that are stored next to the characters, in the same key space. */

const PREFIX = "_EWK_";

/** No character may have such a name: its record would replace a side record. */
export const isSideKey = (name: string): boolean => name.startsWith(PREFIX);

/** The stash pages that all characters share. */
export const SHARED_STASH_KEY = `${PREFIX}SharedStashSave.sss`;
export const stashPagesKey = (name: string): string => `${PREFIX}${name}.q9x`;
/** An older form of a character's stash pages, which is only read. */
export const olderStashPagesKey = (name: string): string => `${PREFIX}${name}.sss`;
export const automapAuxKey = (name: string): string => `${PREFIX}${name}.ma0`;

/** The side records that are deleted with a character. The shared stash never is, whatever the character's name. */
export const sideKeysOf = (name: string): string[] =>
  [olderStashPagesKey(name), stashPagesKey(name), automapAuxKey(name)].filter((key) => key !== SHARED_STASH_KEY);
