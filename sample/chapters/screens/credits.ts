/** The background that the credits roll over. */
import type { SampleFile } from "../../files.ts";
import { BACKDROPS, backdropFiles, groundOf } from "../../screens/backdrop.ts";
import { paintCredits } from "../../screens/hall.ts";

/**
 * The same BACKDROPS entry feeds both the ground that is painted on and the files made from the
 * painting, so the two stay matched.
 */
export default function credits(): readonly SampleFile[] {
  const backdrop = BACKDROPS.creditsbckgexpand;
  return backdropFiles(backdrop, "CharSelect\\creditsbckgexpand", paintCredits(groundOf(backdrop, 0.75)));
}
