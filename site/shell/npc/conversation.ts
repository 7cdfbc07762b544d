/** Connects the conversation with a townsperson to the game connection and the engine's rules. */
import { NOBODY } from "../../engine/packets/server-packets.ts";
import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { NO_QUESTS } from "../../engine/session/read-journey.ts";
import { ITEM_FLAG, TRANSACTION } from "../../engine/values.ts";
import { isOnGround } from "../../joined/item-view.ts";
import { type NpcMenuEntry, npcMenuEntries, resurrectLabel, S_RESURRECT_FORMAT } from "../../npc/menu/menu-entries.ts";
import { createNpcNameLabelCache } from "../../npc/npc-name-label-cache.ts";
import { createRealmNpc, type RealmNpc } from "../../npc/realm-npc-state.ts";
import { questStatus, questTitleKey } from "../../panels/quests/quest-rules.ts";
import { mayEnter } from "../files/area-prefetch.ts";
import { hasUnidentifiedItem } from "../game/hero-reads.ts";
import { readQuestWords } from "../hero/readers.ts";
import { realmInput } from "../joined/action-sender.ts";
import { isOpen, openPanel } from "../panels/side-panels.ts";
import { clientView } from "../state/client-view.ts";
import { engineOf, gameText, type Shell } from "../state/shell.ts";
import { isOpenedAgain, protocolOf } from "../state/slices/connection-state.ts";
import { postNotice } from "../state/slices/messages-state.ts";

/** One mercenary's name is not the string of its id. */
const NAME_STRINGS: Readonly<Record<number, number>> = { 1057: 11021 };
const MOST_HANDLERS = 5;

/** A person's entry among the units of the last drawn frame. */
export const drawnNpc = ({ joined }: Shell, guid: number) =>
  joined.realmSceneEvidence?.monsters.find((monster) => monster.guid === guid);

export function npcName(shell: Shell, classId: number): string {
  shell.npc.names ??= createNpcNameLabelCache((id) => {
    const index = engineOf(shell).call("q9_monster_name_str", id);
    return index < 0 ? "" : gameText(shell, index);
  });
  return shell.npc.names.get(classId);
}

export function realmNpc(shell: Shell): RealmNpc {
  const { npc, joined, connection } = shell;
  const expansion = () => connection.realmFlow?.expansion === true;
  // The quest record may have come with the talk, after the last frame.
  const questWords = () => protocolOf(shell)?.q9gsClientQuests(isOpen(shell, "quest"))?.player ?? NO_QUESTS;
  npc.realmNpc ??= createRealmNpc({
    expansion,
    send: (packet) => realmInput(shell).send(packet),
    isHeardAgain: (what) => isOpenedAgain(shell, what),
    classOf: (guid) => drawnNpc(shell, guid)?.classId ?? -1,
    playerGuid: () => joined.realmPlayerView?.guid ?? NOBODY,
    questDone: (act, quest) => questStatus(questWords(), act, quest) === "done",
    questBit: (word) => ((questWords()[word] ?? 0) & 1) !== 0,
    questName: (act, quest) => gameText(shell, questTitleKey(act, quest)),
    resurrectLabel: () => resurrectOffer(shell),
    resurrectIndex: (handlers) => resurrectIndex(shell, handlers),
    speechId: (action, classId) =>
      engineOf(shell).call(`q9_client_npc_${action}_id`, classId, joined.realmPlayerView?.classId ?? 0),
    transactionCost({ bits }, { classId, mode }) {
      const transaction = mode === "gamble" ? TRANSACTION.gamble : TRANSACTION.buy;
      const price = protocolOf(shell)?.q9gsClientStockPrice(bits, classId, transaction) ?? -1;
      return price < 0 ? null : price;
    },
    mayEnter: (level) => mayEnter(shell, level),
    onRefusal: (item) => connection.itemRequests.keep(item),
    onWindow: (window) => openPanel(shell, window),
    onIdentify() {
      const items = shell.game.snapshot.items.filter((item) => !isOnGround(item));
      if (items.every(({ itemFlags }) => itemFlags & ITEM_FLAG.identified)) {
        postNotice(shell, "You have nothing to identify.");
      }
    },
    hireStats(mercName, seed) {
      const stats = protocolOf(shell)?.q9gsClientHireStats(mercName, seed, expansion());
      return stats ? { ...stats, name: gameText(shell, mercName) } : null;
    },
  });
  return npc.realmNpc;
}

/**
 * A person's menu by the engine's own reads, without a conversation. The page doesn't call it: all its games are joined,
 * and `realmNpc` has their menus.
 */
export function menuEntriesFor(shell: Shell, { classId }: { readonly classId: number }): NpcMenuEntry[] | null {
  const words = readQuestWords(shell);
  const entries = npcMenuEntries(classId, {
    questBit: (word) => ((words[word] ?? 0) & 1) !== 0,
    questDone: (act, quest) => questStatus(words, act, quest) === "done",
    expansion: () => (clientView(shell).clientFlags() & SAVE_FLAG.expansion) !== 0,
    resurrectLabel: () => null,
    resurrectIndex: () => -1,
  });
  return entries?.filter(({ action }) => action !== "identify" || hasUnidentifiedItem(shell)) ?? null;
}

function resurrectOffer(shell: Shell): string | null {
  const offer = protocolOf(shell)?.q9gsClientMercResurrect();
  if (!offer) return null;
  const name = gameText(shell, NAME_STRINGS[offer.nameId] ?? offer.nameId);
  return resurrectLabel(gameText(shell, S_RESURRECT_FORMAT), name, offer.cost);
}

function resurrectIndex(shell: Shell, handlers: readonly number[]): number {
  const engine = engineOf(shell);
  if (!engine.has("q9_client_npc_menu_resurrect_at") || handlers.length > MOST_HANDLERS) return -1;
  const [a = 0, b = 0, c = 0, d = 0, e = 0] = handlers;
  return engine.call("q9_client_npc_menu_resurrect_at", handlers.length, a, b, c, d, e);
}
