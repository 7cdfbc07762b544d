/** Where a joined game's session events go: the message log, the panels and the sound players. */

import { unitKey } from "../../../engine/values.ts";
import { createRealmSessionPresenter, type SessionPresenter } from "../../../joined/realm-session-events.ts";
import { playPrivateSound } from "../../audio/joined-sounds.ts";
import { playSoundRow } from "../../audio/play.ts";
import { applyUiUpdate } from "../../panels/server-windows.ts";
import { openPanel } from "../../panels/side-panels.ts";
import type { Shell } from "../../state/shell.ts";
import { isOpenedAgain } from "../../state/slices/connection-state.ts";
import { postMessage } from "../../state/slices/messages-state.ts";

export const createSessionPresenter = (shell: Shell): SessionPresenter =>
  createRealmSessionPresenter({
    line: (text) => postMessage(shell, text),
    unitSound({ type, id, sound }) {
      if (shell.page.now() >= shell.connection.silentUntil) playPrivateSound(shell, type, id, sound);
    },
    uiSound: (row) => playSoundRow(shell, row, { source: "realm-event" }),
    clearOverhead: (type, id) => shell.messages.bubbles.delete(unitKey(type, id)),
    openInventory: () => openPanel(shell, "inventory"),
    uiUpdate(code) {
      if (!isOpenedAgain(shell, `window ${code}`)) applyUiUpdate(shell, code);
    },
  });
