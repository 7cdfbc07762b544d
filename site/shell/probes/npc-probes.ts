/** Conversations, shops and speech. */

import { codeText } from "../../engine/item-code.ts";
import type { TargetMap } from "../../lib/scene.ts";
import { speechPoint } from "../../npc/speech/speech-box.ts";
import { realmNpc } from "../npc/conversation.ts";
import { openNpcScreen } from "../npc/conversation-screen.ts";
import { dismissObjectSpeech } from "../npc/object-speech.ts";
import { realmCarriedClick } from "../npc/selling-and-repair.ts";
import { clientView } from "../state/client-view.ts";
import { gameText, type Shell } from "../state/shell.ts";
import { npcView, realmShopView } from "../state/slices/npc-state.ts";
import type { UiTargets } from "./ui-targets.ts";

/** The canvas points of the conversation's controls, by group. */
export function npcTargets(shell: Shell): Omit<UiTargets, "screen" | "dialog"> {
  const { menu, hire, confirm, tabs, buttons, offers } = openNpcScreen(shell)?.targets() ?? {};
  const isSpoken = shell.npc.objectSpeech !== null || (openNpcScreen(shell) && npcView(shell)?.mode === "speech");
  return {
    ...(isSpoken && { speech: { line: speechPoint(shell.page.canvas.width) } }),
    ...(menu && { npcMenu: menu }),
    ...(hire && { npcHire: hire }),
    ...(offers && tabs && buttons && { shop: describeOffers(shell, offers), shopTabs: tabs, shopButtons: buttons }),
    ...(confirm && { repairConfirm: confirm }),
  };
}

const describeOffers = (shell: Shell, offers: TargetMap) =>
  Object.fromEntries(
    (npcView(shell)?.stock ?? []).flatMap(({ guid, code }) => {
      const at = offers[guid];
      return at ? [[guid, { at, code: codeText(code), cost: realmNpc(shell).priceOf(guid) ?? 0 }] as const] : [];
    }),
  );

export const npcProbes = (shell: Shell) => ({
  read: {
    npcPanelEvidence() {
      const view = npcView(shell);
      return {
        open: view !== null,
        packets: true,
        npcId: view?.guid ?? 0,
        classId: view?.classId ?? -1,
        mode: view?.mode ?? "",
        shop: realmShopView(shell) !== null,
        entries: view?.entries?.map(({ action }) => action) ?? [],
        speech: view?.speech[0] ?? -1,
        items: view?.stock.length ?? 0,
        gold: clientView(shell).playerGold(),
        vendorPanelError: shell.npc.vendorPanelError,
      };
    },
    /** The menu, or the question that is up. */
    npcMenuEvidence: () => ({ ...openNpcScreen(shell)?.box()?.evidence, error: shell.npc.screen.error }),
    npcMenuTargets: () => openNpcScreen(shell)?.targets().menu ?? null,
    npcAlertEvidence: () => [...shell.frame.npcAlertEvidence],
    npcSpeechAlertRenderer: () => shell.chrome.npcSpeechAlertRenderer,
    objectSpeech() {
      const speech = shell.npc.objectSpeech;
      return speech && { guid: speech.guid, stringId: speech.stringId, text: gameText(shell, speech.stringId) };
    },
  },
  dismissObjectSpeech: () => dismissObjectSpeech(shell),
  buyVendorItem: (guid: number) => realmNpc(shell).buy(guid),
  sellVendorItem: (guid: number) => realmCarriedClick(shell, guid, "sell"),
  vendorRepairArmed: () => realmShopView(shell)?.repairMode ?? false,
});
