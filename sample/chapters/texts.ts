/** The game's string tables. */
import type { ArchiveName, Chapter } from "../files.ts";
import { STRING_TABLES } from "../texts/string-tables.ts";
import { type StringEntry, writeStrings } from "../writers/tables.ts";

const texts: Chapter = () => {
  const table = (archive: ArchiveName, name: string, entries: readonly StringEntry[]) => ({
    archive,
    path: `data\\local\\lng\\eng\\${name}.tbl`,
    bytes: writeStrings(entries),
  });
  return [
    table("q9data", "string", STRING_TABLES.base),
    table("patch_q9", "patchstring", STRING_TABLES.patch),
    table("q9exp", "expansionstring", STRING_TABLES.expansion),
  ];
};

export default texts;
