/** Makes the site as a public host serves it: one folder without game archives, whose visitors bring their own. */
import { type FolderFiles, writeFolder } from "../sample/write-folder.ts";
import { readFolder } from "./build.ts";
import { isPrivate, parseSettings } from "./own-files.ts";

const CONFIGURATION = "site-config.json";

/** Of files with the same path, the one in the earliest folder is taken. */
export function buildFrontDoorSite(folders: readonly string[], output: string): void {
  const files: FolderFiles = new Map(folders.toReversed().flatMap((folder) => readFolder(folder, isPrivate)));
  const configuration = { ...parseSettings(Buffer.from(files.get(CONFIGURATION) ?? "{}")), assets: "byo" };
  writeFolder(output, new Map([...files, [CONFIGURATION, JSON.stringify(configuration)]]));
}
