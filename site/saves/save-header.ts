/** The listing fields at the head of a character file. The rest of the file belongs to the engine. */
import { heroKind, SAVE_FILE_HEADER } from "../engine/records/engine-files.ts";
import { MOST_BYTES } from "../engine/records/limits.ts";
import { CLASS_NAMES } from "../engine/values.ts";
import { viewOf } from "../lib/record.ts";

const { fields } = SAVE_FILE_HEADER;

/** The signature of a character file. The page doesn't use it: the record checks it. */
export const Q9S_MAGIC = fields.signature.fixed;
/** A shorter file is no character file. */
export const MIN_SAVE_BYTES = 0x30;
/** The engine writes no longer one, so a character who came from one could never be saved. */
export const MAX_SAVE_BYTES = MOST_BYTES.q9_session_save_q9s;

const DIFFICULTY_ENTERED = 0x80;
const ACT_BITS = 0x07;
const LAST_ACT = 4;

export type SaveHeader = NonNullable<ReturnType<typeof readSaveHeader>>;

/** Returns null for anything that is not a character file. Never throws. */
export function readSaveHeader(bytes: unknown) {
  if (!(bytes instanceof Uint8Array) || bytes.length < MIN_SAVE_BYTES) return null;
  // Fields beyond the end of a short file read as 0.
  const padded = new Uint8Array(SAVE_FILE_HEADER.size);
  padded.set(bytes.subarray(0, padded.length));
  const view = viewOf(padded);
  if (!SAVE_FILE_HEADER.matches(view)) return null;

  const { name, version, fileSize, checksum, flags, playerClass, level, appearance, appearanceColours, difficulties } =
    SAVE_FILE_HEADER.read(view);
  const entered = difficulties.findLastIndex((byte) => byte & DIFFICULTY_ENTERED);
  const hasAppearance = bytes.length >= fields.difficulties.offset;
  return {
    name,
    version,
    /** The file's length as its header states it. */
    size: fileSize,
    checksum,
    playerClass,
    className: CLASS_NAMES[playerClass] ?? `class ${playerClass}`,
    level,
    flags,
    ...heroKind(flags),
    /** The highest difficulty entered, from 0. */
    difficulty: Math.max(entered, 0),
    /** The character's act in that difficulty, from 0. */
    act0: Math.min((difficulties[entered] ?? 0) & ACT_BITS, LAST_ACT),
    /** The file's real length. */
    bytes: bytes.length,
    /** A byte for each body layer; null when the file is too short to hold them. */
    appearance: hasAppearance ? [...appearance] : null,
    appearanceColours: hasAppearance ? [...appearanceColours] : null,
  };
}
