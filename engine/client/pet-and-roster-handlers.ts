/** Handlers of the packets about pets, hirelings and other players. */
import { NO_NAME, PET, STAT } from "../../site/engine/packets/server-packets.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import type { ClientState } from "./state.ts";

function setStat({ people }: ClientState, guid: number, stat: number, value: number): void {
  people.pets.get(guid)?.stats.set(stat, value);
}

const addStat = (client: ClientState, guid: number, stat: number, amount: number) =>
  setStat(client, guid, stat, (client.people.pets.get(guid)?.stats.get(stat) ?? 0) + amount);

export const PEOPLE_HANDLERS = {
  assignPet({ people }, { kind, classId, owner, guid, seed, name }) {
    // A hero has one hireling at a time.
    for (const pet of people.pets.values()) {
      if (pet.guid === guid || (kind === PET.hireling && pet.kind === kind && pet.owner === owner)) {
        people.pets.delete(pet.guid);
      }
    }
    people.pets.set(guid, { guid, classId, kind, owner, seed, name, life: 100, stats: new Map() });
  },
  removePet: ({ people }, { guid }) => void people.pets.delete(guid),
  petLife({ people, monsters }, { guid, share }) {
    const pet = people.pets.get(guid);
    const unit = monsters.get(guid);
    if (pet) {
      pet.life = share;
      pet.stats.set(STAT.life, Math.round(((pet.stats.get(STAT.lifeMax) ?? 0) * share) / 100));
    }
    if (unit) unit.life = Math.round((128 * share) / 100);
  },
  petStatByte: (client, { guid, stat, value }) => setStat(client, guid, stat, value),
  petStatWord: (client, { guid, stat, value }) => setStat(client, guid, stat, value),
  petStat: (client, { guid, stat, value }) => setStat(client, guid, stat, value | 0),
  addPetStatByte: (client, { guid, stat, amount }) => addStat(client, guid, stat, amount),
  addPetStatWord: (client, { guid, stat, amount }) => addStat(client, guid, stat, amount),
  resurrectOffer({ people }, { name, price }) {
    people.offer = name === NO_NAME ? null : { name, price };
  },

  roster({ roster }, { guid, name, classId }) {
    roster.set(guid, { guid, name, classId, relations: roster.get(guid)?.relations ?? new Map() });
  },
  playerLeft({ roster }, { guid }) {
    roster.delete(guid);
    for (const { relations } of roster.values()) relations.delete(guid);
  },
  relation({ roster }, { guid, other, flags }) {
    if (roster.has(other)) roster.get(guid)?.relations.set(other, flags);
  },
} satisfies PacketHandlers;
