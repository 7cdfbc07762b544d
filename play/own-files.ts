/** What a player has put into the folder `own/`, and what is wrong with it. */
import { existsSync, readdirSync } from "node:fs";
import { join } from "node:path";
import { ORDER, roleFile } from "../site/files/archive-roles.ts";
import { readFolder } from "./build.ts";

/** Archives, the sources of another engine, and files that only the build reads. */
export const isPrivate = (path: string) => /^(retail\/|engine\/|\.)/.test(path);

/** The game's archives that the folder `retail/` holds under names in any case, and the others. */
export function ownArchives(own: string) {
  const retail = join(own, "retail");
  const names = existsSync(retail) ? readdirSync(retail).map((name) => name.toLowerCase()) : [];
  const files = ORDER.map(roleFile);
  return {
    found: files.filter((file) => names.includes(file)),
    missing: files.filter((file) => !names.includes(file)),
  };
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
