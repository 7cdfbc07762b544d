/** One update of the page, 60 a second. */

import { followLevelMusic } from "../audio/area-music.ts";
import { dropClosedCreateScreen } from "../front-end/character-creation.ts";
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import { advanceEngine } from "../game/advance.ts";
import { startPlayModeGame } from "../game/enter-session.ts";
import { guardSession } from "../game/session-lifecycle.ts";
import { refreshStatusLine } from "../game/status-line.ts";
import { markWorldWrites, readWorld } from "../game/world-read.ts";
import { stepAutosave } from "../saves/autosave.ts";
import { SCREEN } from "../state/screens.ts";
import { engineIsReady, type Shell } from "../state/shell.ts";

export interface UpdateOptions {
  /** Exactly one game tick, whatever the clock owes: a script's single step. */
  readonly forceTick: boolean;
  /** Asked for by the frame loop and not by a script. */
  readonly live: boolean;
}

interface Update extends UpdateOptions {
  /** Engine ticks that this update has run so far. */
  ticks: number;
}

/** A step that returns `END` ends the update. */
const END = Symbol("end of the update");
type UpdateStep = (shell: Shell, update: Update) => unknown;

const UPDATE_STEPS: readonly UpdateStep[] = [
  flushTouch,
  dropClosedCreateScreen,
  // TODO(sound): drainUnitSounds
  // TODO(skills): clear the cached advancement record and class skills
  stepFrontEnd,
  startPlayModeGame,
  // TODO(npc): pollMovieRequest, the act films that a game asks for
  endUnlessPlaying,
  // TODO(create): while the game menu is open, step it and the controls panel, drain the commands and return END
  bindEngine,
  // TODO(workers): rejoinReplacedGame
  // TODO(game): sendCommands
  runClocks,
  // TODO(workers): park the tick worker
  followEngineWorld,
  (shell) => stepAutosave(shell, { fromPackets: false, joined: false }),
  refreshStatusLine,
];

export function update(shell: Shell, { forceTick = false, live = false }: Partial<UpdateOptions> = {}): void {
  const current: Update = { forceTick, live, ticks: 0 };
  UPDATE_STEPS.some((step) => step(shell, current) === END);
}

/** Presses that the touch layer holds back until a finger has settled. */
function flushTouch(): void {
  window.__q9TouchInput?.flush();
}

function stepFrontEnd(shell: Shell) {
  if (shell.screen === SCREEN.GAME) return;
  const frontEnd = currentFrontEnd(shell);
  frontEnd?.step(shell);
  frontEnd?.update?.(shell);
  // TODO(game): keep the local server running
  return END;
}

function endUnlessPlaying(shell: Shell) {
  if (shell.screen !== SCREEN.GAME || shell.game.sessionEntering) return END;
}

/** Lets the engine answer for the page's rules from the first game on. */
function bindEngine(shell: Shell): void {
  if (!engineIsReady(shell)) return;
  markWorldWrites(shell);
  // TODO(game): bindClientRules, installTextWidthBackend, hover pick
}

function runClocks(shell: Shell, update: Update): void {
  // TODO(sound): tell the engine a new level's ambience before that level's first tick
  update.ticks = advanceEngine(shell, update.forceTick);
}

/** A joined game gets its world, and its music, from packets instead. */
function followEngineWorld(shell: Shell, { live }: Update): void {
  const { game } = shell;
  const { session } = game;
  if (!session) return;
  guardSession(shell, () => {
    // Seven updates in twelve run no tick and can keep the last read.
    if (!live || game.worldDirty) readWorld(shell, session);
    // TODO(workers): the next step of a scripted walk, if a tick ran
  });
  if (!game.session || !game.snapshot) return;
  // TODO(sound): follow the level and the period of day with the ambience
  followLevelMusic(shell, game.snapshot.level);
}

declare global {
  interface Window {
    __q9TouchInput?: { flush(): void };
  }
}
