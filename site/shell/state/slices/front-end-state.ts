/** The screens that the title menu leads to, each built on first use. */
import type { CharacterSelectScreen } from "../../../front-end/characters/charselect.ts";
import { createCharacterEntryReader } from "../../../front-end/characters/title-single-player-route.ts";
import type { CharacterCreate } from "../../../front-end/creation/charcreate.ts";
import type { CreditsScreen } from "../../../front-end/credits-screen.ts";
import type { CinematicsScreen } from "../../../front-end/films/cinematics-screen.ts";
import type { OtherMultiplayerScreen } from "../../../front-end/other-multiplayer.ts";
import { lazy, none } from "../lazy.ts";
import { SCREEN } from "../screens.ts";
import type { Shell } from "../shell.ts";

/** A running game, or the loading screen of its next act. */
type GameScreen = typeof SCREEN.GAME | typeof SCREEN.SKAR_LOBBY;

export const createFrontEndState = () => ({
  credits: lazy<CreditsScreen>(),
  /** Updates spent on the credits; the roll is drawn from them. */
  creditsTick: 0,
  cinematics: lazy<CinematicsScreen>(),
  cinematicsReturnTo: SCREEN.TITLE as typeof SCREEN.TITLE | GameScreen,
  /** Every film that a game has asked for, and those of them that could not be shown. */
  inGameMovies: [] as number[],
  inGameMoviesUnmapped: [] as number[],
  otherMultiplayer: lazy<OtherMultiplayerScreen>(),
  charCreate: lazy<CharacterCreate>(),
  /** The creation screen on which OK was pressed last, until the store or the realm has answered. */
  creating: none<CharacterCreate>(),
  /** The flags that the engine accepted for the last new character. */
  lastClientSaveFlags: none<number>(),
  /** Reads the saved characters on the way to the character screens. */
  characterEntryReader: createCharacterEntryReader(),
  charSelect: lazy<CharacterSelectScreen>(),
  /** The error line of character selection. */
  charSelectError: "",
});

export type FrontEndState = ReturnType<typeof createFrontEndState>;

/** Shows the screen now, or after the game's film that is playing: an act change goes on under its film. */
export function showGameScreen(shell: Shell, screen: GameScreen): void {
  const { frontEnd } = shell;
  if (shell.screen === SCREEN.CINEMATICS && frontEnd.cinematicsReturnTo !== SCREEN.TITLE) {
    frontEnd.cinematicsReturnTo = screen;
  } else {
    shell.screen = screen;
  }
}
