/** What the page knows of the joined game: the units last read from the engine, the scene, and its controllers. */

import type { JoinedMissile } from "../../../engine/parsers/realm-missiles.ts";
import type { RealmWorldState } from "../../../engine/records/joined-game.ts";
import type { RealmInput } from "../../../joined/actions/realm-input.ts";
import type { RealmHud } from "../../../joined/hero-progress.ts";
import type { RealmDeath } from "../../../joined/realm-death.ts";
import type { createItemText } from "../../../joined/realm-item-text.ts";
import type { RealmWorld } from "../../../joined/realm-items.ts";
import type { RealmTables } from "../../../joined/realm-tables.ts";
import type { RealmFrameReads } from "../../../joined/view/frame-reads.ts";
import type { GameReads } from "../../../joined/view/game-reads.ts";
import type { RealmViewSnapshot } from "../../../joined/view/realm-client-view.ts";
import type { RealmGameUi } from "../../../joined/view/realm-game-ui.ts";
import type { JoinedSceneEvidence } from "../../../joined/view/scene-record.ts";
import type { RealmUnits } from "../../../joined/view/unit-kinds.ts";
import { createLatest } from "../../../lib/latest.ts";
import type { EngineProtocol } from "../../../online/protocol/engine-protocol.ts";
import type { JoinedMonster } from "../../../online/protocol/monsters.ts";
import type { JoinedPlayer } from "../../../online/protocol/players.ts";
import type { PlacedTile } from "../../../world/terrain/terrain-records.ts";
import { none } from "../lazy.ts";

/** Ends with the game. */
export const newJoinedGame = () => ({
  // Read from the engine's client after deliveries and ticks.
  /** The player whom the server gave this client. */
  realmPlayerView: none<JoinedPlayer>(),
  realmRosterView: [] as readonly JoinedPlayer[],
  realmMonsterViews: [] as readonly JoinedMonster[],
  realmMissileViews: [] as readonly JoinedMissile[],
  realmWorldView: none<RealmWorldState>(),
  /** Client ticks since the join. */
  realmAnimationFrame: 0,

  /** The scene is up, and the packet-built client view answers. */
  realmSceneActive: false,
  /** The map revision that the scene was built for; 0 while it is down. */
  realmSceneRevision: 0,
  /** The scene could not be built, and the game is being left. */
  realmSceneFailed: false,
  realmSceneTiles: [] as readonly PlacedTile[],
  /** What the last frame drew, and where. */
  realmSceneEvidence: none<JoinedSceneEvidence>(),
  /** The scene is down for an act change, and a local game keeps ticking behind the loading screen. */
  realmReloading: false,
  /** What the picture lacks, with the time from which on a local game waits for it. */
  unseen: new Map<string, number>(),
  /** The goal of a journey that has not begun, or that goes on behind that screen. */
  levelAhead: none<LevelAhead>(),
  /** These two are rebuilt for every drawn frame. */
  joinedSnapshot: none<RealmViewSnapshot>(),
  realmReads: none<RealmFrameReads & GameReads>(),

  /** Built on first use by the functions of `shell/joined/game-models.ts`. */
  controllers: {} as Controllers,
});

/** A level that is read before the hero comes there. */
export interface LevelAhead {
  readonly level: number;
  readonly since: number;
  isRead: boolean;
  readonly read: Promise<void>;
  /** Whoever asked last is told. */
  onRead?: (() => void) | undefined;
}

interface Controllers {
  hud?: RealmHud;
  world?: RealmWorld;
  units?: RealmUnits;
  death?: RealmDeath;
  itemText?: ReturnType<typeof createItemText>;
  input?: RealmInput | undefined;
  /** The protocol object that `input` was built over. */
  inputProtocol?: EngineProtocol | null;
  gameUi?: RealmGameUi | undefined;
}

export const createJoinedState = () => ({
  ...newJoinedGame(),
  /** For the preparation of a scene that isn't shown yet. */
  latestScene: createLatest(),
  /** The same for every game. Built on first use. */
  tables: none<RealmTables>(),
});

export type JoinedState = ReturnType<typeof createJoinedState>;
