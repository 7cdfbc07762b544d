/** The backgrounds of the online lobby and of the address screen. */
import type { SampleFile } from "../../files.ts";
import { BACKDROPS, backdropFiles, frameFile, groundOf } from "../../screens/backdrop.ts";
import { paintAddress, paintChat, paintWaitingRoom } from "../../screens/hall.ts";

export default function lobby(): SampleFile[] {
  const backdrop = BACKDROPS.skar;
  // Only the talk room has a painting beside the page; the waiting room borrows its sides.
  const coarse = groundOf(backdrop, 0.5);
  return [
    ...backdropFiles(backdrop, "BIGMENU\\skar", paintChat(groundOf(backdrop, 0.7))),
    frameFile(backdrop, "BIGMENU\\waitingroombkgd", paintWaitingRoom(coarse)),
    frameFile(backdrop, "FrontEnd\\tcpipscreen", paintAddress(coarse)),
  ];
}
