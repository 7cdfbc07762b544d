/** Creates the engine's game for the chosen character: from a save file, or with a new hero. */

import { clockInputs, gameInitSeed } from "../../engine/session/game-seed.ts";
import { DEFAULT_SESSION_FIXTURES, type SessionFixture } from "../../engine/session-fixtures.ts";
import { actOfLevel } from "../../engine/towns.ts";
import { CLASS_NAMES } from "../../engine/values.ts";
import { nextTask } from "../../lib/next-task.ts";
import type { Query } from "../../lib/query.ts";
import { installFixtureSelect } from "../automation/fixture-selects.ts";
import { fetchStartTown } from "../files/area-prefetch.ts";
import { coffrelLoad, configureStashGrid, dropStashPages } from "../saves/stash-page-files.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { Session } from "../state/slices/game-state.ts";
import { warmsUp } from "./entry-warm-up.ts";
import { resetConfiguredHolds } from "./held-functions.ts";
import { sessionAdapter } from "./session-adapter.ts";
import { adoptSession, destroyNativeSession } from "./session-lifecycle.ts";

export async function createGame(shell: Shell): Promise<void> {
  const { game, page } = shell;
  const session = sessionAdapter(shell);
  if (!session) throw new Error("the engine can't host a game");
  destroyNativeSession(shell);
  dropStashPages(shell);
  if (warmsUp(shell)) await fetchStartTown(shell);
  installFixtureSelect(shell);
  fillClassSelect(shell);
  // The create copies the name into the hero.
  if (game.chosenName) engineOf(shell).call("q9_session_set_character_name", game.chosenName);
  const gridConfigured = configureStashGrid(shell);

  let fixture: SessionFixture | undefined;
  if (game.pendingLoad) loadHero(shell, session, game.pendingLoad);
  else fixture = createHero(shell, session);
  // The first snapshot is slow too. A script, though, may swap the game as soon as it has started the entry.
  if (!page.automated) await nextTask();

  const snapshot = adoptSession(shell, session);
  shell.loop.clock.reset();
  resetConfiguredHolds(shell);
  page.classSelect.value = String(snapshot.playerClass);
  const { seed, act, level } = snapshot;
  game.currentFixture = fixture ?? { seed, difficulty: game.loadDifficulty, act0: act - 1, level };
  if (!gridConfigured && !configureStashGrid(shell))
    shell.stashPages.error = "Coffrel stash grid not configured; retail rows kept";
  if (shell.stashPages.enabled) void coffrelLoad(shell, game.chosenName);
}

function fillClassSelect({ page, game }: Shell): void {
  const { classSelect } = page;
  classSelect.replaceChildren(...CLASS_NAMES.map((name, id) => new Option(name, String(id))));
  classSelect.disabled = false;
  if (game.chosenClass !== null) classSelect.value = String(game.chosenClass);
}

function loadHero({ game }: Shell, session: Session, file: Uint8Array): void {
  const rc = session.createFromSave(file, game.loadDifficulty);
  game.lastLoad = { attempted: true, pending: false, rc, bytes: file.length };
  // Also after a refusal: the next new character must not start from this file.
  game.pendingLoad = null;
  if (rc !== 0) throw new Error(`loading ${game.chosenName || "the saved character"} failed with PLRSAVE2 error ${rc}`);
}

function createHero({ switches, page }: Shell, session: Session): SessionFixture {
  const fixture = newGameFixture(switches);
  if (session.create(fixture, Number(page.classSelect.value)) === 0) throw new Error("q9_session_create failed");
  return fixture;
}

/** A new hero starts in the first town on a random map, unless the switches `level` and `seed` say otherwise. */
function newGameFixture(switches: Query): SessionFixture {
  const level = switches.integer("level");
  return Object.freeze({
    ...DEFAULT_SESSION_FIXTURES[0]!,
    ...(level && { level, act0: actOfLevel(level) }),
    seed: seedOverride(switches) ?? gameInitSeed(clockInputs()),
  });
}

/** Decimal, or hexadecimal with "0x". */
function seedOverride(switches: Query): number | null {
  const seed = Number(switches.text("seed"));
  return Number.isFinite(seed) && seed >= 0 ? seed >>> 0 : null;
}
