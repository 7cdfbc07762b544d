/** The game's string tables and its credits. */

import type { Role } from "../../site/files/archive-roles.ts";
import type { SampleFile } from "../files.ts";
import { CREDITS } from "../texts/credits.ts";
import { STRING_TABLES } from "../texts/string-tables.ts";
import { type StringEntry, writeStrings } from "../writers/tables.ts";

/** Two bytes a letter, the byte order mark first. */
const wideText = (text: string) =>
  Uint8Array.from(Buffer.from(`\ufeff${text.replaceAll("\n", "\r\n")}\r\n`, "utf16le"));

export default function texts(): SampleFile[] {
  // Takes entries that are not yet encoded; the name goes in without its extension, which is added
  // here.
  const table = (archive: Role, name: string, entries: readonly StringEntry[]) => ({
    archive,
    path: `data\\local\\lng\\eng\\${name}.tbl`,
    bytes: writeStrings(entries),
  });
  // Base, patch and expansion strings go to separate archives under separate names. The credits
  // are no string table: they skip writeStrings and are stored as UTF-16 text with Windows line
  // ends.
  return [
    table("q9data", "string", STRING_TABLES.base),
    table("patch_q9", "patchstring", STRING_TABLES.patch),
    table("q9exp", "expansionstring", STRING_TABLES.expansion),
    { archive: "q9exp", path: "data\\local\\ui\\eng\\ExpansionCredits.txt", bytes: wideText(CREDITS) },
  ];
}
