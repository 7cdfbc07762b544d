/** Creates the engine's game for the chosen character: from a save file, or with a new hero. */

import { clockInputs, gameInitSeed } from "../../engine/session/game-seed.ts";
import { DEFAULT_SESSION_FIXTURES, type SessionFixture } from "../../engine/session-fixtures.ts";
import { actOfLevel } from "../../engine/towns.ts";
import { CLASS_NAMES } from "../../engine/values.ts";
import type { Query } from "../../lib/query.ts";
import type { StoredCharacter } from "../../saves/save-store.ts";
import { installFixtureSelect } from "../automation/fixture-selects.ts";
import { fetchStart } from "../files/area-prefetch.ts";
import { coffrelLoad, configureStashGrid, dropStashPages } from "../saves/stash-page-files.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { GameHero, Session } from "../state/slices/game-state.ts";
import { type GameEntry, nextEntryTask } from "./entry.ts";
import { warmsUp } from "./entry-warm-up.ts";
import { keepConfiguredHolds } from "./held-functions.ts";
import { sessionAdapter } from "./session-adapter.ts";
import { adoptSession, destroyNativeSession } from "./session-lifecycle.ts";

export async function createGame(shell: Shell, entry: GameEntry): Promise<void> {
  const { hero, signal } = entry;
  const { game, page } = shell;
  const session = sessionAdapter(shell);
  if (!session) throw new Error("the engine can't host a game");
  destroyNativeSession(shell);
  dropStashPages(shell);
  if (warmsUp(shell)) await fetchStart(shell, entry);
  installFixtureSelect(shell);
  fillClassSelect(shell, hero);
  // The create copies the name into the hero.
  if (hero.name) engineOf(shell).call("q9_session_set_character_name", hero.name);
  const gridConfigured = configureStashGrid(shell, true);

  let fixture: SessionFixture | undefined;
  if (hero.stored) loadHero(shell, session, hero, hero.stored);
  else fixture = createHero(shell, session);
  // From here on, whoever leaves the game also releases the engine's.
  game.session = session;
  // The first snapshot is slow too. A script, though, may swap the game as soon as it has started the entry.
  if (!page.automated) await nextEntryTask(shell, signal);

  const snapshot = adoptSession(shell, session);
  shell.loop.clock.reset();
  keepConfiguredHolds(shell);
  page.classSelect.value = String(snapshot.playerClass);
  const { seed, act, level } = snapshot;
  game.currentFixture = fixture ?? { seed, difficulty: hero.difficulty, act0: act - 1, level };
  if (!gridConfigured && !configureStashGrid(shell, true))
    shell.stashPages.error = "Coffrel stash grid not configured; retail rows kept";
  if (shell.stashPages.enabled) void coffrelLoad(shell, hero.name);
}

function fillClassSelect({ page }: Shell, { playerClass }: GameHero): void {
  const { classSelect } = page;
  classSelect.replaceChildren(...CLASS_NAMES.map((name, id) => new Option(name, String(id))));
  classSelect.disabled = false;
  if (playerClass !== null) classSelect.value = String(playerClass);
}

function loadHero({ game }: Shell, session: Session, hero: GameHero, stored: StoredCharacter): void {
  const rc = session.createFromSave(stored, hero.difficulty);
  game.lastLoad = { attempted: true, pending: false, rc, bytes: stored.bytes.length };
  if (rc !== 0) throw new Error(`loading ${hero.name || "the saved character"} failed with PLRSAVE2 error ${rc}`);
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
