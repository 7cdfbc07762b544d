/**
 * The client's own frame, 25 a second: its units walk the paths that the server gave them, and their effects advance.
 * Nothing here starts or predicts a move.
 */

import { UNIT_TYPE, unitKey } from "../../../engine/values.ts";
import { GAME_STEP, STEP } from "../../../lib/game-clock.ts";
import type { EngineProtocol } from "../../../online/protocol/engine-protocol.ts";
import { playCombatSounds, playObjectUses, skipSounds, stepRemoteSounds } from "../../audio/joined-sounds.ts";
import { placeSounds } from "../../audio/play.ts";
import { gameTick, heroLevel, isConnected, runsHere, sceneIsShown } from "../../state/current-game.ts";
import { SCREEN } from "../../state/screens.ts";
import { engineOf, type Shell } from "../../state/shell.ts";
import { protocolOf } from "../../state/slices/connection-state.ts";
import { refreshRealmView } from "../refresh-view.ts";
import { syncRealmScene } from "../scene-sync.ts";
import { ensureUnitFx } from "./unit-effects.ts";

/** Keeps a sum of update steps from falling just short of a whole game step. */
const ROUNDING_MS = 1e-6;
/** In client frames. A remote game that has stood still for longer was paused. */
const LONGEST_STALL = 25;
/** In client frames. By then every unit has come to where the server last sent it. */
const LONGEST_WALK = 2500;
/** In client frames. When nothing has arrived for longer, the page itself has slept, and packets have piled up. */
const LONGEST_SILENCE = 50;
/** In milliseconds. What has piled up arrives over several updates. */
const CATCH_UP = 500;

/** Null for a game without a connection: it stands still, on the last picture. */
const movingClient = (shell: Shell) => (isConnected(shell) && sceneIsShown(shell) ? protocolOf(shell) : null);

/**
 * Runs the client frames that are due and returns their number. A remote game calls it on every update; a local game
 * calls it `forced`, for exactly one frame, after each tick of its server.
 */
export function advanceRealmClientUnits(shell: Shell, forced: boolean): number {
  const { connection } = shell;
  const protocol = movingClient(shell);
  if (!protocol) return 0;

  const owed = forced ? GAME_STEP : connection.realmGameClock + STEP;
  const frames = Math.floor((owed + ROUNDING_MS) / GAME_STEP);
  connection.realmGameClock = Math.max(0, owed - frames * GAME_STEP);
  for (let frame = 0; frame < frames; frame++) runClientFrame(shell, protocol);
  if (frames > 0) readBack(shell, protocol);
  // After the server's own sounds, so that a level-up that the server has announced isn't heard twice.
  for (let frame = 0; frame < frames; frame++) stepRemoteSounds(shell);
  return frames;
}

/**
 * Makes up for a pause. A remote game goes on while the page doesn't: in a hidden tab, under the game menu, during a
 * film and while an act loads. Its units take the steps that they have missed, and missed sounds are dropped. Call it
 * before each delivery: units that only the delivery sets off must not take those steps. Returns how many frames the
 * pause has lasted, 0 for none.
 */
export function walkThroughPause(shell: Shell): number {
  const { connection, page } = shell;
  const protocol = runsHere(shell) ? null : movingClient(shell);
  if (!protocol) return 0;
  connection.clientStepAt ??= page.now();
  const missed = Math.floor((page.now() - connection.clientStepAt) / GAME_STEP);
  const isPaused = missed > LONGEST_STALL;
  if (isPaused) {
    const steps = missed - connection.pauseSteps;
    if (steps > LONGEST_SILENCE) connection.silentUntil = page.now() + CATCH_UP;
    for (let step = 0; step < Math.min(steps, LONGEST_WALK); step++) protocol.q9gsClientMotionTick();
    connection.pauseSteps = missed;
  }
  if (isPaused || page.now() < connection.silentUntil) skipSounds(shell, protocol);
  return isPaused ? missed : 0;
}

/** Ends a pause. Call it once per update, before the player's commands are sent. */
export function skipPause(shell: Shell): void {
  const { connection, joined, page } = shell;
  if (!movingClient(shell)) return;
  const missed = walkThroughPause(shell);
  connection.clientStepAt = page.now();
  connection.pauseSteps = 0;
  if (missed === 0) return;
  joined.realmAnimationFrame += Math.min(missed, LONGEST_WALK);
  refreshRealmView(shell);
}

function runClientFrame(shell: Shell, protocol: EngineProtocol): void {
  const { joined } = shell;
  protocol.q9gsClientMotionTick();
  joined.realmAnimationFrame++;
  shell.loop.hasMoved = true;
  playObjectUses(shell, protocol);
  const level = heroLevel(shell);
  shell.connection.areaAudio?.step(level, joined.realmAnimationFrame);
  noteArrival(shell, level);
  updatePlayerStates(shell);
}

/** The monsters are read first: the combat sounds take their modes and frames from these views. */
function readBack(shell: Shell, protocol: EngineProtocol): void {
  const { joined, connection } = shell;
  joined.realmMonsterViews = protocol.q9gsClientMonsters();
  placeSounds(shell);

  const { events, tick } = protocol.q9gsClientTakeUnitFx();
  // The hero's own start sounds are played with the combat sounds.
  const heroGuid = joined.realmPlayerView?.guid;
  ensureUnitFx(shell)?.step(events, tick, (one) => one.unitType === UNIT_TYPE.player && one.unitGuid === heroGuid);
  playCombatSounds(shell, protocol);

  joined.realmRosterView = protocol.q9gsClientPlayers();
  joined.realmPlayerView = protocol.q9gsClientPlayerState();
  joined.realmMissileViews = protocol.q9gsClientMissiles();
  connection.reassignFade.observe(joined.realmRosterView, joined.realmPlayerView, shell.page.now());
  // A roof lifts when the hero's own steps bring him under it, without a packet.
  syncRealmScene(shell);
}

/**
 * Starts the banner with the level's name when the hero enters a level, and on a game's first frame. Waits for the end
 * of an act's film, under which nobody would see it.
 */
function noteArrival(shell: Shell, level: number): void {
  if (shell.screen !== SCREEN.GAME) return;
  if (level <= 0 || (level === shell.game.entryBannerLevel && gameTick(shell) !== 1)) return;
  shell.game.entryBannerLevel = level;
  shell.game.entryBannerAt = gameTick(shell);
}

/** Updates the overlays of the players' states. They start anew for a player who comes back into view. */
function updatePlayerStates(shell: Shell): void {
  const { connection, joined } = shell;
  const { stateFx } = shell.chrome;
  const engine = engineOf(shell);
  connection.stateFx = new Map();
  if (!stateFx || !joined.realmPlayerView || !engine.has("q9_realm_client_unit_state")) return;
  const t = joined.realmAnimationFrame;
  const players = [joined.realmPlayerView, ...joined.realmRosterView];
  const guids = new Map(players.map(({ guid }) => [unitKey(UNIT_TYPE.player, guid), guid]));
  try {
    stateFx.retain(new Set(t === 1 ? [] : guids.keys()));
    for (const [key, guid] of guids) {
      const holds = (state: number) => engine.call("q9_realm_client_unit_state", UNIT_TYPE.player, guid, state) === 1;
      connection.stateFx.set(key, stateFx.update(holds, { key, t }));
    }
  } catch (error) {
    connection.realmChromeError ||= `state fx: ${error}`;
  }
}
