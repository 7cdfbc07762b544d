/** The film menu, which also plays the films that a game asks for. */
import { CINEMATICS, CINEMATICS_FILES, createCinematicsScreen } from "../../front-end/films/cinematics-screen.ts";
import { filmFetcher } from "../files/fetchers.ts";
import { realmInput } from "../joined/action-sender.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { clear, ensure } from "../state/lazy.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";
import { movingScreen, sceneSource } from "./front-end-screen.ts";
import { exitToTitle } from "./title-flow.ts";

/** The server keeps the hero busy until it hears this, whether or not the film was shown. */
function sendFilmEnd(shell: Shell): void {
  if (shell.connection.realmFlow?.q9gs?.isOpen) realmInput(shell).filmEnd();
}

/** Leaves for the menu or the game; the next visit builds the screen afresh, also after a failure. */
function leave(shell: Shell): void {
  const { frontEnd } = shell;
  const { joinLoading } = shell.connection;
  const returnTo = frontEnd.cinematicsReturnTo;
  clear(frontEnd.cinematics);
  frontEnd.cinematicsReturnTo = SCREEN.TITLE;
  if (returnTo === SCREEN.TITLE) {
    exitToTitle(shell);
    return;
  }
  shell.screen = returnTo;
  // A loading screen ignores Escape at first, as a second press was still meant for the film.
  if (joinLoading.shown) joinLoading.start();
  sendFilmEnd(shell);
}

/** Ends a game's film that lost the screen, as it does when the connection breaks. */
export function dropInterruptedFilm(shell: Shell): void {
  const { frontEnd, screen } = shell;
  if (screen === SCREEN.CINEMATICS || frontEnd.cinematicsReturnTo === SCREEN.TITLE) return;
  frontEnd.cinematics.object?.stop();
  clear(frontEnd.cinematics);
  frontEnd.cinematicsReturnTo = SCREEN.TITLE;
  sendFilmEnd(shell);
}

const createScreen = (shell: Shell, hasMenu = true) =>
  createCinematicsScreen({
    ...sceneSource(shell),
    fetcher: filmFetcher(shell),
    volume: shell.audio.volume.values.sound,
    hasMenu,
    onExit: () => leave(shell),
  });

export const cinematics = movingScreen(
  {
    name: "cinematics",
    group: "cinematics",
    slotOf: ({ frontEnd }) => frontEnd.cinematics,
    files: () => CINEMATICS_FILES,
    build: (shell) => createScreen(shell),
  },
  leave,
);

/** Returns the film's number, from 1; negative when none is asked for. */
function takeMovieRequest(shell: Shell): number {
  if (sceneIsShown(shell)) return protocolOf(shell)?.q9gsClientTakeMovie() ?? -1;
  if (!shell.game.session || !engineOf(shell).has("q9_session_next_movie_request")) return -1;
  return engineOf(shell).call("q9_session_next_movie_request");
}

/**
 * Plays the next film that the game asks for, also while the loading screen hides a new act: its film comes before its
 * first picture. One that can't be shown is reported as ended at once.
 */
export function pollMovieRequest(shell: Shell): void {
  const { frontEnd, screen } = shell;
  if (screen !== SCREEN.GAME && !(screen === SCREEN.SKAR_LOBBY && sceneIsShown(shell))) return;
  const film = takeMovieRequest(shell);
  if (film < 0) return;
  frontEnd.inGameMovies.push(film);
  frontEnd.cinematicsReturnTo = screen;
  if (CINEMATICS[film - 1]) {
    shell.screen = SCREEN.CINEMATICS;
    if (ensure(frontEnd.cinematics, () => createScreen(shell, false))?.playIndex(film - 1)) return;
  }
  frontEnd.inGameMoviesUnmapped.push(film);
  leave(shell);
}
