/** The single-player game that runs in the engine, the character it is started with, and the last read of the world. */
import type { PrecisePoint, SessionMotion } from "../../../engine/parsers/session-side-records.ts";
import { normalizeSnapshot, type SessionSnapshot } from "../../../engine/parsers/session-snapshot.ts";
import type { StatUpdateWatch } from "../../../engine/session/stat-update-watch.ts";
import type { SessionFixture } from "../../../engine/session-fixtures.ts";
import { createLatest } from "../../../lib/latest.ts";
import type { Query } from "../../../lib/query.ts";
import type { StoredCharacter } from "../../../saves/save-store.ts";
import { none } from "../lazy.ts";

/** Creates, advances and reads the engine's game; made by `sessionAdapter`. Engine errors reach the caller. */
export interface Session {
  /** Starts a game with a new hero. Returns 0 when the engine refuses. */
  create(fixture: SessionFixture, playerClass?: number): number;
  /** Starts a game with a saved hero. Returns 0, or the engine's error code for the file. */
  createFromSave(character: StoredCharacter, difficulty: number): number;
  /** Runs server ticks and delivers their packets to a joined client. */
  tick(ticks: number): number;
  playerCoords(): PrecisePoint | null;
  motion(): Partial<SessionMotion>;
  snapshot(): SessionSnapshot;
  /** The same for a caller that already holds the world (`withWorldHeld`). */
  readSnapshot(): SessionSnapshot;
  level(): number;
  /** Both return 1 when a packet was sent, else 0. */
  move(x: number, y: number): number;
  pickup(itemId: number): number;
  useItem(itemId: number): number;
  useItemAction(targetId: number, useId: number): number;
  destroy(): void;
}

/** Whom a game begins with. Single player takes it once, when the player has chosen. */
export interface GameHero {
  /** Empty for a hero who is never saved. */
  readonly name: string;
  /** Null for the first class. */
  readonly playerClass: number | null;
  /** Null for a new hero, and for one who lives on a server. */
  readonly stored: StoredCharacter | null;
  readonly difficulty: number;
}

/** Ends with the game. The engine's session, which a script can replace under a joined game, is below. */
export const newGameProgress = () => ({
  /** The world as last read, from the engine or from packets. */
  snapshot: normalizeSnapshot(null),
  motion: {} as Partial<SessionMotion>,
  /** The world may have changed since it was read from the engine. */
  worldDirty: true,
  /** The mode of each monster at the last read from the engine, by `unitKey`; a change of mode can reveal a hit. */
  monsterHitMode: new Map() as ReadonlyMap<string, number>,
  heroStatWatch: none<StatUpdateWatch>(),
  /** Client frames of a joined local game that the last engine advance ran. */
  localClientFrames: 0,
  /** The steps that the world on screen took in the last update of a local game: those frames, or else ticks. */
  advanced: 0,
  /** The level that the hero last arrived in (-1: none), and `gameTick` at that moment. */
  entryBannerLevel: -1,
  entryBannerAt: 0,

  /** The hand that gave the last skill command; it selects the cast sound. */
  castHand: "right" as "left" | "right",
  /** A corpse that was clicked and that the server still lists. */
  pendingCorpseRecovery: none<number>(),
  /** The last commands of their kind, for scripts. */
  lastMoveCommand: none<MoveRecord>(),
  lastCorpseRecovery: none<{ readonly id: number; readonly result: 1 }>(),
  lastBeltCommand: none<{ readonly slot: number; readonly merc: boolean; readonly sent: boolean }>(),
  lastBeltToCursor: none<{ readonly itemId: number; readonly sent: boolean }>(),
  lastRunToggle: none<{ readonly x: number; readonly y: number; readonly before: boolean; readonly after: boolean }>(),
  lastWarpTaken: none<{ readonly id: number; readonly x: number; readonly y: number }>(),
});

/**
 * What has become of the last single-player game. While one is being entered, the frame loop runs no updates and draws
 * only the loading screen. A game that has failed counts as entered until the player leaves it.
 */
type GameStage = "none" | "entering" | "entered" | "left";

interface MoveRecord {
  readonly type: number;
  readonly x: number;
  readonly y: number;
  readonly directional: false;
  readonly held: boolean;
}

interface SkillRecord {
  readonly skill: number;
  /** 0 for the ground. */
  readonly targetId: number;
  readonly result: 1;
  readonly held: boolean;
  /** Counts the page's skill commands. */
  readonly serial: number;
}

/** Reveals every room next to the hero's once. */
const DEFAULT_JOIN_REVEAL = 2;

export const newHero = (name: string, playerClass: number | null): GameHero => ({
  name,
  playerClass,
  stored: null,
  difficulty: 0,
});

export const createGameState = (switches: Query) => ({
  ...newGameProgress(),
  /** Single-player games are joined as a client of the engine's server; off only with the switch `localrealm=0`. */
  localRealm: !switches.is("localrealm", "0"),
  /** How that join reveals rooms; the engine interprets the number. */
  joinReveal: Number(switches.text("joinreveal") ?? DEFAULT_JOIN_REVEAL) || 0,

  /** Of the current game or lobby, or of the last one. Character selection begins with him. */
  hero: newHero("", switches.integer("class") ?? null),
  /** The birth of the hero whom the engine holds: every game that it creates anew has another one. */
  heroBorn: 0,
  /** A single-player game, from its start until it is left. */
  latestGame: createLatest(),
  /** For scripts. */
  lastSkillCommand: none<SkillRecord>(),
  lastLoad: { attempted: false, pending: false, rc: none<number>(), bytes: 0 },

  stage: "none" as GameStage,
  /** The last entry. It ends by itself when its game is left. */
  entry: Promise.resolve() as Promise<unknown>,

  /** Null without a single-player game, also in an online game. */
  session: none<Session>(),
  /** A session that threw and is no longer ticked. Its game still exists in the engine. */
  failedSession: none<Session>(),
  sessionError: "",
  currentFixture: none<SessionFixture>(),
});

export type GameState = ReturnType<typeof createGameState>;
