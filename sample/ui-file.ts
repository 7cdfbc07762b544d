import type { Picture } from "./art/picture.ts";
import type { SampleFile } from "./files.ts";
import { sheet } from "./writers/dc6.ts";

/** A sheet below the game's `ui` folder; what only the large frame and the expansion use lies in their archive. */
export const uiFile = (path: string, frames: readonly Picture[]): SampleFile => ({
  archive: /\\(800|exp)|exp(and)?\.dc6$/i.test(path) ? "q9exp" : "q9data",
  path: `data\\global\\ui\\${path}`,
  bytes: sheet(frames),
});
