/** What a player has put into the folder `own/`, and what is wrong with it. */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { ORDER, roleFile } from "../site/files/archive-roles.ts";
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
