/** The names of heroes, accounts, games and chat channels, which page, engine and service check alike. */

/** Longest name: its field in packets and files has room for one NUL more. */
export const MAX_NAME_LENGTH = 15;
/** Longest description of a game. */
export const MAX_DESCRIPTION_LENGTH = 31;
export const MAX_CHANNEL_LENGTH = 31;

/** Letters with at most one "-" or "_" between them. */
const HERO_NAME = /^[A-Za-z]+(?:[-_][A-Za-z]+)?$/;

export const isHeroName = (name: string): boolean =>
  name.length >= 2 && name.length <= MAX_NAME_LENGTH && HERO_NAME.test(name);

/** Upper and lower case make no difference between two heroes or accounts. */
export const sameName = (a: string | false | undefined, b: string): boolean =>
  typeof a === "string" && a.toLowerCase() === b.toLowerCase();
