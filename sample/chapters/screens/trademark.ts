/** The background of the first screen, with the game's trademarks. */
import type { SampleFile } from "../../files.ts";
import { BACKDROPS, backdropFiles, groundOf } from "../../screens/backdrop.ts";
import { paintValley } from "../../screens/valley.ts";

export default function trademark(): SampleFile[] {
  const backdrop = BACKDROPS.trademarkscreenexp;
  const path = "FrontEnd\\trademarkscreenEXP";
  return backdropFiles(backdrop, path, paintValley(groundOf(backdrop, 0.75)));
}
