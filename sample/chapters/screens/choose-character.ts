/** The background of the screen where characters are chosen. */
import type { SampleFile } from "../../files.ts";
import { BACKDROPS, backdropFiles, groundOf } from "../../screens/backdrop.ts";
import { paintCards } from "../../screens/hall.ts";

export default function chooseCharacter(): SampleFile[] {
  const backdrop = BACKDROPS.characterselectscreenexp;
  const path = "CharSelect\\characterselectscreenEXP";
  return backdropFiles(backdrop, path, paintCards(groundOf(backdrop, 0.75)));
}
