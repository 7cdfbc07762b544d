/** The ground of the screen where characters are chosen. */
import type { SampleFile } from "../files.ts";
import { BACKDROPS, backdropFiles, groundOf } from "../screens/backdrop.ts";
import { paintHall } from "../screens/hall.ts";

export default function chooseCharacter(): SampleFile[] {
  const backdrop = BACKDROPS.characterselectscreenexp;
  const path = "data\\global\\ui\\CharSelect\\characterselectscreenEXP.dc6";
  return backdropFiles(backdrop, path, paintHall(groundOf(backdrop, 0.75)));
}
