/** Exports for the townspeople's alerts and the hirelings of a joined game. */

import { HIRE_STATS, MERC_RESURRECT_OFFER, REALM_PET_ENTRY } from "../../../site/engine/records/items-people-quests.ts";
import { NPC_ALERT_GUID } from "../../../site/engine/records/joined-units.ts";
import { NO_STAT } from "../../../site/engine/values.ts";
import { writeRecords } from "../../memory.ts";
import { hirelingStats } from "../../rules/hireling-values.ts";
import type { EngineContext, Exports } from "../exports.ts";

export const joinedPeopleExports = ({ memory, joined }: EngineContext): Exports => ({
  q9_realm_client_npc_alerts(out, capacity) {
    const alerts = [...joined.client.people.alerts].map((guid) => ({ guid }));
    return writeRecords(memory, out, NPC_ALERT_GUID, alerts.slice(0, capacity));
  },

  q9_realm_client_hire_stats(name, seed, _expansion, out) {
    const { level, life, defence, cost, experience } = hirelingStats(seed >>> 0);
    return writeRecords(memory, out, HIRE_STATS, [{ level, life, def: defence, cost, id: name, exp: experience }]);
  },
  q9_realm_client_merc_resurrect(out) {
    const { offer } = joined.client.people;
    return offer ? writeRecords(memory, out, MERC_RESURRECT_OFFER, [{ nameId: offer.name, cost: offer.price }]) : 0;
  },

  q9_realm_client_pets(out, capacity) {
    const { people, monsters } = joined.client;
    const newestFirst = [...people.pets.values()].reverse();
    return writeRecords(
      memory,
      out,
      REALM_PET_ENTRY,
      newestFirst.slice(0, capacity).map(({ life, name, stats: _stats, ...pet }) => ({
        ...pet,
        area: 0,
        lifePct: life,
        nameId: name,
        unitPresent: monsters.has(pet.guid),
      })),
    );
  },
  q9_realm_client_pet_stat: (guid, stat) => joined.client.people.pets.get(guid >>> 0)?.stats.get(stat) ?? NO_STAT,
});
