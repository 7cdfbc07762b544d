/**
 * Ends what lives as long as one game. Each slice keeps such state in a record of its own, which is replaced as a whole:
 * a new field belongs there, unless it is to outlive the game.
 */
import type { Page } from "./page.ts";
import type { Shell } from "./shell.ts";
import { newGameAudio } from "./slices/audio-state.ts";
import { createAutomapState } from "./slices/automap-state.ts";
import { newGameChrome } from "./slices/chrome-state.ts";
import { newGameConnection } from "./slices/connection-state.ts";
import { createFrameState } from "./slices/frame-state.ts";
import { newGameProgress } from "./slices/game-state.ts";
import { newHeroPanels } from "./slices/hero-state.ts";
import { newGameHud } from "./slices/hud-state.ts";
import { newGameInput } from "./slices/input-state.ts";
import { newGameItems } from "./slices/items-state.ts";
import { newJoinedGame } from "./slices/joined-state.ts";
import { closeMenus } from "./slices/menus-state.ts";
import { createMessagesState } from "./slices/messages-state.ts";
import { newGameTalk } from "./slices/npc-state.ts";
import { newGamePanels } from "./slices/panels-state.ts";
import { newGameSaving } from "./slices/saves-state.ts";
import { newGamePlayers } from "./slices/social-state.ts";
import { newGameTerrain } from "./slices/terrain-state.ts";

const NEW_RECORDS: { readonly [Slice in keyof Shell]?: (page: Page) => Partial<Shell[Slice]> } = {
  audio: newGameAudio,
  automap: createAutomapState,
  chrome: newGameChrome,
  connection: newGameConnection,
  frame: createFrameState,
  game: newGameProgress,
  hero: newHeroPanels,
  hud: newGameHud,
  input: newGameInput,
  items: newGameItems,
  joined: newJoinedGame,
  messages: createMessagesState,
  npc: newGameTalk,
  panels: newGamePanels,
  saves: newGameSaving,
  social: newGamePlayers,
  terrain: newGameTerrain,
};

/** Every way out of a game leads through here, also out of one whose join has failed. */
export function endGame(shell: Shell): void {
  shell.joined.latestScene.end();
  // What it still had to decode in idle time would keep it in memory.
  shell.chrome.monsterRenderer?.resetSession();
  for (const [slice, newRecord] of Object.entries(NEW_RECORDS)) {
    Object.assign(shell[slice as keyof Shell], newRecord(shell.page));
  }
  shell.connection.joinLoading.fail();
  shell.hud.beltPopup.mouseLeave();
  // A menu that stayed open would pause the next game, and the last clicks were meant for this one's hero.
  closeMenus(shell);
  shell.input.commands.drain();
}
