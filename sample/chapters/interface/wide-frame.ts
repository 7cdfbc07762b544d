/** The stone around the game on a wide view, served beside the page. */
import type { SampleFile } from "../../files.ts";
import { wideFrame } from "../../interface/wide-frame.ts";
import { sheet } from "../../writers/dc6.ts";

export default (): SampleFile[] =>
  Object.entries(wideFrame()).map(([name, frames]) => ({
    archive: "beside the page",
    path: `widemantle/${name}.dc6`,
    bytes: sheet(frames),
  }));
