/** Conversations, shops and speech. */

import { realmNpc } from "../npc/conversation.ts";
import { openNpcScreen } from "../npc/dialog.ts";
import { dismissObjectSpeech } from "../npc/object-speech.ts";
import { realmCarriedClick } from "../npc/selling.ts";
import { clientView } from "../state/client-view.ts";
import { npcView, realmShopView } from "../state/npc-state.ts";
import type { Shell } from "../state/shell.ts";

/** The canvas points of the conversation's controls, by group. */
export const npcTargets = (shell: Shell) => (npcView(shell) ? { npc: openNpcScreen(shell)?.targets() } : {});

export const npcProbes = (shell: Shell) => ({
  get npcPanelEvidence() {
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
  get npcMenuEvidence() {
    return { ...openNpcScreen(shell)?.box()?.evidence, error: shell.npc.screen.error };
  },
  get npcMenuTargets() {
    return openNpcScreen(shell)?.targets().menu ?? null;
  },
  get npcAlertEvidence() {
    return [...shell.frame.npcAlertEvidence];
  },
  get npcSpeechAlertRenderer() {
    return shell.chrome.npcSpeechAlertRenderer;
  },
  get objectSpeech() {
    const speech = shell.npc.objectSpeech;
    return speech && { guid: speech.guid, stringId: speech.stringId };
  },
  get inGameMovies() {
    return [...shell.frontEnd.inGameMovies];
  },
  get inGameMoviesUnmapped() {
    return [...shell.frontEnd.inGameMoviesUnmapped];
  },
  dismissObjectSpeech: () => dismissObjectSpeech(shell),
  touchShopItemAt: (x: number, y: number) => openNpcScreen(shell)?.offerAt([x, y]) ?? 0,
  buyVendorItem: (guid: number) => realmNpc(shell).buy(guid),
  sellVendorItem: (guid: number) => realmCarriedClick(shell, guid, "sell"),
  vendorRepairArmed: () => realmShopView(shell)?.repairMode ?? false,
});
