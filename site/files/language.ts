/** The language of the game's files. An edition in another one keeps its texts and lettered pictures in other folders. */

/** The engine reads all of them when it is asked for its first text. */
export const TEXT_FILES = ["string", "expansionstring", "patchstring"].map(
  (name) => `data\\local\\lng\\eng\\${name}.tbl`,
);

/** A row of the game menu. */
const LETTERED_PICTURE = "data\\local\\ui\\eng\\exit.dc6";

/** Whether the archives are those of the English edition, given which files they hold. */
export const isEnglish = (holds: (path: string) => boolean): boolean =>
  TEXT_FILES.some(holds) && holds(LETTERED_PICTURE);

export const OTHER_LANGUAGE = "These files are in another language. The game needs those of its English edition.";
