/** The lobby's screen. While the world of a joined game is loading, a local one too, it shows the loading screen. */
import { runsHere } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { drawScreen, type FrontEndScreen, slotScreen } from "./front-end-screen.ts";
import { drawLoadingScreen, giveUpLoading, loadingKey, waitsForFiles } from "./game-loading.ts";
import { onlineKey } from "./login.ts";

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
