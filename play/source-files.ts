/** Lists the project's files by their paths from its root. */
import { readdirSync } from "node:fs";
import { join, relative } from "node:path";
import { fileURLToPath } from "node:url";

export const root = fileURLToPath(new URL("..", import.meta.url));

const FOLDERS = ["site", "engine", "sample", "service", "play", "tests"];

/** Turns an absolute path into one from the root, with forward slashes. */
export const fromRoot = (path: string): string => relative(root, path).replaceAll("\\", "/");

export const filesIn = (folders: readonly string[]): string[] =>
  folders
    .flatMap((folder) => readdirSync(join(root, folder), { recursive: true, withFileTypes: true }))
    .filter((entry) => entry.isFile())
    .map((entry) => fromRoot(join(entry.parentPath, entry.name)))
    .sort();

/** All TypeScript files. */
export const sourceFiles = (): string[] => filesIn(FOLDERS).filter((file) => file.endsWith(".ts"));
