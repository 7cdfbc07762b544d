/** Enters a single-player game: creates it, builds what the game screen needs, and joins it. */

import { LOADING_FILES } from "../../front-end/loading-screen.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { startGameMusic } from "../audio/area-music.ts";
import { fitView } from "../display/display.ts";
import { bringAll } from "../files/fetchers.ts";
import { enterLocalRealm } from "../joined/connection/join.ts";
import { loadSavedAutomap } from "../saves/automap-file.ts";
import { resetAutosave } from "../saves/autosave.ts";
import { persistCurrentCharacter } from "../saves/write-character.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { loadSessionTerrain } from "../world/terrain.ts";
import { buildLocalChrome } from "./chrome-builders.ts";
import { createGame } from "./create-game.ts";
import { type GameEntry, nextEntryTask } from "./entry.ts";
import { fetchInterfaceArt, fetchPanelArt, warmsUp, warmUp } from "./entry-warm-up.ts";
import { prepareFirstFrame } from "./first-frame.ts";
import { sessionAdapter } from "./session-adapter.ts";
import { hasGame, stopSession } from "./session-lifecycle.ts";

/**
 * In this order, each in a task of its own so that the page stays responsive. A failure skips the rest, and so does the
 * player who leaves: `leaveGame` then releases what has been built.
 */
const ENTRY_STEPS: readonly ((shell: Shell, entry: GameEntry) => unknown)[] = [
  createGame,
  fetchInterfaceArt,
  (shell, { signal }) => buildLocalChrome(shell, () => nextEntryTask(shell, signal)),
  loadSavedAutomap,
  startGameMusic,
  loadTerrain,
  warmUp,
  publishSession,
  saveAtOnce,
  grantSkills,
  (shell) => shell.game.localRealm && enterLocalRealm(shell),
  (shell, { signal }) => prepareFirstFrame(shell, signal),
  fetchPanelArt,
];

/** Starts the game that the character screens have set up, unless one was started or the engine can't host it. */
export function startEntryOnce(shell: Shell): void {
  if (!hasGame(shell) && sessionAdapter(shell)) void bootstrapSession(shell);
}

/** The switch `play=1` starts the first game as soon as the engine is ready. */
export function startPlayModeGame(shell: Shell): void {
  if (shell.playMode && shell.page.entry.retail && shell.game.stage === "none") startEntryOnce(shell);
}

/** Resolves when the entry has ended. It never rejects: a failure is kept in `sessionError`. */
export async function bootstrapSession(shell: Shell): Promise<void> {
  const { game } = shell;
  if (game.stage !== "entering") game.entry = enterSession(shell);
  await game.entry;
}

async function enterSession(shell: Shell): Promise<void> {
  const { game, connection } = shell;
  const entry: GameEntry = { hero: game.hero, signal: game.latestGame.begin() };
  fitView(shell);
  game.stage = "entering";
  game.sessionError = "";
  try {
    await takeSteps(shell, entry);
  } catch (error) {
    if (entry.signal.aborted) return;
    stopSession(shell, error);
  }
  game.stage = "entered";
  connection.joinLoading.ready();
  // The frame loop has paused during the entry. Without this, a redraw would draw the first frame inside a game tick.
  shell.loop.rafAt = shell.page.now();
}

async function takeSteps(shell: Shell, entry: GameEntry): Promise<void> {
  const { joinLoading } = shell.connection;
  if (warmsUp(shell)) await unlessAborted(entry.signal, bringAll(shell, Object.values(LOADING_FILES)));
  // The frame loop draws the loading screen, which moves on with each step.
  joinLoading.start();
  for (const step of ENTRY_STEPS) {
    await step(shell, entry);
    entry.signal.throwIfAborted();
    joinLoading.step();
    await nextEntryTask(shell, entry.signal);
  }
}

function loadTerrain(shell: Shell): void {
  const { currentFixture } = shell.game;
  if (shell.terrain.enabled && currentFixture) loadSessionTerrain(shell, currentFixture.act0);
}

/** Puts a new character into the list without waiting for the first autosave. */
function saveAtOnce(shell: Shell): void {
  resetAutosave(shell);
  if (shell.game.hero.name) void persistCurrentCharacter(shell);
}

/** Gives scripts `window.__q9.session`. */
function publishSession({ game, page }: Shell): void {
  const session = {
    fixture: game.currentFixture,
    snapshot: () => game.session?.snapshot(),
    move: (x: number, y: number) => game.session?.move(x, y),
    pickup: (itemId: number) => game.session?.pickup(itemId),
    tick: (ticks = 1) => game.session?.tick(ticks),
  };
  Object.assign(page.boot() ?? {}, { session });
}

/** The switch `skills=36:5,54:1` sets skill levels. */
function grantSkills(shell: Shell): void {
  for (const grant of shell.switches.text("skills")?.split(",") ?? []) {
    const [skill, level = 0] = grant.split(":").map(Number);
    if (grant) engineOf(shell).call("q9_session_fixture_skill_level", skill!, level);
  }
}
