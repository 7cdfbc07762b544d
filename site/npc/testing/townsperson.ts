/** A conversation whose server is the test: it delivers packets and sees what the page sends. */
import { ITEM_ACTION, SERVER_PACKETS } from "../../engine/packets/server-packets.ts";
import { ITEM_FLAG, UNIT_TYPE } from "../../engine/values.ts";
import { packBits } from "../../lib/testing/bits.ts";
import type { NpcMessage } from "../realm-npc-packets.ts";
import { createRealmNpc, type RealmNpcOptions } from "../realm-npc-state.ts";

export const PERSON = 7;

/** A potion in the first cell of the tab. */
// biome-ignore format: the fields of an item's head
const potionOn = (tab: number) => packBits([
  [ITEM_FLAG.compact, 32], [101, 10], [0, 3], [0, 4], [0, 4], [0, 4], [tab + 1, 3],
  ...[..."hp1 "].map((letter) => [letter.charCodeAt(0), 8] as const), [0, 3],
]);

export function townsperson(classId: number, lines: readonly NpcMessage[] = [], more: Partial<RealmNpcOptions> = {}) {
  const sent: string[] = [];
  const npc = createRealmNpc({
    send: (packet) => sent.push(Buffer.from(packet).toString("hex")),
    classOf: () => classId,
    playerGuid: () => 1,
    questName: (act, quest) => `Quest ${act}.${quest}`,
    resurrectIndex: () => 1,
    speechId: () => 77,
    transactionCost: () => 777,
    ...more,
  });
  const address = (type: number, said: readonly NpcMessage[], guid = PERSON) =>
    npc.handle(SERVER_PACKETS.speech.compose({ type, guid, count: said.length, lines: said }));
  address(UNIT_TYPE.monster, lines);
  return {
    npc,
    address,
    /** Returns the packets sent since the last call, in hexadecimal. */
    takeSent: () => sent.splice(0),
    choose: (action: string) => npc.choose(npc.view()!.entries!.find((entry) => entry.action === action)!),
    stock: (guid: number, action: number = ITEM_ACTION.stockShop, tab = 0) =>
      npc.handle(SERVER_PACKETS.item.compose({ action, guid, bits: potionOn(tab) })),
    offer: (name: number) => npc.handle(SERVER_PACKETS.hireOffer.compose({ name, seed: 1 })),
    result: (result: number) => npc.handle(SERVER_PACKETS.deal.compose({ result, guid: 0, gold: 0 })),
  };
}
