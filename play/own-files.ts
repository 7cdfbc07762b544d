/** What a player has put into the folder `own/`, and what is wrong with it. */
import { closeSync, existsSync, openAsBlob, openSync, readSync } from "node:fs";
import { basename, join } from "node:path";
import { createGameData } from "../engine/files/game-data.ts";
import { OTHER_ENGINE, refusalOf } from "../engine/files/playable.ts";
import { isForeign, OTHER_LANGUAGE } from "../site/engine/language.ts";
import { NEEDED_FILES, ORDER, roleFile } from "../site/files/archive-roles.ts";
import { type FileInfo, inspect } from "../site/files/intake/byo-detect.ts";
import { errorMessage } from "../site/lib/errors.ts";
import { listFolder, readFolder } from "./build.ts";

/** For whoever has only the small engine. */
export const ENGINE_PLACE = "Put the game's engine into own/engine.";

/** Archives, the sources of another engine, and files that only the build reads. */
export const isPrivate = (path: string) => /^(retail\/|engine\/|\.)/i.test(path);

/** The game's archives that lie in `retail/`, and the others. The server finds names in any case, the folder's too. */
export function ownArchives(own: string) {
  const paths = existsSync(own) ? listFolder(own).map((path) => path.toLowerCase()) : [];
  const files = ORDER.map(roleFile);
  const isThere = (file: string) => paths.includes(`retail/${file}`);
  return { found: files.filter(isThere), missing: files.filter((file) => !isThere(file)) };
}

/** Their paths in mount order. */
function archivePaths(own: string): string[] {
  const paths = listFolder(own);
  return ownArchives(own).found.map((file) =>
    join(own, paths.find((path) => path.toLowerCase() === `retail/${file}`)!),
  );
}

export const hasOwnEngine = (own: string): boolean => existsSync(join(own, "engine"));

/** What `npm start` says about the archives in `retail/`: which it has found, and what keeps them from a whole game. */
export async function archiveNotes(own: string): Promise<string[]> {
  const { found, missing } = ownArchives(own);
  if (found.length === 0) return existsSync(join(own, "retail")) ? ["Archives in own/retail: none"] : [];
  const needed = NEEDED_FILES.filter((file) => missing.includes(file));
  const unreadable = await unreadableArchives(own);
  return [
    `Archives in own/retail: ${found.join(", ")}`,
    ...(missing.length > 0 ? [`Missing there: ${missing.join(", ")}`] : []),
    ...(needed.length > 0 ? [`The game doesn't start without ${needed.join(", ")}`] : []),
    ...unreadable,
    ...(needed.length + unreadable.length > 0 ? [] : unplayable(own)),
  ];
}

/** Why archives that are all there can't be played. */
function unplayable(own: string): string[] {
  const data = createGameData();
  const files = archivePaths(own).map((path) => openSync(path, "r"));
  try {
    for (const file of files) {
      data.mount((pos, len) => {
        const bytes = new Uint8Array(len);
        return bytes.subarray(0, readSync(file, bytes, 0, len, pos));
      });
    }
    if (!hasOwnEngine(own) && refusalOf(data) === OTHER_ENGINE) return [`${OTHER_ENGINE} ${ENGINE_PLACE}`];
    return isForeign((path) => data.open(path) !== undefined) ? [OTHER_LANGUAGE] : [];
  } finally {
    files.forEach(closeSync);
  }
}

/** Names each archive that the page will run without, with its fault. */
export async function unreadableArchives(own: string): Promise<string[]> {
  const paths = archivePaths(own);
  const faults = await Promise.all(paths.map(archiveFault));
  return paths.flatMap((path, i) => (faults[i] ? [`${path} can't be read: ${faults[i]}`] : []));
}

async function archiveFault(path: string): Promise<string | null> {
  try {
    return faultOf(await inspect(new File([await openAsBlob(path)], basename(path))));
  } catch (error) {
    return errorMessage(error);
  }
}

function faultOf(info: FileInfo): string | null {
  if (info.kind !== "mpq" || info.base > 0) return "it is no archive of this game";
  if (info.truncated) return "its end is missing";
  return info.damaged ? `${info.damaged} is damaged` : null;
}

/** Without a byte order mark, which some editors write and a browser ignores. */
export const parseSettings = (bytes: Uint8Array) => JSON.parse(new TextDecoder().decode(bytes));

/** Names each damaged settings file, with its fault. */
export function damagedSettings(own: string): string[] {
  if (!existsSync(own)) return [];
  return readFolder(own, (path) => isPrivate(path) || !path.endsWith(".json")).flatMap(([path, bytes]) => {
    try {
      parseSettings(bytes);
      return [];
    } catch (error) {
      return [`${join(own, path)} is damaged. ${(error as Error).message}`];
    }
  });
}
