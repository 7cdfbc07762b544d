/** Builds the NPC screen and what it is drawn with, each once for the page. */
import { INVENTORY_GRID_LAYOUT } from "../../engine/records/panels.ts";
import { ITEM_MODE } from "../../engine/values.ts";
import { itemTooltipSpec } from "../../items/item-tooltip.ts";
import { errorMessage } from "../../lib/errors.ts";
import { onFirstUse } from "../../lib/memo.ts";
import { createBoxArt, type NpcArtSource } from "../../npc/menu/box-art.ts";
import { createRealmNpcScreen, type RealmNpcScreen } from "../../npc/realm-npc-screen.ts";
import { createNpcPanel } from "../../npc/shop/npc-panel.ts";
import type { ShopWindow } from "../../npc/shop/shop-window.ts";
import { BUILT_IN_GRID, vendorLayoutFromEngine } from "../../npc/shop/vendor-layout.ts";
import { createVendorPanel } from "../../npc/shop/vendor-panel.ts";
import { createSpeechBox, type SpeechBox } from "../../npc/speech/speech-box.ts";
import type { GridGeometry } from "../../panel-basics/grid-cell.ts";
import { onlyFromCache } from "../files/fetchers.ts";
import { expectedThings } from "../items/expected.ts";
import { realmInput } from "../joined/action-sender.ts";
import { realmItemTextFor, realmTables } from "../joined/game-models.ts";
import { clientView } from "../state/client-view.ts";
import { ensure } from "../state/lazy.ts";
import { engineOf, gameText, readerOf, type Shell } from "../state/shell.ts";
import { npcName, realmNpc } from "./conversation.ts";
import { layOnShelf, sellItem } from "./selling-and-repair.ts";

/** The shop's row of the inventory table, at 800 × 600. */
const VENDOR_GRID = { record: 5, resolution: 1, words: 12 } as const;

const artSource = (shell: Shell): NpcArtSource => ({
  read: readerOf(shell),
  documentObject: shell.page.document,
  string: (index) => gameText(shell, index),
});

export const ensureSpeechBox = (shell: Shell): SpeechBox | null =>
  ensure(shell.npc.speechBox, () => createSpeechBox(artSource(shell)));

/** The built-in grid serves when the engine gives none. */
function vendorGrid(shell: Shell): GridGeometry {
  const engine = engineOf(shell);
  const { record, resolution, words } = VENDOR_GRID;
  try {
    return engine.withScratch(INVENTORY_GRID_LAYOUT.size, (out) =>
      engine.call("q9_session_inventory_layout", record, resolution, BigInt(out), words) === 0
        ? BUILT_IN_GRID
        : vendorLayoutFromEngine(INVENTORY_GRID_LAYOUT.read(engine.view(out, INVENTORY_GRID_LAYOUT.size))),
    );
  } catch {
    return BUILT_IN_GRID;
  }
}

function buildShopWindow(shell: Shell): ShopWindow {
  shell.npc.vendorPanelError = "";
  try {
    return createVendorPanel(artSource(shell), vendorGrid(shell));
  } catch (error) {
    shell.npc.vendorPanelError = errorMessage(error);
    return createNpcPanel(artSource(shell));
  }
}

function buildScreen(shell: Shell): RealmNpcScreen {
  const source = artSource(shell);
  const speech = ensureSpeechBox(shell);
  if (!speech) throw new Error(shell.npc.speechBox.error);
  const shopWindow = onFirstUse(() => onlyFromCache(shell, () => buildShopWindow(shell)));
  // Without any shop window there is no screen.
  shopWindow();
  return createRealmNpcScreen({
    npc: () => realmNpc(shell),
    art: createBoxArt(source),
    speech,
    /** Read whenever a shop opens: by then the art of the vendor panel may be within reach. */
    get vendor() {
      return shopWindow();
    },
    itemTable: realmTables(shell).items,
    canvas: shell.page.canvas,
    string: source.string,
    now: shell.page.now,
    nameOf: (classId) => npcName(shell, classId),
    describe({ bits }) {
      const text = realmItemTextFor(shell).describe(bits);
      return text ? itemTooltipSpec(text) : { lines: [], colours: [] };
    },
    gold: () => clientView(shell).playerGold(),
    stashGold: () => clientView(shell).stashBalance(),
    playerItems: () => shell.joined.joinedSnapshot?.items.filter(({ mode }) => mode === ITEM_MODE.stored) ?? [],
    sell(itemId) {
      const { armed } = expectedThings(shell);
      if (armed) realmInput(shell).useOnItem(itemId, armed);
      else sellItem(shell, itemId);
    },
    holdsItem: () => expectedThings(shell).held !== null,
    layOnShelf: () => layOnShelf(shell),
  });
}

/** Null when its art is missing. */
export const realmNpcScreen = (shell: Shell): RealmNpcScreen | null =>
  ensure(shell.npc.screen, () => onlyFromCache(shell, () => buildScreen(shell)));
