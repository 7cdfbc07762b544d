/**
 * The game's files as the engine sees them: all mounted archives as one, and the data tables and strings read from
 * them. Uses no browser API, so the local service uses it too.
 */
import type { ReadAt } from "../../site/files/mpq-index.ts";
import { orNull } from "../../site/lib/errors.ts";
import { getOrCreate } from "../../site/lib/memo.ts";
import { parseTable, type Table, tablePath } from "../../site/lib/tables.ts";
import { loadStrings, type Strings } from "../language/strings.ts";
import { type Ground, loadGround } from "../map/ground.ts";
import { type GameTables, loadGameTables, type ReadFile } from "../rules/tables.ts";
import { type Archive, type ArchiveFile, type HasCome, openArchive } from "./archive.ts";

export interface GameData {
  /** Mounts an archive with lower priority than the earlier ones; returns false when it is not an archive. */
  mount(readAt: ReadAt, hasCome?: HasCome): boolean;
  /** A file of the first archive that holds it, found without regard to case. */
  open(path: string): ArchiveFile | undefined;
  readonly read: ReadFile;
  /** Whether it can be read without waiting for it. If not, it is fetched. */
  hasCome(path: string): boolean;
  /** A data table by its name, such as "Levels"; one without rows when no archive holds it, or it can't be fetched. */
  table(name: string): Table;
  /** The data tables as typed rows, for the game's rules. */
  readonly rows: GameTables;
  /** The levels as their maps lay them out, the same in every game. */
  readonly ground: Ground;
  readonly strings: Strings;
}

const STRING_FOLDER = "data\\local\\lng\\eng\\";

/** What a running game asks for beside the typed rows. It must not wait for them then. */
const LATE_TABLES = ["Overlay", "skilldesc", "SoundEnviron", "Sounds"];

const NO_TABLE = parseTable(new Uint8Array());

export function createGameData(): GameData {
  const archives: Archive[] = [];
  const tables = new Map<string, Table>();
  let rows: GameTables | undefined;
  let ground: Ground | undefined;
  let strings: Strings | undefined;

  const tableAt = (name: string): Table =>
    getOrCreate(tables, name.toLowerCase(), () => parseTable(data.read(tablePath(name)) ?? new Uint8Array()));

  const data: GameData = {
    mount(readAt, hasCome) {
      const archive = openArchive(readAt, hasCome);
      if (!archive) return false;
      archives.push(archive);
      // A new archive invalidates what was cached.
      tables.clear();
      rows = undefined;
      ground = undefined;
      strings = undefined;
      return true;
    },
    open(path) {
      for (const archive of archives) {
        const file = archive.open(path);
        if (file) return file;
      }
      return undefined;
    },
    read: (path, length = Infinity) => data.open(path)?.read(0, length),
    hasCome(path) {
      for (const archive of archives) {
        const hasCome = archive.hasCome(path);
        if (hasCome !== null) return hasCome;
      }
      return true;
    },
    table: (name) => orNull(() => tableAt(name)) ?? NO_TABLE,
    get rows() {
      if (!rows) LATE_TABLES.forEach(tableAt);
      rows ??= loadGameTables(tableAt);
      return rows;
    },
    get ground() {
      ground ??= loadGround(data.rows, data.read);
      return ground;
    },
    get strings() {
      strings ??= loadStrings((name) => data.read(`${STRING_FOLDER}${name}`));
      return strings;
    },
  };
  return data;
}
