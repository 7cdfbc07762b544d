/** One update of the page, 60 a second. */

import { bindClientRules } from "../../engine/client-rules.ts";
import { followAmbience, tellAmbientLevel } from "../audio/ambience.ts";
import { followLevelMusic } from "../audio/area-music.ts";
import { drainUnitSounds } from "../audio/drain.ts";
import { walkStep } from "../automation/scripted-walk.ts";
import { rejoinReplacedGame } from "../automation/session-swap.ts";
import { installTextWidthBackend } from "../display/text-width.ts";
import { isBlind } from "../files/fetchers.ts";
import { dropClosedCreateScreen } from "../front-end/character-creation.ts";
import { dropInterruptedFilm, pollMovieRequest } from "../front-end/cinematics.ts";
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import { silenceUnderFilm } from "../front-end/title-phases.ts";
import { advanceEngine } from "../game/advance.ts";
import { retryMissingChrome } from "../game/chrome-builders.ts";
import { sendCommands } from "../game/commands.ts";
import { refreshStatusLine } from "../game/developer-bar.ts";
import { startPlayModeGame } from "../game/enter-session.ts";
import { beginLateHolds } from "../game/held-functions.ts";
import { guardSession } from "../game/session-lifecycle.ts";
import { markWorldWrites, readWorld } from "../game/world-read.ts";
import { advanceRealmClientUnits, skipPause } from "../joined/connection/client-frame.ts";
import { leaveLostPerson } from "../npc/conversation-screen.ts";
import { pollObjectSpeech } from "../npc/object-speech.ts";
import { stepMenus } from "../panels/game-menu.ts";
import { pollUiEvents } from "../panels/server-windows.ts";
import { queueHeldRepeats } from "../picking/pointer-owners.ts";
import { installHoverPick } from "../picking/pointer-target.ts";
import { takeEarlyPress } from "../picking/world-press.ts";
import { stepAutosave } from "../saves/autosave.ts";
import { isConnected, runsHere, sceneIsShown } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import { forgetHeroRecords } from "../state/slices/hero-state.ts";

interface Update {
  /** Exactly one game tick, whatever the clock owes: a script's single step. */
  readonly forceTick: boolean;
  /** Asked for by the frame loop and not by a script. */
  readonly live: boolean;
}

/** A step that returns `END` ends the update. */
const END = Symbol("end of the update");
type UpdateStep = (shell: Shell, update: Update) => unknown;

const UPDATE_STEPS: readonly UpdateStep[] = [
  flushTouch,
  dropClosedCreateScreen,
  dropInterruptedFilm,
  drainUnitSounds,
  ({ hero }) => forgetHeroRecords(hero),
  silenceUnderFilm,
  stepFrontEnd,
  startPlayModeGame,
  pollMovieRequest,
  endUnlessPlaying,
  ({ chrome }) => chrome.gameCursor?.step(),
  leaveLostPerson,
  (shell) => stepMenus(shell) && END,
  (shell) => gameStandsStill(shell) && END,
  ({ npc }) => void npc.realmNpc?.setOut(),
  bindEngine,
  pollObjectSpeech,
  (shell) => rejoinReplacedGame(shell) && END,
  skipPause,
  beginLateHolds,
  takeEarlyPress,
  sendCommands,
  runClocks,
  ({ automation }) => automation.tickWorker?.park(),
  followEngineWorld,
  pollUiEvents,
  (shell) => shell.game.advanced > 0 && walkStep(shell),
  stepAutosave,
  retryMissingChrome,
  refreshStatusLine,
];

export function update(shell: Shell, { forceTick = false, live = false }: Partial<Update> = {}): void {
  UPDATE_STEPS.some((step) => step(shell, { forceTick, live }) === END);
}

/** Presses that the touch layer holds back until a finger has settled. */
function flushTouch(): void {
  window.__q9TouchInput?.flush();
}

function stepFrontEnd(shell: Shell, { forceTick }: Update) {
  if (shell.screen === SCREEN.GAME) return;
  const frontEnd = currentFrontEnd(shell);
  frontEnd?.step(shell);
  if (frontEnd?.update?.(shell) !== false) shell.loop.hasMoved = true;
  if (serverRunsBehindScreen(shell)) advanceEngine(shell, forceTick);
  pollMovieRequest(shell);
  return END;
}

/** A local server must go on under an act's film and its loading screen: its packets complete the act change. */
function serverRunsBehindScreen(shell: Shell): boolean {
  if (!runsHere(shell)) return false;
  const isReloading = shell.joined.realmReloading && isConnected(shell);
  if (shell.screen === SCREEN.CINEMATICS) return isReloading || sceneIsShown(shell);
  // Once the scene is built, the server waits for its first frame.
  return shell.screen === SCREEN.SKAR_LOBBY && isReloading && !sceneIsShown(shell);
}

function endUnlessPlaying(shell: Shell) {
  if (shell.screen !== SCREEN.GAME || shell.game.stage === "entering") return END;
}

/** Whether a local game stands still, as its player can't see what may kill his hero. An online server can't wait. */
function gameStandsStill(shell: Shell): boolean {
  const waits = runsHere(shell) && (isBlind(shell) || shell.page.isUpright());
  // Otherwise all that an impatient player clicks meanwhile would take effect at once when the game goes on.
  if (waits) shell.input.commands.drain();
  return waits;
}

/** Lets the engine answer for the page's rules from the first game on. */
function bindEngine(shell: Shell): void {
  if (!engineIsReady(shell)) return;
  markWorldWrites(shell);
  installHoverPick(shell);
  bindClientRules(engineOf(shell));
  installTextWidthBackend(engineOf(shell));
}

/** Ticks the local server, or the client of a remote one. A held mouse button repeats once per tick. */
function runClocks(shell: Shell, { forceTick }: Update): void {
  const { game } = shell;
  const { session } = game;
  if (!session) {
    queueHeldRepeats(shell, advanceRealmClientUnits(shell, forceTick));
    return;
  }
  // The snapshot may be a step behind, and the engine needs a new level's ambience before that level's first tick. A
  // joined game follows its client's level, which may differ from the server's at a border.
  if (shell.audio.ambient && !sceneIsShown(shell)) guardSession(shell, () => tellAmbientLevel(shell, session.level()));
  const ticks = advanceEngine(shell, forceTick);
  game.advanced = sceneIsShown(shell) ? game.localClientFrames : ticks;
  queueHeldRepeats(shell, game.advanced);
}

/** Reads the engine's world for a game that isn't joined. A joined one gets its world, and its music, from packets. */
function followEngineWorld(shell: Shell, { live }: Update): void {
  const { game } = shell;
  const { session } = game;
  if (!session || sceneIsShown(shell)) return;
  guardSession(shell, () => {
    // Seven updates in twelve run no tick and can keep the last read.
    if (!live || game.worldDirty) readWorld(shell, session);
  });
  if (!game.session) return;
  followAmbience(shell, game.snapshot.level);
  followLevelMusic(shell, game.snapshot.level);
}
