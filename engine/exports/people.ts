/** What townspeople say, and which row their menus gain. */
import { NPC_HANDLER } from "../../site/engine/values.ts";
import type { Family } from "./exports.ts";

interface Lines {
  readonly introduction: number;
  readonly gossip: readonly number[];
}

/** String indices by the person's row of the monster table. */
const LINES: Readonly<Record<number, Lines>> = {
  146: { introduction: 19, gossip: [20] },
  148: { introduction: 10, gossip: [11, 12] },
  154: { introduction: 13, gossip: [14, 15] },
  198: { introduction: 16, gossip: [17] },
};

export const peopleExports: Family = () => {
  /** How often each person was asked for gossip. */
  const asked = new Map<number, number>();

  return {
    q9_client_npc_speech_reset: () => asked.clear(),
    q9_client_npc_intro_id: (classId) => LINES[classId]?.introduction ?? -1,
    q9_client_npc_gossip_id(classId) {
      const gossip = LINES[classId]?.gossip ?? [];
      const turn = asked.get(classId) ?? 0;
      asked.set(classId, turn + 1);
      return gossip[turn % gossip.length] ?? -1;
    },

    /** Where the row that revives a hireling goes: before the row that hires one, else before the last. */
    q9_client_npc_menu_resurrect_at(count, ...handlers) {
      if (handlers.includes(NPC_HANDLER.resurrect)) return -1;
      const hire = handlers.indexOf(NPC_HANDLER.hire);
      return hire < 0 ? count - 1 : hire;
    },
  };
};
