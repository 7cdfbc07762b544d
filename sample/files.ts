/**
 * What the sample game consists of: files of the game's archives, and files served beside the page. Each module
 * in `chapters/` exports a function that makes those of one subject.
 */

export const ARCHIVES = [
  "patch_q9",
  "q9exp",
  "q9xmusic",
  "q9xtalk",
  "q9xvideo",
  "q9data",
  "q9char",
  "q9music",
  "q9sfx",
  "q9speech",
  "q9video",
] as const;

export type ArchiveName = (typeof ARCHIVES)[number];

export interface SampleFile {
  /** The archive that holds the file; `beside the page` files are served as they are. */
  readonly archive: ArchiveName | "beside the page";
  /** With backslashes in an archive, with slashes beside the page. */
  readonly path: string;
  readonly bytes: Uint8Array;
}
