/** A frame of the game screen: the values that its layers share, and the layers from back to front. */

import { createCanvas, READ_BACK } from "../../drawing/frame-canvas.ts";
import { drawNotice } from "../../front-end/films/film-notice.ts";
import { perfT, perfT0 } from "../../lib/frame-perf.ts";
import { nextTask } from "../../lib/next-task.ts";
import { onceHere } from "../../lib/read-asset.ts";
import type { DrawLayer, GameFrame } from "../display/game-frame.ts";
import { snapOr } from "../display/snap-or.ts";
import { aheadOfFrame, mayDraw } from "../files/fetchers.ts";
import { cameraCentre, cameraGrid, projection, viewCX } from "../game/camera.ts";
import { drawDebugGrid } from "../game/debug-grid.ts";
import { writeStatusText } from "../game/developer-lines.ts";
import { drawNoSessionNotice } from "../game/no-game-notice.ts";
import { drawCharacterScreen } from "../hero/character-screen.ts";
import { closeWithoutHireling, drawHirelingScreen } from "../hero/hireling-screen.ts";
import { drawQuestLog } from "../hero/quest-log.ts";
import { drawSkillButtons } from "../hero/skill-buttons.ts";
import { drawSkillTree, drawSkillTreePlate } from "../hero/skill-tree.ts";
import { drawWaypointMenu } from "../hero/waypoint-menu.ts";
import { drawAreaName, drawAutomap } from "../hud/automap.ts";
import { drawBelt } from "../hud/belt.ts";
import { drawBeltTooltip } from "../hud/belt-tooltip.ts";
import { drawControlPanel, drawOrbLayer } from "../hud/control-panel.ts";
import { drawDeathScreen } from "../hud/death-screen.ts";
import { drawEntryBanner } from "../hud/entry-banner.ts";
import { drawGroundLabels } from "../hud/ground-labels.ts";
import { drawHelpLabel } from "../hud/help-button.ts";
import { dimUnderHelp, drawHelpScreen } from "../hud/help-screen.ts";
import { drawHudHoverText } from "../hud/hud-tips.ts";
import { drawJourneyNotice } from "../hud/journey-notice.ts";
import { drawChatBar, drawMessageLog, drawPostedLine } from "../hud/messages.ts";
import { drawWideFrame } from "../hud/wide-frame.ts";
import { drawGoldDialog } from "../items/gold-dialog.ts";
import { drawCube, drawInventory, drawItemTooltip, drawStash } from "../items/item-panels.ts";
import { drawStashPages } from "../items/stash-pages.ts";
import { drawBubbles } from "../joined/bubbles.ts";
import { drawRealmPlayerPlate } from "../joined/player-plate.ts";
import { drawReassignFade } from "../joined/reassign-fade.ts";
import { drawConversation, drawShop } from "../npc/conversation-screen.ts";
import { drawObjectSpeech } from "../npc/object-speech.ts";
import { drawControls } from "../panels/configure-controls.ts";
import { DIALOG_NAMES, type DialogName } from "../panels/dialogs.ts";
import { drawGameMenu } from "../panels/game-menu.ts";
import { isPainted, panelOf, SIDE_PANEL_NAMES, type SidePanelName } from "../panels/side-panels.ts";
import { hoverTarget } from "../picking/hover.ts";
import { drawPartyScreen } from "../social/party-screen.ts";
import { drawRealmTrade, drawTradeRequest } from "../social/trade.ts";
import { clientView } from "../state/client-view.ts";
import { runsHere, sceneIsShown } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { clearDrawRecords } from "../state/slices/frame-state.ts";
import { noteFrameError } from "../state/slices/loop-state.ts";
import { shownGameMenu } from "../state/slices/menus-state.ts";
import { drawHoverLayer } from "../world/hover-plate.ts";
import { ensureTerrain } from "../world/terrain.ts";
import { drawWorld } from "../world/world-pass.ts";

/** A layer that fails, as when a picture of its own can't be read, leaves the others to be drawn. */
function drawEach(shell: Shell, frame: GameFrame, layers: readonly DrawLayer[]): void {
  for (const draw of layers) {
    try {
      onceHere(() => draw(shell, frame));
    } catch (error) {
      noteFrameError(shell.loop, error);
    }
  }
}

/** Makes one layer of several, which the frame-cost instrument records as one pass. */
const timed =
  (pass: string, layers: readonly DrawLayer[]): DrawLayer =>
  (shell, frame) => {
    const began = perfT0();
    drawEach(shell, frame, layers);
    perfT(pass, began);
  };

/** The world, and what is placed in it. */
const WORLD_LAYERS: readonly DrawLayer[] = [
  drawWorld,
  timed("hover", [drawGroundLabels, drawHoverLayer]),
  drawBubbles,
  drawReassignFade,
  drawRealmPlayerPlate,
  drawAutomap,
  timed("wide", [drawWideFrame]),
];

/** The layers of each side panel. The hirelings for hire are drawn by a dialog. */
const PANEL_LAYERS: Readonly<Record<SidePanelName, readonly DrawLayer[]>> = {
  messageLog: [drawMessageLog],
  hire: [],
  character: [drawCharacterScreen],
  hireling: [drawHirelingScreen],
  quest: [drawQuestLog],
  party: [drawPartyScreen],
  waypoint: [drawWaypointMenu],
  shop: [drawShop],
  cube: [drawCube],
  stash: [drawStash, drawStashPages],
  trade: [drawRealmTrade],
  skills: [drawSkillTree],
  inventory: [drawInventory],
};

/** Draws a panel, or "loading…" while its pictures are still on their way. */
const panelLayer =
  (name: SidePanelName): DrawLayer =>
  (shell, frame) => {
    const { half, files } = panelOf(name);
    if (!files || !isPainted(shell, name) || mayDraw(shell, files(shell))) {
      drawEach(shell, frame, PANEL_LAYERS[name]);
      return;
    }
    drawNotice(frame.ctx, half === "left" ? frame.w / 2 : frame.w * 1.5, frame.h, "loading…");
  };

const DIALOG_LAYERS: Readonly<Record<DialogName, DrawLayer>> = {
  controls: drawControls,
  gameMenu: drawGameMenu,
  help: drawHelpScreen,
  objectSpeech: drawObjectSpeech,
  goldDialog: drawGoldDialog,
  tradeRequest: drawTradeRequest,
  conversation: drawConversation,
};

const layersOf = (dialogs: readonly DialogName[]) => dialogs.toReversed().map((name) => DIALOG_LAYERS[name]);
const HELP = DIALOG_NAMES.indexOf("help");
/** Over everything else. */
const MENU_LAYERS = layersOf(DIALOG_NAMES.slice(0, HELP));
const UNDER_HELP = layersOf(DIALOG_NAMES.slice(HELP + 1));

/** The Help screen also dims the dialogs that it lies over. */
const underHelp =
  (isDimmed: boolean): DrawLayer =>
  (shell, frame) => {
    if (shell.panels.helpVisible === isDimmed) drawEach(shell, frame, UNDER_HELP);
  };

/** A panel covers the world, a tooltip covers every panel, and a dialog covers the tooltips. */
const HUD_LAYERS: readonly DrawLayer[] = [
  drawDebugGrid,
  drawNoSessionNotice,
  drawDeathScreen,
  ...SIDE_PANEL_NAMES.map(panelLayer),
  drawJourneyNotice,
  drawEntryBanner,
  underHelp(true),
  dimUnderHelp,
  drawControlPanel,
  drawHudHoverText,
  drawBelt,
  drawSkillTreePlate,
  drawItemTooltip,
  drawBeltTooltip,
  drawAreaName,
  drawHelpLabel,
  drawChatBar,
  drawPostedLine,
  drawSkillButtons,
  drawOrbLayer,
  writeStatusText,
  underHelp(false),
  drawHelpScreen,
];

const LAYERS = [...WORLD_LAYERS, timed("hud", HUD_LAYERS)];

export function drawGameFrame(shell: Shell): void {
  ensureTerrain(shell);
  closeWithoutHireling(shell);
  // Made before the draw records are cleared, as its hover pick needs those of the last frame.
  const frame = gameFrame(shell);
  drawUnderMenu(shell, frame);
  drawEach(shell, frame, MENU_LAYERS);
}

/** Draws what lies under the game menu. A paused game is drawn only once, as nothing but the menu moves. */
function drawUnderMenu(shell: Shell, frame: GameFrame): void {
  const { frame: drawn, page, loop, files } = shell;
  const { ctx, w, h } = frame;
  const isPaused = runsHere(shell) && shownGameMenu(shell) !== null;
  const { paused } = drawn;
  if (isPaused && paused?.width === w && paused.height === h) {
    ctx.drawImage(paused, 0, 0);
    return;
  }
  clearDrawRecords(drawn);
  drawEach(shell, frame, LAYERS);
  drawn.paused = null;
  if (!isPaused || loop.hasMoved || files.waiting > 0) return;
  const { canvas, context } = createCanvas(page.document, w, h, READ_BACK);
  context.drawImage(ctx.canvas, 0, 0);
  drawn.paused = canvas;
}

/** The world is first drawn in ever larger views around the hero: the first and smallest has the most to read. */
const WORLD_STEPS = 8;

function worldSteps(shell: Shell, frame: GameFrame): (() => void)[] {
  return Array.from({ length: WORLD_STEPS }, (_, step) => {
    const share = (step + 1) / WORLD_STEPS;
    const [w, h, centreX] = [frame.w, frame.h, frame.centreX].map((size) => Math.round(size * share));
    return () => drawWorld(shell, { ...frame, w: w!, h: h!, centreX: centreX! });
  });
}

/** Lets the layers load and cache what they need, in short tasks. Keeps no record, since nobody has seen this frame. */
export async function rehearseGameFrame(
  shell: Shell,
  ctx: CanvasRenderingContext2D,
  signal: AbortSignal,
): Promise<void> {
  const frame = { ...gameFrame(shell), ctx };
  const { frameError, frameErrors } = shell.loop;
  for (const draw of [...worldSteps(shell, frame), ...LAYERS.map((draw) => () => draw(shell, frame))]) {
    await nextTask();
    if (signal.aborted) return;
    aheadOfFrame(shell, draw);
  }
  Object.assign(shell.loop, { frameError, frameErrors });
  clearDrawRecords(shell.frame);
  shell.joined.realmSceneEvidence = null;
}

function gameFrame(shell: Shell): GameFrame {
  const { canvas, context } = shell.page;
  const view = clientView(shell);
  const camera = cameraCentre(shell);
  return {
    ctx: context,
    w: canvas.width,
    h: canvas.height,
    view,
    snapshot: shell.game.snapshot,
    live: Boolean(view.live),
    realmWorld: sceneIsShown(shell),
    ownsWorld: shell.display.renderWire?.ownsWorld ?? false,
    camera,
    centreX: viewCX(shell),
    proj: projection(shell, cameraGrid(shell)),
    projStatic: projection(shell, camera),
    hovered: snapOr(shell, "hoverTarget", () => hoverTarget(shell)),
  };
}
