/** The title in the page: its films, the trademark notice and the menu. */
import { drawFilmNotice, drawNotice } from "../../front-end/films/film-notice.ts";
import { startsTick } from "../../front-end/front-end-clock.ts";
import type { FrontEndControl } from "../../front-end/front-end-control.ts";
import { playTitleMusic } from "../audio/title-sounds.ts";
import type { Shell } from "../state/shell.ts";
import type { SkipControls } from "../state/slices/title-state.ts";
import { stepBootMovie } from "./boot-films.ts";
import { drawScreen, type FrontEndScreen } from "./front-end-screen.ts";
import { ensureTitleScreen } from "./title-flow.ts";
import { bootMovieSpec, titleAdvance } from "./title-phases.ts";

/** A control that covers the whole canvas and advances to the next phase. */
const wholeCanvas = (shell: Shell, token: string): FrontEndControl => ({
  page: () => token,
  controlAt: () => token,
  press: () => token,
  release: (released) => released === token && titleAdvance(shell),
  cancel() {},
});

function skipControls(shell: Shell): SkipControls {
  shell.title.skipControls ??= {
    film: wholeCanvas(shell, "cinematic"),
    trademark: wholeCanvas(shell, "trademark"),
  };
  return shell.title.skipControls;
}

const menu = (shell: Shell) => (shell.title.phase === "menu" ? shell.title.screen.object : null);

export const title: FrontEndScreen = {
  drawsHand: true,
  step(shell) {
    ensureTitleScreen(shell);
    stepBootMovie(shell);
  },
  update({ title }) {
    title.tick++;
    return startsTick(title.tick) || bootMovieSpec(title.phase) !== null || title.exit?.active === true;
  },
  draw(shell, width, height) {
    const { context, now, loadingText } = shell.page;
    const { phase, film, waitingSince, screen, tick, exit } = shell.title;
    let status: string;
    let isWaiting = false;
    let hasNotice = false;
    if (bootMovieSpec(phase)) {
      if (film.movie) film.movie.draw(context, width, height);
      else hasNotice = waitingSince !== null && drawFilmNotice(context, width, height, now() - waitingSince);
      isWaiting = film.opening && hasNotice;
      status = film.error ? `cinematic: ${film.error}` : film.movie ? "" : "cinematic: loading…";
    } else if (!screen.object && !screen.error) {
      hasNotice = true;
      drawNotice(context, width, height, "loading…");
      status = "";
    } else {
      status = drawScreen(shell, screen, "title screen", (built) =>
        built.draw(context, width, height, tick, phase === "menu" ? "menu" : "trademark"),
      );
    }
    exit?.draw(context, width, height);
    if (film.movie || isWaiting || screen.object) window.__q9Shown = true;
    if (film.movie || hasNotice || screen.object) loadingText.remove();
    return status;
  },
  control(shell) {
    if (bootMovieSpec(shell.title.phase)) return skipControls(shell).film;
    if (shell.title.exit?.active) return null;
    return shell.title.phase === "trademark" ? skipControls(shell).trademark : menu(shell);
  },
  // The hand still follows the mouse while the page fades out.
  hoverControl: menu,
  key(shell, { code, repeat }) {
    if (bootMovieSpec(shell.title.phase)) return code === "Escape" && !repeat && titleAdvance(shell);
    if (!menu(shell)?.key(code)) return false;
    playTitleMusic(shell);
    return true;
  },
  targets(shell, width, height) {
    const screen = menu(shell);
    if (!screen) return {};
    return {
      title: screen.targets(width, height),
      ...(screen.gatewaysOpen() && { titleGateways: screen.gatewayTargets(width, height) }),
      ...(screen.overlay && { titleOverlay: screen.overlayTargets(width, height) }),
    };
  },
};
