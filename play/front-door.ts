/** Makes the site as a public host serves it: one folder without game archives, whose visitors bring their own. */
import { type FolderFiles, writeFolder } from "../sample/write-folder.ts";
import { readFolder } from "./build.ts";

const CONFIGURATION = "site-config.json";
/** Archives, the sources of another engine, and files that only the build reads. */
const isPrivate = (path: string) => /^(retail\/|engine\/|\.)/.test(path);

/** Of files with the same path, the one in the earliest folder is taken. */
export function buildFrontDoorSite(folders: readonly string[], output: string): void {
  const files: FolderFiles = new Map(folders.toReversed().flatMap((folder) => readFolder(folder, isPrivate)));
  const configuration = { ...JSON.parse(Buffer.from(files.get(CONFIGURATION) ?? "{}").toString()), assets: "byo" };
  writeFolder(output, new Map([...files, [CONFIGURATION, JSON.stringify(configuration)]]));
}
