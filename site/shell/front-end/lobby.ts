/** The lobby's screen. While a joined game's world is loading, a local game's too, it shows the loading screen. */
import { createJoinLoadingArt } from "../../front-end/skar-join-loading.ts";
import { drawMessage } from "../display/texts.ts";
import { ensure } from "../state/lazy.ts";
import type { Shell } from "../state/shell.ts";
import { type FrontEndScreen, sceneSource } from "./front-end-screen.ts";

export const lobby: FrontEndScreen = {
  drawsHand: true,
  // TODO(online): build, step and control the lobby
  step() {},
  control: () => null,
  update: (shell) => shell.connection.joinLoading.step(),
  draw(shell, width, height) {
    const { joinLoading } = shell.connection;
    // TODO(online): on expiry the lobby shows the notice of REASON_DISCONNECTED, "game ended"
    if (joinLoading.expired()) joinLoading.fail();
    // TODO(online): draw the lobby in place of this message
    if (!drawLoadingScreen(shell, width, height)) drawMessage(shell, "loading…");
    return "";
  },
};

/** False when the loading screen isn't up, or its art can't be read. */
function drawLoadingScreen(shell: Shell, width: number, height: number): boolean {
  const { joinLoading, joinLoadingArt } = shell.connection;
  const art = joinLoading.shown ? ensure(joinLoadingArt, () => createJoinLoadingArt(sceneSource(shell))) : null;
  art?.draw(shell.page.context, width, height, joinLoading.steps, joinLoading.bar());
  return art !== null;
}
