import assert from "node:assert/strict";
import { test } from "node:test";
import { update } from "../loop/update.ts";
import { SCREEN } from "../state/screens.ts";
import { showGameScreen } from "../state/slices/front-end-state.ts";
import { playing } from "../testing/fake-shell.ts";
import { cinematics, dropInterruptedFilm } from "./cinematics.ts";
import { lobby } from "./lobby.ts";
import { setTitlePhase, silenceUnderFilm } from "./title-phases.ts";

Object.assign(globalThis, { window: {} });

function underFilm() {
  const { shell } = playing();
  shell.screen = SCREEN.CINEMATICS;
  shell.frontEnd.cinematicsReturnTo = SCREEN.GAME;
  return shell;
}

test("an act change doesn't cut its film short; the film ends on the screen that the game has reached", () => {
  for (const reached of [[SCREEN.SKAR_LOBBY], [SCREEN.SKAR_LOBBY, SCREEN.GAME]]) {
    const shell = underFilm();
    for (const screen of reached) showGameScreen(shell, screen);
    dropInterruptedFilm(shell);
    assert.equal(shell.screen, SCREEN.CINEMATICS);
    cinematics.key?.(shell, { code: "Escape", repeat: false } as never);
    assert.equal(shell.screen, reached.at(-1));
  }
});

test("a new act's film comes before its first picture, as soon as the scene behind the loading screen is up", () => {
  const { shell } = playing();
  const noFilm = 0;
  shell.screen = SCREEN.SKAR_LOBBY;
  shell.connection.realmFlow = { protocol: { q9gsClientTakeMovie: () => noFilm } } as never;
  const films = [false, true].map((isUp) => {
    shell.joined.realmSceneActive = isUp;
    update(shell);
    return [...shell.frontEnd.inGameMovies];
  });
  assert.deepEqual([films, shell.screen], [[[], [noFilm]], SCREEN.SKAR_LOBBY]);
});

test("a second press of Escape that was meant for the film doesn't leave a game that has long been loading", () => {
  const shell = underFilm();
  const { joinLoading } = shell.connection;
  shell.frontEnd.cinematicsReturnTo = SCREEN.SKAR_LOBBY;
  shell.joined.realmAnimationFrame = 1;
  joinLoading.start();
  for (let i = 0; i < 200; i++) joinLoading.step();
  const press = { code: "Escape", repeat: false } as never;
  assert.deepEqual(
    [cinematics, lobby].map((screen) => screen.key?.(shell, press)),
    [true, false],
  );
});

test("a game that ends under its film stops the film, and the film menu no longer leads into that game", () => {
  const shell = underFilm();
  const { frontEnd } = shell;
  let stops = 0;
  frontEnd.cinematics.object = { stop: () => stops++ } as never;
  shell.screen = SCREEN.TITLE;
  dropInterruptedFilm(shell);
  assert.deepEqual([stops, frontEnd.cinematics.object, frontEnd.cinematicsReturnTo], [1, null, SCREEN.TITLE]);
});

test("the game is silent under a film, and heard again after it", () => {
  const shell = underFilm();
  const heard: number[] = [];
  shell.audio.volume.attach("music", { setVolume: (volume) => void heard.push(volume) });
  const film = { playing: true };
  shell.frontEnd.cinematics.object = film as never;
  silenceUnderFilm(shell);
  film.playing = false;
  silenceUnderFilm(shell);
  assert.deepEqual(heard, [0.5, 0, 0.5]);
});

test("the title's films share one sound output, which is closed after the last", () => {
  const { shell } = playing();
  let closed = 0;
  shell.audio.film = { close: () => closed++ } as never;
  const closedBy = (["vrelholt", "menu"] as const).map((phase) => {
    setTitlePhase(shell, phase);
    return closed;
  });
  assert.deepEqual(closedBy, [0, 1]);
});
