/** The credits: their ground and their text. */
import type { SampleFile } from "../files.ts";
import { BACKDROPS, backdropFiles, groundOf } from "../screens/backdrop.ts";
import { paintCredits } from "../screens/hall.ts";

/** A star marks a heading; two lines in a row stand side by side. */
const TEXT = `
*QUORVATH

*The Hall
Stones laid by
many patient hands
Fires kept by
whoever woke first

*The Road
Maps drawn by
those who came back
Songs by
the wind in the chimney

*The Forge
Iron, bronze and bone
one seed and a few rules
Letters cut by
the Cinzel Project Authors

*Thanks
To everyone who carried
a coal through the night

*The forge is warm.
`;

export default function credits(): SampleFile[] {
  const backdrop = BACKDROPS.creditsbckgexpand;
  const text = new Uint8Array(Buffer.from(`\ufeff${TEXT.trim().replaceAll("\n", "\r\n")}\r\n`, "utf16le"));
  return [
    ...backdropFiles(backdrop, "CharSelect\\creditsbckgexpand", paintCredits(groundOf(backdrop, 0.75))),
    { archive: "q9exp", path: "data\\local\\ui\\eng\\ExpansionCredits.txt", bytes: text },
  ];
}
