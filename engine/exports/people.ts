/** Exports for townspeople's speech and the extra rows of their menus. */
import { NPC_HANDLER } from "../../site/engine/values.ts";
import { PEOPLE } from "../rules/house-rules.ts";
import type { EngineContext, Exports } from "./exports.ts";

const SILENT = -1;

export const peopleExports = ({ data }: EngineContext): Exports => {
  const says = (classId: number) => PEOPLE[data.rows.monsters[classId]?.name ?? ""]?.says;
  /** How often each person was asked for gossip. */
  const asked = new Map<number, number>();

  return {
    q9_client_npc_speech_reset: () => asked.clear(),
    q9_client_npc_intro_id: (classId) => says(classId)?.introduction ?? SILENT,
    q9_client_npc_gossip_id(classId) {
      const gossip = says(classId)?.gossip ?? [];
      const turn = asked.get(classId) ?? 0;
      asked.set(classId, turn + 1);
      return gossip[turn % gossip.length] ?? SILENT;
    },

    /** Where the row that revives a hireling goes: before the row that hires one, else before the last. */
    q9_client_npc_menu_resurrect_at(count, ...handlers) {
      if (handlers.includes(NPC_HANDLER.resurrect)) return -1;
      const hire = handlers.indexOf(NPC_HANDLER.hire);
      return hire < 0 ? count - 1 : hire;
    },
  };
};
