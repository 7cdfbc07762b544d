/**
 * Fills the frame's snapshot from the engine's own session. Each read is taken only when a layer is going to ask for it,
 * and none for a joined game: most of its values come from packets, and its draw reads the others itself.
 */

import { readSessionTerrain } from "../../world/terrain/held-terrain-read.ts";
import { readSessionLightmap } from "../../world/terrain/light-map.ts";
import { readSessionActiveNearFeed } from "../../world/terrain/session-active-near-feed.ts";
import { readMissileCelFile } from "../display/snap-or.ts";
import { readOpenHeroPanels, readSkillButtons, readSkillPlatesAhead } from "../hero/frame-reads.ts";
import { readAdvancement, readCharacterScreen } from "../hero/readers.ts";
import { readEntryFile } from "../hud/entry-banner.ts";
import { readHud } from "../hud/hud-reads.ts";
import { isOpen } from "../panels/side-panels.ts";
import { hoverTarget } from "../picking/hover.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { readAhead, type SeenKeys } from "../state/frame-lookups.ts";
import type { FrameSnapshot } from "../state/frame-snapshot.ts";
import { SCREEN } from "../state/screens.ts";
import { engineIsReady, engineOf, gameText, type Shell } from "../state/shell.ts";

/** Returns its values of the snapshot, or nothing when this frame doesn't need them. */
type FrameRead = (shell: Shell, seen: SeenKeys) => FrameSnapshot | undefined;

const SESSION_READS: readonly FrameRead[] = [
  readCursorItem,
  readWorld,
  readPlayerGold,
  readHud,
  (shell) => ({ advancement: readAdvancement(shell), characterScreen: readCharacterScreen(shell) }),
  readOpenHeroPanels,
  readSkillButtons,
  readHover,
  readEntryFile,
  readLookupsAhead,
  readSkillPlatesAhead,
];

/** The last snapshot stays in place until the new one is whole, also when a read throws. */
export function fillFrameSnapshot(shell: Shell): void {
  const seen = shell.frame.lookups.nextFrame();
  shell.frame.frameSnap = engineIsReady(shell) ? collectFrameSnapshot(shell, seen) : null;
}

function collectFrameSnapshot(shell: Shell, seen: SeenKeys): FrameSnapshot {
  const snapshot = {};
  if (!shell.game.session || sceneIsShown(shell)) return snapshot;
  for (const read of SESSION_READS) Object.assign(snapshot, read(shell, seen));
  return snapshot;
}

const drawsWorld = ({ screen, terrain }: Shell) => screen === SCREEN.GAME && terrain.renderer !== null;

function readCursorItem(shell: Shell): FrameSnapshot | undefined {
  const isNeeded = shell.chrome.pointerLayer && shell.screen === SCREEN.GAME;
  if (isNeeded) return { cursorItemId: clientView(shell).cursorItem() };
}

function readPlayerGold(shell: Shell): FrameSnapshot | undefined {
  if (isOpen(shell, "inventory")) return { playerGold: clientView(shell).playerGold() };
}

function readWorld(shell: Shell): FrameSnapshot | undefined {
  if (!drawsWorld(shell)) return;
  const engine = engineOf(shell);
  const terrain = readSessionTerrain(engine);
  if (terrain.tiles.length === 0) return { terrain };
  const lightmap = readSessionLightmap(engine);
  if (!shell.chrome.weatherRenderer) return { terrain, lightmap, rain: -1 };
  const rain = clientView(shell).levelRain();
  return { terrain, lightmap, rain, activeNearFeed: readSessionActiveNearFeed(engine) };
}

function readHover(shell: Shell): FrameSnapshot | undefined {
  if (drawsWorld(shell)) return { hoverTarget: hoverTarget(shell) };
}

function readLookupsAhead(shell: Shell, seen: SeenKeys): FrameSnapshot {
  return {
    langStr: readAhead(seen.langStr, (key) => gameText(shell, key)),
    langIdx: readAhead(seen.langIdx, (index) => gameText(shell, index)),
    missileCel: readAhead(seen.missileCel, (classId) => readMissileCelFile(shell, Number(classId))),
  };
}
