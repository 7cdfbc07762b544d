/** Where a joined game's session events go: the message log, the panels and the sound players. */
import { createRealmSessionPresenter, type SessionPresenter } from "../../../joined/realm-session-events.ts";
import { unitKey } from "../../../joined/realm-unit-fx.ts";
import { applyUiUpdate } from "../../items/storage-windows.ts";
import { postMessage } from "../../state/messages-state.ts";
import type { Shell } from "../../state/shell.ts";

export const createSessionPresenter = (shell: Shell): SessionPresenter =>
  createRealmSessionPresenter({
    line: (text) => postMessage(shell, text),
    // TODO(sound): the sinks unitSound and uiSound
    clearOverhead: (type, id) => shell.messages.bubbles.delete(unitKey(type, id)),
    openInventory() {
      shell.panels.inventoryVisible = true;
    },
    uiUpdate: (code) => applyUiUpdate(shell, code),
  });
