/** The geometry of the item panels: from the data tables in a joined game, else from the engine. */

import { INVENTORY_COMPONENTS, INVENTORY_GRID_LAYOUT } from "../../engine/records/panels.ts";
import { COFFREL_GRID, type CoffrelArt } from "../../items/coffrel-stash-ui.ts";
import { BUILT_IN_LAYOUT, type InventoryLayout, inventoryLayoutFromEngine } from "../../items/inventory-layout.ts";
import type { StorageWindow } from "../../items/realm-storage-input.ts";
import { type StashGeometry, stashGeometry } from "../../items/storage-layout.ts";
import { BIG_STASH_RECORD, CUBE_RECORD } from "../../joined/view/panel-reads.ts";
import { framePoint } from "../../panel-basics/hud-origin.ts";
import { isShown } from "../panels/side-panels.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { canvasSize, engineOf, type Shell } from "../state/shell.ts";

/** Selects the inventory table's records for 800 × 600. */
const LARGE_SCREEN = 1;

const RECORD_BYTES = {
  q9_session_inventory_layout: INVENTORY_GRID_LAYOUT.size,
  q9_session_inventory_components: INVENTORY_COMPONENTS.size,
} as const;

/** Returns the point of the panels' frame under a canvas point. */
export const panelPoint = (shell: Shell, x: number, y: number) => framePoint(x, y, ...canvasSize(shell));

function readRecord(shell: Shell, name: keyof typeof RECORD_BYTES, record: number): number[] | null {
  const engine = engineOf(shell);
  const bytes = RECORD_BYTES[name];
  return engine.withScratch(bytes, (out) => {
    const found = engine.call(name, record, LARGE_SCREEN, BigInt(out), bytes / Int32Array.BYTES_PER_ELEMENT);
    return found === 0 ? null : [...new Int32Array(engine.copy(out, bytes).buffer)];
  });
}

const tableRows = (shell: Shell) => (sceneIsShown(shell) ? shell.joined.realmReads?.panelRows : undefined);

function readInventoryLayout(shell: Shell): InventoryLayout | null {
  const row = tableRows(shell)?.inventory;
  if (row?.grid) return inventoryLayoutFromEngine(row.grid, row.components);
  const engine = engineOf(shell);
  const record = engine.has("q9_session_inventory_components") ? engine.call("q9_session_player_inventory_record") : -1;
  if (record < 0) return null;
  const components = readRecord(shell, "q9_session_inventory_components", record);
  return components && inventoryLayoutFromEngine(readRecord(shell, "q9_session_inventory_layout", record), components);
}

/** Reads the layout while it is unknown, and again for another hero. */
export function syncInventoryLayout(shell: Shell): void {
  const { items, game } = shell;
  const { snapshot } = game;
  if (!clientView(shell).live) return;
  const key = [snapshot.playerClass, snapshot.playerId, snapshot.seed].join("/");
  if (items.inventoryLayout && key === items.inventoryLayoutKey) return;
  items.inventoryLayout = readInventoryLayout(shell);
  items.inventoryLayoutKey = key;
}

export const inventoryLayout = ({ items }: Shell): InventoryLayout => items.inventoryLayout ?? BUILT_IN_LAYOUT;

/** Returns the layout only while the inventory is shown. */
export const openInventory = (shell: Shell): InventoryLayout | null =>
  shell.items.inventoryPanelRenderer && isShown(shell, "inventory") ? inventoryLayout(shell) : null;

function storageLayout(shell: Shell, name: "stash" | "cube", record: number): StashGeometry | null {
  const fromTable = stashGeometry(tableRows(shell)?.[name]);
  if (fromTable) return fromTable;
  shell.items[`${name}Layout`] ??= stashGeometry(readRecord(shell, "q9_session_inventory_layout", record));
  return shell.items[`${name}Layout`];
}

/** Returns the art of the extra stash pages while they apply: they are on, and the game runs on this machine. */
export const stashPagesArt = ({ stashPages, game }: Shell): CoffrelArt | null =>
  stashPages.enabled && game.session ? stashPages.art : null;

/** Returns the stash's panel and grid while it is shown. */
export function openStash(shell: Shell): StorageWindow | null {
  const renderer = isShown(shell, "stash") ? shell.items.stash.object : null;
  const geometry = renderer && storageLayout(shell, "stash", BIG_STASH_RECORD);
  if (!renderer || !geometry) return null;
  const art = stashPagesArt(shell);
  if (!art) return { geometry, panel: renderer.panelRect(geometry) };
  // Each game builds a new renderer, and the art may arrive before or after it.
  renderer.setArt(art.panel);
  // An engine that knows only the standard stash would refuse what is laid on further cells.
  const { columns, rows } = shell.stashPages.gridIsLarger ? COFFREL_GRID : geometry;
  return { geometry: { ...geometry, ...COFFREL_GRID, columns, rows }, panel: renderer.panelRect(geometry) };
}

export function openCube(shell: Shell): StorageWindow | null {
  const renderer = isShown(shell, "cube") ? shell.items.cube.object : null;
  const geometry = renderer && storageLayout(shell, "cube", CUBE_RECORD);
  return renderer && geometry && { geometry, panel: renderer.panelRect(geometry) };
}
