/** Presses on the item panels: their close buttons, their grids and slots, and the world while an item is held. */

import { CLIENT_PACKETS, WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { ITEM_PAGE } from "../../engine/values.ts";
import { AIMED_BY_PAD } from "../../input/input-common.ts";
import { freeCell } from "../../items/grid-place.ts";
import {
  type ItemClick,
  realmInventoryClick,
  realmStorageClick,
  type StorageClick,
} from "../../items/realm-storage-input.ts";
import { CUBE_CLOSE } from "../../items/storage-layout.ts";
import { isStruckWith } from "../../joined/actions/hero-actions.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { INVENTORY_CLOSE } from "../../panel-basics/close-buttons.ts";
import { inRect } from "../../panel-basics/grid-cell.ts";
import { playWeaponTabSound } from "../audio/play.ts";
import { realmInput } from "../joined/action-sender.ts";
import { realmTables } from "../joined/game-models.ts";
import { clickForShop } from "../npc/selling-and-repair.ts";
import { dismissPanel, isShown } from "../panels/side-panels.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { surfacesBefore } from "../picking/recently-shown.ts";
import { openTrade } from "../social/trade.ts";
import { armButton } from "../state/buttons.ts";
import { clientView, commandButton } from "../state/client-view.ts";
import { isConnected, sceneIsShown } from "../state/current-game.ts";
import { isByFinger, isPrimary, type Press } from "../state/owners.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { sendToGame } from "../state/slices/connection-state.ts";
import { postNotice } from "../state/slices/messages-state.ts";
import { expectedThings } from "./expected.ts";
import { inventoryLayout, openCube, openInventory, openStash, panelPoint } from "./layouts.ts";
import { clickStashPages } from "./stash-pages.ts";

/** The left panel's origin and the screen's height, as the engine's hit test wants them. */
const STASH_PANEL_ORIGIN = [80, -60, 600] as const;

/** Whether a point of the 800 × 600 frame is on the panel's close button. */
const IS_ON_CLOSE = {
  cube: (_shell: Shell, x: number, y: number) => inRect(CUBE_CLOSE, x, y),
  stash: stashCloseAt,
  inventory: (_shell: Shell, x: number, y: number) => inRect(INVENTORY_CLOSE, x, y),
} as const;
const ITEM_PANELS = ["cube", "stash", "inventory"] as const;

function isExpansionGame(shell: Shell): boolean {
  const engine = engineOf(shell);
  const known = shell.connection.realmFlow?.expansion;
  if (typeof known === "boolean") return known;
  return !engine.has("q9_session_client_flags") || (engine.call("q9_session_client_flags") & SAVE_FLAG.expansion) !== 0;
}

function stashCloseAt(shell: Shell, x: number, y: number): boolean {
  if (!engineOf(shell).has("q9_client_stash_close_hit")) return false;
  const point = [Math.floor(x), Math.floor(y)] as const;
  const expansion = Number(isExpansionGame(shell));
  return engineOf(shell).call("q9_client_stash_close_hit", ...point, ...STASH_PANEL_ORIGIN, expansion) === 1;
}

/** Returns the panel whose close button lies at a canvas point. */
export const itemPanelCloseAt = (shell: Shell, px: number, py: number) =>
  ITEM_PANELS.find((name) => isShown(shell, name) && IS_ON_CLOSE[name](shell, ...panelPoint(shell, px, py))) ?? null;

export function pressItemPanelClose(shell: Shell, press: Press): boolean {
  const panel = isPrimary(press) && itemPanelCloseAt(shell, press.x, press.y);
  if (!panel) return false;
  return armButton(shell, press, "momentary", {
    token: `${panel}-close`,
    isOver: (x, y) => itemPanelCloseAt(shell, x, y) === panel,
    act: () => void dismissPanel(shell, panel),
  });
}

/** In canvas pixels. */
const BESIDE_FINGER = 60;

/**
 * Whether the held item is drawn where the press is. A mouse always carries it; on a touch screen it stays where the
 * last finger was, so the first tap on the ground only brings it there.
 */
function heldIsHere({ frame, input, page }: Shell, press: Press): boolean {
  if (!isByFinger(press) || !page.playedByHand) return true;
  const [x, y] = frame.pointerDraw?.item?.at ?? [press.x, press.y];
  return Math.hypot(x - press.x, y - press.y) <= BESIDE_FINGER && !input.lastPress?.isSecond;
}

/** Drops the held item on the ground. Returns false for a press that means something else. */
function pressWithHeld(shell: Shell, press: Press, held: ItemPresentation): boolean {
  const { x, y, event } = press;
  if (!isPrimary(press) || openPanelAt(shell, x, y)) return false;
  // A player who can't have seen yet that he holds an item wanted to walk.
  if (shell.page.playedByHand && held.id !== surfacesBefore(shell, event.timeStamp)?.held) return false;
  const input = realmInput(shell);
  const hit = input.pick(x, y);
  if (hit?.kind === "object" && isStruckWith(hit.unit, held)) return false;
  if (realmTables(shell).items.byClass(held.classId)?.quest) postNotice(shell, "You can't drop that.");
  else if (heldIsHere(shell, press)) input.dropCursor(held.id);
  return true;
}

/** Takes a press on the item panels or, while an item is held, on the world. */
export function pressItems(shell: Shell, press: Press): boolean {
  const { event } = press;
  if (event.button !== LEFT_BUTTON && event.button !== RIGHT_BUTTON) return false;
  if (!sceneIsShown(shell) || !isConnected(shell) || event.pointerType === AIMED_BY_PAD) return false;
  return clickPanel(shell, press);
}

/** Offers a press to the storage windows, the inventory and the held item; returns whether one took it. */
function clickPanel(shell: Shell, press: Press): boolean {
  const { x: px, y: py, event, record } = press;
  const [x, y] = panelPoint(shell, px, py);
  const inventory = openInventory(shell);
  const windows = { stash: openStash(shell), cube: openCube(shell), trade: openTrade(shell, press) };
  const { items, held, armed } = expectedThings(shell);
  const click: ItemClick = {
    x,
    y,
    primary: event.button === LEFT_BUTTON,
    shift: event.shiftKey,
    items,
    held,
    inventory,
    input: realmInput(shell),
    refuse: (reason) => postNotice(shell, reason),
  };
  if (clickStashPages(shell, click)) return true;
  if (clickStorage(shell, { ...click, ...windows })) return true;
  // The identify pointer means the item itself, or the shop would buy it for good.
  if (!armed && clickForShop(shell, click, event.ctrlKey)) return true;
  const pressWeaponTab = () => {
    if (swapWeapons(shell)) record.spent = "weaponTab";
  };
  if (realmInventoryClick({ ...click, armed, swapWeapons: pressWeaponTab })) return true;
  return held !== null && pressWithHeld(shell, press, held);
}

/** Returns false for a hero who has no other weapons to take. */
export function swapWeapons(shell: Shell): boolean {
  const { commands } = clientView(shell);
  if (!commands.canSwapWeapons()) return false;
  playWeaponTabSound(shell);
  commands.swapWeapons();
  return true;
}

const clickStorage = (shell: Shell, click: Omit<StorageClick, "transmute" | "shiftToBelt">): boolean =>
  realmStorageClick({
    ...click,
    transmute: () => void commandButton(shell, WINDOW_BUTTON.transmute),
    shiftToBelt(itemId) {
      const sent = sendToGame(shell, CLIENT_PACKETS.shiftToBelt.compose({ item: itemId }));
      shell.items.lastGridToBelt = { itemId, sent };
    },
  });

/**
 * Asks the server to put away the spell that waits for its target. Returns false when there is none, and when the
 * server can't answer, as for a dead hero.
 */
export function cancelTargeting(shell: Shell): boolean {
  const { armed } = expectedThings(shell);
  return armed !== 0 && realmInput(shell).useOnItem(armed, armed);
}

/**
 * Asks the server to put the item on the cursor into the pack, unless an object in view must be struck with it. Returns
 * false when there is no item, or no room for it.
 */
export function putItemAway(shell: Shell): boolean {
  const { held, items } = expectedThings(shell);
  if (!held || shell.game.snapshot.objects.some((object) => isStruckWith(object, held))) return false;
  const place = freeCell(inventoryLayout(shell).grid, ITEM_PAGE.inventory, items, held);
  return place ? realmInput(shell).putInGrid(held.id, place.x, place.y) : false;
}
