/** The automap on the game screen, and the area's name that is shown with it. */

import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { createAreaNameBlockRenderer, engineAreaNameLayout } from "../../hud/automap/area-name-block.ts";
import { createAutomapOverlay, type OpenView } from "../../hud/automap/automap-overlay.ts";
import { type AutomapSource, engineAutomapSource } from "../../hud/automap/source.ts";
import {
  createRealmAutomapSource,
  readClientLevelGeometry,
  readClientRoomInfo,
} from "../../joined/realm-world-automap.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { AUTOMAP_DEFAULTS } from "../../panels/menu/menu-rows.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { snapOr } from "../display/snap-or.ts";
import { engineLevelName } from "../game/hero-reads.ts";
import { realmTables } from "../joined/game-models.ts";
import { npcName } from "../npc/conversation.ts";
import { shownOn } from "../panels/side-panels.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";
import { createAutomapState } from "../state/slices/automap-state.ts";
import { slotFiller } from "../state/slices/chrome-state.ts";
import { attemptDraw } from "../state/slices/frame-state.ts";

const joinedSource = (shell: Shell): AutomapSource =>
  createRealmAutomapSource({
    tiles: () => shell.joined.realmSceneTiles,
    roomInfo: readClientRoomInfo(engineOf(shell)),
    geometry: readClientLevelGeometry(engineOf(shell)),
    levelType: (levelId) => realmTables(shell).levels.levelType(levelId),
    currentLevel: () => shell.game.snapshot.level,
  });

/** A local game starts with a map of the engine's session. Its joined scene replaces that once, for all acts. */
export function buildAutomap(shell: Shell, fresh: boolean): void {
  const { automap, chrome, page } = shell;
  if (fresh) Object.assign(automap, createAutomapState());
  if (automap.isJoined) return;
  const engine = engineOf(shell);
  const source = fresh ? engineAutomapSource(engine) : joinedSource(shell);
  chrome.automapOverlay = createAutomapOverlay({
    read: readerOf(shell),
    engine,
    documentObject: page.document,
    source,
  });
  if (automap.saved) chrome.automapOverlay.setSaved(automap.saved);
  automap.isJoined = !fresh;
}

export function buildAreaName(shell: Shell, fresh: boolean): void {
  const engine = engineOf(shell);
  const layout = engine.has("q9_client_area_name_block") ? engineAreaNameLayout(engine) : null;
  const fill = slotFiller(shell.chrome, fresh);
  fill("areaNameRenderer", () => createAreaNameBlockRenderer(readerOf(shell), shell.page.document, layout));
}

export const toggleAutomap = ({ chrome }: Shell): void => chrome.automapOverlay?.toggle();

const openView = (shell: Shell, { camera, centreX, snapshot }: GameFrame): OpenView => ({
  camera,
  fadeTargetX: centreX,
  font: shell.chrome.automapFont,
  npcs: snapshot.entities
    .filter(({ npc }) => npc)
    .map(({ x, y, classId }) => ({ x, y, label: npcName(shell, classId) })),
});

/** Also runs while the map is closed, because it records what the hero sees. */
export function drawAutomap(shell: Shell, frame: GameFrame): void {
  const { snapshot, live } = frame;
  const overlay = shell.chrome.automapOverlay;
  // A joined hero is in no level until his room has arrived.
  if (!overlay || !live || snapshot.level <= 0) return;
  const began = perfT0();
  const settings = shell.menus.gameMenu.object?.settings ?? AUTOMAP_DEFAULTS;
  const view = overlay.isOpen ? openView(shell, frame) : null;
  overlay.draw(frame, snapshot, shell.terrain.terrainTiles ?? [], view, settings);
  perfT("automap", began);
}

export function drawAreaName(shell: Shell, { ctx, w, snapshot, live, view }: GameFrame): void {
  const { areaNameRenderer, automapOverlay } = shell.chrome;
  const isCovered = shownOn(shell, "right") !== null;
  const isHidden = shell.panels.helpVisible || (isCovered && shownOn(shell, "left") !== null);
  if (!areaNameRenderer || !automapOverlay?.isOpen || !live || isHidden) return;
  const { level, act, difficulty } = snapshot;
  const flags = snapOr(shell, "clientFlags", view.clientFlags);
  const facts = {
    screenWidth: isCovered ? Math.floor(w / 2) : w,
    difficulty,
    expansion: (flags & SAVE_FLAG.expansion) !== 0,
  };
  shell.frame.areaNameEvidence = attemptDraw(() =>
    areaNameRenderer.draw(ctx, engineLevelName(shell, level), act, facts),
  );
}
