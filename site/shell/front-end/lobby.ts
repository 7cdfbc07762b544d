/** The lobby's screen. While a joined game's world is loading, a local game's too, it shows the loading screen. */
import { createJoinLoadingArt } from "../../front-end/loading-screen.ts";
import { REASON_DISCONNECTED, reasonString } from "../../online/game-end-reasons.ts";
import { clientView } from "../state/client-view.ts";
import { runsHere, sceneIsShown } from "../state/current-game.ts";
import { ensure } from "../state/lazy.ts";
import type { KeyPress } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { drawScreen, type FrontEndScreen, sceneSource, slotScreen } from "./front-end-screen.ts";
import { onlineKey } from "./login.ts";

/** Who skips a film or leaves his corpse presses Escape more than once, and doesn't mean the game that then loads. */
const REPEATED_UPDATES = 120;

/** The lobby takes no input while the loading screen hides it. */
const screenOf = ({ online, connection }: Shell) => (connection.joinLoading.shown ? null : online.skarLobby.object);

export const lobby: FrontEndScreen = {
  ...slotScreen({ name: "skarnhold lobby", group: "skarLobby", slotOf: ({ online }) => online.skarLobby }),
  update: (shell) => shell.connection.joinLoading.step(),
  draw(shell, width, height) {
    const { connection, online, page } = shell;
    if (connection.joinLoading.expired() && !waitsForFiles(shell)) giveUpLoading(shell);
    if (drawLoadingScreen(shell)) return "";
    return drawScreen(shell, online.skarLobby, "skarnhold lobby", (screen) => {
      connection.realmFlow?.gameList?.list.tick();
      screen.draw(page.context, width, height);
    });
  },
  control: screenOf,
  key: (shell, press) => (shell.connection.joinLoading.shown || runsHere(shell) ? loadingKey : onlineKey)(shell, press),
  targets: (shell, width, height) => ({ skarLobby: screenOf(shell)?.targets(width, height) }),
};

/** Escape leaves an online game that is loading, and a local one whose world hasn't come in time. */
function loadingKey(shell: Shell, { code, repeat }: KeyPress): boolean {
  const { joined, connection } = shell;
  const isRepeated = joined.realmAnimationFrame > 0 && connection.joinLoading.steps < REPEATED_UPDATES;
  const isLoadingHere = runsHere(shell) && connection.joinLoading.shown;
  if (code !== "Escape" || repeat || isRepeated || isLoadingHere) return false;
  void clientView(shell).commands.saveAndExit();
  return true;
}

/** On a slow line that can take minutes. The time limit is for the server alone, whose world is complete by then. */
const waitsForFiles = (shell: Shell): boolean => sceneIsShown(shell) || shell.joined.levelAhead?.isRead === false;

/** An online game whose world never came is left, so that the lobby under the notice has a realm again. */
function giveUpLoading(shell: Shell): void {
  shell.connection.joinLoading.fail();
  if (!runsHere(shell)) void shell.online.flows?.leaveRealmGame(shell, reasonString(REASON_DISCONNECTED, false));
}

/** False when the loading screen isn't up, or its art can't be read. */
export function drawLoadingScreen(shell: Shell): boolean {
  const { joinLoading, joinLoadingArt } = shell.connection;
  const { width, height } = shell.page.canvas;
  const art = joinLoading.shown ? ensure(joinLoadingArt, () => createJoinLoadingArt(sceneSource(shell))) : null;
  art?.draw(shell.page.context, width, height, joinLoading.steps, joinLoading.bar());
  return art !== null;
}
