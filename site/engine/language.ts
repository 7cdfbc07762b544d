/** The language of the game's files. Each has folders of its own for texts and lettered pictures, named by three letters. */

const textFile = (language: string, name: string) => `data\\local\\lng\\${language}\\${name}.tbl`;

/** The engine reads all of them when it is asked for its first text. */
export const TEXT_FILES = ["string", "expansionstring", "patchstring"].map((name) => textFile("eng", name));

/** The rows of the game menu. */
const LETTERED_PICTURES = ["options", "exit", "returntogame"].map((name) => `data\\local\\ui\\eng\\${name}.dc6`);

const LETTERS = [..."abcdefghijklmnopqrstuvwxyz"];

/** Whether the archives are those of an edition in another language, given which files they hold. */
export function isForeign(holds: (path: string) => boolean): boolean {
  if (TEXT_FILES.some(holds) && LETTERED_PICTURES.some(holds)) return false;
  const hasTexts = (language: string) => language !== "eng" && holds(textFile(language, "string"));
  // Archives keep no names, only hashes of them, so every name that a folder can have is tried.
  return LETTERS.some((a) => LETTERS.some((b) => LETTERS.some((c) => hasTexts(a + b + c))));
}

export const OTHER_LANGUAGE = "These files are in another language. The game needs those of its English edition.";
