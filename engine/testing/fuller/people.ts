/** Speech marks, the party screen's tips, and what else the client says of the people of a game. */
import { NPC_ALERT_GUID, UNIT_MARK } from "../../../site/engine/records/joined-units.ts";
import { TEXT_COLOUR, UNIT_TYPE } from "../../../site/engine/values.ts";
import { hitTest, type PartyRow, REL } from "../../../site/social/party/party-rules.ts";
import { tooltipFor } from "../../../site/social/party/party-tips.ts";
import type { Family } from "../../exports/exports.ts";
import { writeRecords } from "../../memory.ts";

type Member = Pick<PartyRow, "level" | "party" | "flags" | "id">;

const PLACE = 0;
const LINE = 1;

export const peopleExports: Family = ({ memory, joined }) => {
  let talksTo = -1;
  let inTown = 0;
  let members: readonly Member[] = [];
  let operations: readonly (readonly number[])[] = [];

  return {
    /** The person whose menu is open has no mark. */
    q9_realm_client_npc_alerts(out, capacity) {
      const marked = [...joined.client.people.alerts].filter((guid) => guid !== talksTo);
      const records = marked.slice(0, capacity).map((guid) => ({ guid }));
      return writeRecords(memory, out, NPC_ALERT_GUID, records);
    },
    q9_realm_client_set_active_npc(isOpen, guid) {
      talksTo = isOpen ? guid >>> 0 : -1;
    },
    q9_realm_client_unit_marks(out, capacity) {
      const { people, players } = joined.client;
      const marked = [...people.alerts].filter((guid) => players.has(guid));
      const records = marked.slice(0, capacity).map((guid) => ({ type: UNIT_TYPE.player, guid }));
      return writeRecords(memory, out, UNIT_MARK, records);
    },

    q9_client_party_host_begin(_x, _y, _loot, town) {
      inTown = town;
      members = [];
    },
    q9_client_party_host_add(level, party, flags, id) {
      members = [...members, { level, party, flags, id: id >>> 0 }];
    },
    q9_client_party_host_build() {},
    q9_client_party_host_tip(x, y) {
      const [hero, ...others] = members.map((member) => {
        return { ...member, name: "", cls: 0, relation: REL.NONE, hostile: false, hostileToMe: false };
      });
      if (!hero) return 0;
      const view = { own: { ...hero, inTown: inTown !== 0 }, rows: others };
      const tip = tooltipFor(hitTest(x, y, view), view, [x, y], { has: () => false, call: () => 0 });
      const lines = tip?.lines.map((string, row) => [LINE, string, 0, row * 16, TEXT_COLOUR.white]) ?? [];
      operations = tip ? [[PLACE, 0, 0, tip.x], ...lines] : [];
      return operations.length;
    },
    q9_client_party_host_op: (operation, field) => operations[operation]?.[field] ?? 0,
  };
};
