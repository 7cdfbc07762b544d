/**
 * Fetches the tiles, monsters and music of the levels around the hero in the background, so that the engine's blocking
 * reads find them in the cache. It never changes what is read.
 */
import { MONSTER_MODE } from "../engine/values.ts";
import { onFirstUse } from "../lib/memo.ts";
import { latin1, parseTable, type Table, tablePath } from "../lib/tables.ts";
import type { FileFetcher } from "./file-fetcher.ts";

const SHEETS = Object.freeze({
  levels: tablePath("Levels"),
  levelTypes: tablePath("LvlTypes"),
  soundEnvironments: tablePath("SoundEnviron"),
  sounds: tablePath("Sounds"),
  monsters: tablePath("monstats"),
});

const COLUMN_COUNT = Object.freeze({ neighbours: 8, monsters: 10, tileFiles: 32 });
/** A monster's files mostly lie together in their archive, so the chunk of one picture covers the others. */
const ANCHOR_WEAPON_CLASSES = ["HTH", "1HS"];
/** From standing to lying dead, as in every fight: the engine reads each layout when a monster first does it in sight. */
const FIRST_MODES = ["NU", "WL", "A1", "GH", "DT", "DD"];
const OTHER_MODES = Object.keys(MONSTER_MODE).filter((mode) => !FIRST_MODES.includes(mode));

/** The texts of Levels.txt, SoundEnviron.txt and Sounds.txt. */
export type MusicTables = readonly [levels: string, soundEnvironments: string, sounds: string];

export interface AreaPrefetchOptions {
  read(path: string): Uint8Array;
  readonly fetcher: FileFetcher;
  /** Returns the path of a level's song inside the music folder, if it has one. */
  songOf(level: number, tables: MusicTables): string | undefined;
  /** Decodes a tile library ahead of the level that needs it. */
  preload(path: string): void;
}

/** No method throws or rejects; errors go to the console. */
export interface AreaPrefetch {
  /**
   * Fetches a level, its neighbours and its exits' destinations, and preloads one tile library of an earlier tick. The
   * tables don't say which hirelings and pets there are, so `monsters` has the codes of all that are there.
   */
  tick(level: number, warpDestinations?: readonly number[], monsters?: readonly string[]): void;
  /** Fetches these levels and their neighbours without ever blocking the page. */
  warm(levels: readonly number[]): Promise<void>;
  /**
   * Resolves once what the engine lays a level and its neighbours out from, and sets townspeople in motion, can be read
   * without waiting for the network; with false when something was out of reach.
   */
  fetchLevel(level: number, signal?: AbortSignal): Promise<boolean>;
  /** The tile libraries of a level's neighbours; none until `warm` or `tick` has read the tables. */
  neighbourTileFiles(level: number): readonly string[];
  /** On the same terms, a level's own ones and its act. */
  area(level: number): Pick<Area, "act0" | "tileFiles"> | undefined;
}

interface Area {
  readonly act0: number;
  readonly neighbours: readonly number[];
  readonly tileFiles: readonly string[];
  /** By their tokens in file names. */
  readonly monsters: readonly string[];
}

export function createAreaPrefetch({ read, fetcher, songOf, preload }: AreaPrefetchOptions): AreaPrefetch {
  /** Empty until the tables have been read. */
  let areas: ReadonlyMap<number, Area> = new Map();
  let musicTables: MusicTables = ["", "", ""];
  const report = (error: unknown) => console.log("areaPrefetch", String(error));
  const warmed = new Set<number>();
  /** The monsters whose files were asked for. */
  const met = new Set<string>();
  /** Tile libraries that have arrived and were not preloaded yet, oldest first. */
  const arrived: string[] = [];

  const loadAreas = onFirstUse(() => {
    try {
      const text = (path: string) => latin1(read(path));
      musicTables = [text(SHEETS.levels), text(SHEETS.soundEnvironments), text(SHEETS.sounds)];
      areas = parseAreas(read);
    } catch (error) {
      report(error);
    }
    return areas;
  });

  function warmMonsters(codes: readonly string[]): void {
    const unmet = [...new Set(codes)].filter((code) => !met.has(code));
    for (const code of unmet) met.add(code);
    // Small, and needed before any picture.
    void fetchAll(unmet.flatMap((code) => layoutFiles(code, FIRST_MODES)));
    for (const path of unmet.flatMap(anchorFiles)) void fetcher.warm(path);
    for (const path of unmet.flatMap((code) => layoutFiles(code, OTHER_MODES))) void fetcher.warm(path);
  }

  function warmLevel(level: number): void {
    const area = areas.get(level);
    if (!area || warmed.has(level)) return;
    warmed.add(level);
    for (const path of area.tileFiles) void fetcher.warm(path).then(() => arrived.push(path));
    warmMonsters(area.monsters);
    try {
      const song = songOf(level, musicTables);
      if (song) fetcher.warm(`data\\global\\music\\${song}`);
    } catch {
      // The music player reports a broken sound table.
    }
  }

  const fetchAll = (paths: readonly string[], signal?: AbortSignal) =>
    Promise.all(paths.map((path) => fetcher([path], signal)));
  const tileFilesOf = (level: number) => areas.get(level)?.tileFiles ?? [];
  /** The engine lays a level out by the maps in the folders of its tile libraries. */
  async function mapsBeside(tileFiles: readonly string[]): Promise<readonly string[] | null> {
    const folders = new Set(tileFiles.map((path) => path.slice(0, path.lastIndexOf("\\") + 1).toLowerCase()));
    const names = await Promise.all([...folders].filter(Boolean).map(fetcher.namesIn));
    if (names.includes(null)) return null;
    return names.flatMap((inFolder) => inFolder ?? []).filter((name) => name.endsWith(".ds1"));
  }
  const withNeighbours = (level: number) => [level, ...(loadAreas().get(level)?.neighbours ?? [])];

  return {
    tick(level, warpDestinations = [], monsters = []) {
      try {
        const area = loadAreas().get(level);
        if (!area || !fetcher.isIndexed()) return;
        const library = arrived.shift();
        for (const id of [level, ...area.neighbours, ...warpDestinations]) warmLevel(id);
        warmMonsters(monsters);
        if (library) preload(library);
      } catch (error) {
        report(error);
      }
    },
    neighbourTileFiles: (level) => areas.get(level)?.neighbours.flatMap(tileFilesOf) ?? [],
    area: (level) => areas.get(level),
    async warm(levels) {
      try {
        await fetchAll(Object.values(SHEETS));
        for (const level of levels.flatMap(withNeighbours)) warmLevel(level);
      } catch (error) {
        report(error);
      }
    },
    async fetchLevel(level, signal) {
      try {
        const haveTablesCome = await fetchAll(Object.values(SHEETS));
        if (signal?.aborted || haveTablesCome.includes(false)) return false;
        const tileFiles = withNeighbours(level).flatMap(tileFilesOf);
        const maps = await mapsBeside(tileFiles);
        const haveCome = await fetchAll([...tileFiles, ...(maps ?? []), ...peopleFiles(read)], signal);
        return maps !== null && !haveCome.includes(false);
      } catch (error) {
        report(error);
        return true;
      }
    },
  };
}

function parseAreas(read: AreaPrefetchOptions["read"]): ReadonlyMap<number, Area> {
  const levels = parseTable(read(SHEETS.levels));
  const types = parseTable(read(SHEETS.levelTypes));
  const monsters = parseTable(read(SHEETS.monsters));
  const areaOf = (row: number): Area => {
    const codes = cellRun(levels, row, "mon1", COLUMN_COUNT.monsters).map((id) =>
      monsters.text(monsters.find("Id", id), "Code"),
    );
    return {
      act0: levels.number(row, "Act"),
      neighbours: cellRun(levels, row, "Vis0", COLUMN_COUNT.neighbours)
        .map(Number)
        .filter((level) => level > 0),
      tileFiles: cellRun(types, types.find("Id", levels.text(row, "LevelType")), "File 1", COLUMN_COUNT.tileFiles)
        .filter((file) => file !== "0")
        .map((file) => `data\\global\\tiles\\${file.replaceAll("/", "\\")}`),
      monsters: [...new Set(codes)].filter(Boolean),
    };
  };
  const rows = [...levels.lines.keys()].filter((row) => levels.text(row, "Id") !== "");
  return new Map(rows.map((row) => [levels.number(row, "Id"), areaOf(row)]));
}

/** The layouts in which townspeople stand. */
function peopleFiles(read: AreaPrefetchOptions["read"]): readonly string[] {
  const monsters = parseTable(read(SHEETS.monsters));
  const people = [...monsters.lines.keys()].filter((row) => monsters.number(row, "npc") === 1);
  const codes = new Set(people.map((row) => monsters.text(row, "Code")));
  return [...codes].map((code) => layoutFile(code, "NU"));
}

const layoutFile = (code: string, mode: string) => `data\\global\\monsters\\${code}\\cof\\${code}${mode}hth.cof`;
const layoutFiles = (code: string, modes: readonly string[]) => modes.map((mode) => layoutFile(code, mode));

/** The non-empty cells of `count` adjacent columns. */
function cellRun(table: Table, row: number, firstColumn: string, count: number): string[] {
  const first = table.column(firstColumn);
  return first < 0 ? [] : (table.lines[row]?.split("\t") ?? []).slice(first, first + count).filter(Boolean);
}

/** The monster's torso in neutral mode. */
const anchorFiles = (code: string) =>
  ANCHOR_WEAPON_CLASSES.map((weapon) => `data\\global\\monsters\\${code}\\tr\\${code}trlitnu${weapon}.dcc`);
