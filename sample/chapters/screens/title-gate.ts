/** The background of the title menu. */
import type { SampleFile } from "../../files.ts";
import { BACKDROPS, backdropFiles, groundOf } from "../../screens/backdrop.ts";
import { paintGate } from "../../screens/gate.ts";

export default function titleGate(): SampleFile[] {
  const backdrop = BACKDROPS.gameselectscreenexp;
  // The manifest holds the whole BACKDROPS table, not just this screen's entry, so it follows
  // changes to the table by itself. This chapter adds it beside its own backdrop files.
  const manifest = new TextEncoder().encode(`${JSON.stringify(BACKDROPS, undefined, 2)}\n`);
  return [
    ...backdropFiles(backdrop, "FrontEnd\\gameselectscreenEXP", paintGate(groundOf(backdrop, 0.75))),
    { archive: "beside the page", path: "widebg/manifest.json", bytes: manifest },
  ];
}
