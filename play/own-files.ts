/** What a player has put into the folder `own/`, and what is wrong with it. */
import { existsSync, openAsBlob } from "node:fs";
import { basename, join } from "node:path";
import { ORDER, roleFile } from "../site/files/archive-roles.ts";
import { type FileInfo, inspect } from "../site/files/intake/byo-detect.ts";
import { errorMessage } from "../site/lib/errors.ts";
import { listFolder, readFolder } from "./build.ts";

/** Archives, the sources of another engine, and files that only the build reads. */
export const isPrivate = (path: string) => /^(retail\/|engine\/|\.)/i.test(path);

/** The game's archives that lie in `retail/`, and the others. The server finds names in any case, the folder's too. */
export function ownArchives(own: string) {
  const paths = existsSync(own) ? listFolder(own).map((path) => path.toLowerCase()) : [];
  const files = ORDER.map(roleFile);
  const isThere = (file: string) => paths.includes(`retail/${file}`);
  return { found: files.filter(isThere), missing: files.filter((file) => !isThere(file)) };
}

/** Names each archive that the page will run without, with its fault. */
export async function unreadableArchives(own: string): Promise<string[]> {
  const { found } = ownArchives(own);
  const paths = listFolder(own).filter((path) => found.some((file) => path.toLowerCase() === `retail/${file}`));
  const faults = await Promise.all(paths.map((path) => archiveFault(join(own, path))));
  return paths.flatMap((path, i) => (faults[i] ? [`${join(own, path)} can't be read: ${faults[i]}`] : []));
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
