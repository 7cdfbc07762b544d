/** Finds a level's song: from the engine, with the game's tables as the fall-back. */
import type { Engine } from "../engine/engine.ts";
import { tableOf } from "../lib/tables.ts";
import { CHANNEL_MAX } from "./sound-channel-volume.ts";

export const MUSIC_VOLUME_MAX = CHANNEL_MAX;

export type MusicEngine = Pick<Engine, "has" | "call" | "text">;

export interface LevelMusicSelection {
  readonly levelId: number;
  /** A row of the sound environments. */
  readonly environmentId: number;
  /** A row of the sound table. */
  readonly soundId: number;
  readonly name: string;
  /** Relative to the music folder. */
  readonly path: string;
  /** 0 to 255. */
  readonly volume: number;
}

/** A level's song by the game's tables; null where none plays. */
export function resolveLevelMusic(
  levelId: number,
  levelsTxt: string,
  soundEnvironTxt: string,
  soundsTxt: string,
): LevelMusicSelection | null {
  requireLevel(levelId);
  const level = onlyRow("Levels.txt", levelsTxt, "level", levelId, ["Id", "SoundEnv"]);
  const environmentId = wholeNumber(level.SoundEnv);
  if (environmentId <= 0) return null;
  const environment = onlyRow("SoundEnviron.txt", soundEnvironTxt, "environment", environmentId, ["Index", "Song"]);
  const soundId = wholeNumber(environment.Song);
  if (soundId <= 0) return null;
  const columns = ["Index", "Sound", "FileName", "Volume", "Music Vol"] as const;
  const sound = onlyRow("Sounds.txt", soundsTxt, "sound", soundId, columns);
  const name = sound.Sound.trim();
  const path = sound.FileName.trim();
  const volume = wholeNumber(sound.Volume);
  if (!name || !path || !isVolume(volume) || wholeNumber(sound["Music Vol"]) !== 1) {
    throw new Error(`invalid music Sounds.txt row for sound ${soundId}`);
  }
  return { levelId, environmentId, soundId, name, path, volume };
}

/** A level's song by the engine; null where none plays, undefined where the engine doesn't know. */
export function resolveLevelMusicNative(levelId: number, engine: MusicEngine): LevelMusicSelection | null | undefined {
  requireLevel(levelId);
  if (!engine.has("q9_client_level_music")) return undefined;
  const field = (index: number) => engine.call("q9_client_level_music", levelId, index);
  const environmentId = field(0);
  if (environmentId < 0) return undefined;
  const soundId = environmentId > 0 ? field(1) : 0;
  if (soundId <= 0) return null;
  const volume = field(2);
  const path = engine.text("q9_client_level_music_path", levelId);
  if (!path || !isVolume(volume) || field(3) !== 1) throw new Error(`invalid music Sounds row for sound ${soundId}`);
  return { levelId, environmentId, soundId, name: path, path, volume };
}

/** Whether it is time for this level's song: the old one carries on over a short crossing. */
export const levelMusicDue = (
  level: number,
  activeLevel: number,
  changedTick: number,
  tick: number,
  engine: Pick<Engine, "call">,
): boolean => engine.call("q9_client_level_music_due", level, activeLevel, changedTick | 0, tick | 0) !== 0;

function requireLevel(levelId: number): void {
  if (!Number.isSafeInteger(levelId) || levelId < 0) throw new TypeError("retail level id is required");
}

const isVolume = (volume: number) => volume >= 0 && volume <= MUSIC_VOLUME_MAX;

/** What isn't made of digits alone is −1, which no id is. */
const wholeNumber = (cell: string) => (/^\d+$/.test(cell.trim()) ? Number(cell) : -1);

/** The cells of the one row whose first named column holds this id. Headings match whatever their case. */
function onlyRow<Name extends string>(
  file: string,
  source: string,
  what: string,
  id: number,
  names: readonly Name[],
): Readonly<Record<Name, string>> {
  const { columns, lines, column, cell } = tableOf(source, { skipLines: "blank", looseHeadings: true });
  if (columns.length === 0) throw new Error(`${file} is empty`);
  const places = names.map((name) => {
    const place = column(name);
    if (place < 0) throw new Error(`${file} is missing ${name}`);
    return place;
  });
  const found = [...lines.keys()].filter((row) => wholeNumber(cell(row, places[0]!)) === id);
  if (found.length !== 1) throw new Error(`expected one ${file} row for ${what} ${id}, found ${found.length}`);
  return Object.fromEntries(names.map((name, i) => [name, cell(found[0]!, places[i]!)])) as Record<Name, string>;
}
