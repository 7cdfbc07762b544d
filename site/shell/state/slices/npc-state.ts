/** The conversation with a townsperson, the line of a speaking object, and what shows them. */
import { isShop, type RealmNpcView } from "../../../npc/conversation.ts";
import type { NpcNameLabelCache } from "../../../npc/npc-name-label-cache.ts";
import type { RealmNpcScreen } from "../../../npc/realm-npc-screen.ts";
import type { ObjectLine, RealmNpc } from "../../../npc/realm-npc-state.ts";
import type { ShownLine, SpeechBox } from "../../../npc/speech/speech-box.ts";
import { createVoiceSync } from "../../../npc/speech/voice-sync.ts";
import { lazy, none } from "../lazy.ts";
import type { Shell } from "../shell.ts";

/** Ends with the game. */
export const newGameTalk = () => ({
  /** Built on first use. */
  realmNpc: none<RealmNpc>(),
  objectSpeech: none<ObjectLine & { readonly line: ShownLine }>(),
  voice: createVoiceSync(),
});

export const createNpcState = () => ({
  ...newGameTalk(),
  screen: lazy<RealmNpcScreen>(),
  speechBox: lazy<SpeechBox>(),
  /** Why the plain shop window is used in place of the vendor panel; "" when it is not. */
  vendorPanelError: "",
  names: none<NpcNameLabelCache>(),
});

export type NpcState = ReturnType<typeof createNpcState>;

/** The open conversation, or null. */
export const npcView = ({ npc }: Shell): RealmNpcView | null => npc.realmNpc?.view() ?? null;

/** The open conversation while it is a shop, else null. */
export const realmShopView = (shell: Shell): RealmNpcView | null => (isShop(npcView(shell)) ? npcView(shell) : null);
