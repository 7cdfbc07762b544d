/** The language of the game's files. An edition in another one keeps its texts and lettered pictures in other folders. */

/** The engine reads all of them when it is asked for its first text. */
export const TEXT_FILES = ["string", "expansionstring", "patchstring"].map(
  (name) => `data\\local\\lng\\eng\\${name}.tbl`,
);

/** The rows of the game menu. */
const LETTERED_PICTURES = ["options", "exit", "returntogame"].map((name) => `data\\local\\ui\\eng\\${name}.dc6`);

/** Whether the archives are those of the English edition, given which files they hold. */
export const isEnglish = (holds: (path: string) => boolean): boolean =>
  TEXT_FILES.some(holds) && LETTERED_PICTURES.some(holds);

export const OTHER_LANGUAGE = "These files are in another language. The game needs those of its English edition.";
