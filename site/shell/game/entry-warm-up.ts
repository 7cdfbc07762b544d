/** Fetches and decodes what a game is drawn from while it is entered, so that its frames don't stutter. */

import { actPaletteFiles, actPalettePath } from "../../drawing/act-palette.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { fontFiles } from "../../drawing/load-font.ts";
import { LOADING_FILES } from "../../front-end/loading-screen.ts";
import { FULL_SHEET } from "../../hud/automap/automap-overlay.ts";
import { CONTROL_PANEL_FILES } from "../../hud/control-panel.ts";
import { GAME_CURSOR } from "../../hud/game-cursor.ts";
import { HELP_OVERLAY_ART } from "../../hud/help/help-layout.ts";
import { CHAT_FONT } from "../../hud/messages/chat-text.ts";
import { GOLD_DIALOG_FILES } from "../../items/gold-dialog-renderer.ts";
import { CUBE_ART, STASH_ART } from "../../items/storage-panel.ts";
import { orNull } from "../../lib/errors.ts";
import { unlessAborted } from "../../lib/latest.ts";
import { nextTask } from "../../lib/next-task.ts";
import { TRADE_ART } from "../../npc/shop/trade-background.ts";
import { BOX_ART } from "../../panel-basics/box-frame.ts";
import { CHROME_ART } from "../../panel-basics/panel-chrome.ts";
import { PANEL_ART, STAT_PLUS_SOCKET_ART } from "../../panels/character/character-panel.ts";
import { MENU_FILES } from "../../panels/menu/menu-rows.ts";
import { skillSheetAsset } from "../../panels/skills/skill-tree-layout.ts";
import { WAYGATE_ART } from "../../panels/waypoints/waypoint-panel.ts";
import { moveLayouts } from "../../world/sprites/player/player-animation.ts";
import { PLAYER_LOOKUPS } from "../../world/sprites/player/player-composite.ts";
import { neighbourTileFiles, preloadTiles } from "../files/area-prefetch.ts";
import { bringAll, bringInTurn, bringTables, fileFetcher } from "../files/fetchers.ts";
import { barStrips } from "../hud/wide-frame.ts";
import { realmTables } from "../joined/game-models.ts";
import { panelOf, SIDE_PANEL_NAMES } from "../panels/side-panels.ts";
import { canvasSize, readerOf, type Shell } from "../state/shell.ts";
import type { GameEntry } from "./entry.ts";

const NO_CLASS = -1;
const PANEL_FOLDER = "data\\global\\ui\\panel\\";

/** For a player always; under automation only when the script sets `window.__q9EntryWarm`. */
export const warmsUp = ({ page }: Shell) => !page.automated || window.__q9EntryWarm === true;

/** What the panels are built from. */
export async function fetchInterfaceArt(shell: Shell, { hero, signal }: GameEntry): Promise<void> {
  if (!warmsUp(shell)) return;
  const { act, playerClass } = shell.game.snapshot;
  const files = [
    ...CONTROL_PANEL_FILES,
    ...MENU_FILES,
    ...GOLD_DIALOG_FILES,
    FULL_SHEET,
    PANEL_ART,
    STAT_PLUS_SOCKET_ART,
    STASH_ART,
    CUBE_ART,
    TRADE_ART,
    ...[BOX_ART, CHROME_ART, GAME_CURSOR, HELP_OVERLAY_ART, WAYGATE_ART].flatMap((art) => Object.values(art)),
    ...[NO_CLASS, hero.playerClass ?? playerClass].map(skillSheetAsset),
    ...["font6", "font8", "font16", "fontformal11", "fontformal12", CHAT_FONT].flatMap(fontFiles),
    ...[FRONTEND.palette, FRONTEND.backgroundPalette, FRONTEND.backgroundBlends, ...actPaletteFiles(act)],
    // Every panel first builds its font in the first act's colours.
    actPalettePath(1),
  ];
  await unlessAborted(signal, bringAll(shell, files));
  // In a wide view this asks for the sides of the control bar. The first frame is drawn without them if they are late.
  barStrips(shell, ...canvasSize(shell));
}

/**
 * Fetches what an online game begins with, as its server wouldn't wait while the engine reads all that over a slow
 * connection. The hero's town is fetched later: only the server knows which it is.
 */
export async function fetchOnlineGame(shell: Shell, entry: GameEntry): Promise<void> {
  if (shell.page.automated) return;
  const files = [...Object.values(LOADING_FILES), ...moveLayouts(entry.hero.playerClass)];
  const fetched = Promise.all([bringAll(shell, files), bringTables(shell), fetchInterfaceArt(shell, entry)]);
  shell.files.awaited = fetched.catch(() => {});
  await fetched;
  await parseTables(shell, entry.signal);
}

/** Fetches the art of the panels while the game runs. A player who opens one sooner sees it load. */
export function fetchPanelArt(shell: Shell): void {
  if (warmsUp(shell)) void bringPanels(shell);
}

async function bringPanels(shell: Shell): Promise<void> {
  await bringInTurn(
    shell,
    SIDE_PANEL_NAMES.flatMap((name) => panelOf(name).files?.(shell) ?? []),
  );
  await bringInTurn(shell, (await fileFetcher(shell)?.namesIn(PANEL_FOLDER)) ?? []);
}

export async function warmUp(shell: Shell, { signal }: GameEntry): Promise<void> {
  if (!warmsUp(shell)) return;
  await parseTables(shell, signal);
  await preloadStart(shell, signal);
}

/** The first frame asks for these tables, which have hundreds of columns: each is parsed in a task of its own. */
async function parseTables(shell: Shell, signal: AbortSignal): Promise<void> {
  const { items, monsters, levels, skills, types, stats, affixes } = realmTables(shell);
  const read = readerOf(shell);
  for (const parse of [
    ...[() => items.byClass(0), () => monsters.row(0), () => levels.rain(0), () => skills.nameKey(0)],
    // Tooltips and the questions of a shop ask for these.
    ...[() => types.lineage(""), () => stats.get(0)],
    ...Object.values(affixes).map((find) => () => find(0)),
    ...PLAYER_LOOKUPS.map((lookUp) => () => lookUp(read)),
  ]) {
    await unlessAborted(signal, nextTask());
    orNull<unknown>(parse);
  }
}

/** Reads the tiles of the first level, and of its neighbours, which can come into view a few steps from the start. */
async function preloadStart(shell: Shell, signal: AbortSignal): Promise<void> {
  const { renderer, terrainFiles } = shell.terrain;
  const paths = [...new Set([...(terrainFiles ?? []), ...neighbourTileFiles(shell)])].filter(Boolean);
  if (renderer) await unlessAborted(signal, preloadTiles(shell, renderer, paths));
}
