/** Where a joined game's session events go: the message log, the panels and the sound players. */
import { createRealmSessionPresenter, type SessionPresenter } from "../../../joined/realm-session-events.ts";
import { unitKey } from "../../../joined/realm-unit-fx.ts";
import { postMessage } from "../../state/messages-state.ts";
import type { PanelsState } from "../../state/panels-state.ts";
import type { Shell } from "../../state/shell.ts";

/** The server's codes for opening the stash, closing it, and opening the cube. */
const PANEL_UPDATES: Readonly<Record<number, Partial<PanelsState>>> = {
  16: { stashOpen: true, inventoryVisible: true },
  // TODO(items): 17 also closes the stash's gold dialog
  17: { stashOpen: false, inventoryVisible: false },
  21: { cubeOpen: true, inventoryVisible: true },
};

export const createSessionPresenter = (shell: Shell): SessionPresenter =>
  createRealmSessionPresenter({
    line: (text) => postMessage(shell, text),
    // TODO(sound): the sinks unitSound and uiSound
    clearOverhead: (type, id) => shell.messages.bubbles.delete(unitKey(type, id)),
    openInventory() {
      shell.panels.inventoryVisible = true;
    },
    uiUpdate: (code) => Object.assign(shell.panels, PANEL_UPDATES[code]),
  });
