/** Which pieces of the game screen are drawn in this frame. */
import { chromeGates } from "../../joined/view/scene-chrome.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

export const sceneChrome = (shell: Shell) =>
  chromeGates({
    engineLive: shell.game.session !== null,
    realmSceneActive: sceneIsShown(shell),
    hasPointerLayer: shell.chrome.pointerLayer !== null,
    hasControlPanel: shell.chrome.controlPanel !== null,
    hasBelt: shell.chrome.beltRenderer !== null,
    hasSkillSelect: shell.chrome.skillSelect !== null,
    clearScreen: false,
    screenIsGame: shell.screen === SCREEN.GAME,
  });
