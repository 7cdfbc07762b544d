/**
 * What the sample game consists of: files of the game's archives, and files served beside the page. Each module
 * in `chapters/` exports a function that makes those of one subject.
 */
import type { Role } from "../site/files/archive-roles.ts";

export interface SampleFile {
  /** The archive that holds the file; `beside the page` files are served as they are. */
  readonly archive: Role | "beside the page";
  /** With backslashes in an archive, with slashes beside the page. */
  readonly path: string;
  readonly bytes: Uint8Array;
}
