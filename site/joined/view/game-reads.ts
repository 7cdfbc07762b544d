/** Reads what the engine's client knows of the joined game as a whole: its flags, speech marks and the own hireling. */
import { STAT } from "../../engine/packets/server-packets.ts";
import type { RealmPetEntry } from "../../engine/records/items-people-quests.ts";
import type { HirelingRosterEntry } from "../../engine/session/read-hireling.ts";
import { isDeadMonsterMode } from "../../engine/values.ts";
import type { EngineProtocol } from "../../online/protocol/engine-protocol.ts";
import type { JoinedMonster } from "../../online/protocol/monsters.ts";
import type { RealmItemView } from "../item-view.ts";
import type { RealmWorld } from "../realm-items.ts";
import type { InventoryTable } from "../tables/panels.ts";
import { PET_HIRELING } from "./unit-kinds.ts";

export type HirelingItem = Pick<RealmItemView, "bodyLoc" | "invFile" | "invWidth" | "invHeight" | "twoHanded">;

export interface HirelingSource {
  /** Null for a stat that the server never sent. */
  stat(guid: number, stat: number): number | null;
  items(guid: number): HirelingItem[];
  /** The inventory table's rectangles of the worn items, six numbers each. */
  slotComponents(): readonly number[] | null;
}

export interface GameReads {
  /** `SAVE_FLAG` bits; absent until the server has sent the game's flags. */
  readonly clientFlags?: number;
  readonly hirelingRoster: readonly HirelingRosterEntry[];
  readonly hirelingSource: HirelingSource;
}

export interface GameReadSources {
  readonly protocol: EngineProtocol;
  readonly world: Pick<RealmWorld, "wornBy">;
  readonly inventory: Pick<InventoryTable, "components">;
  /** The townsperson whose menu is open, who gets no speech mark. */
  readonly npcGuid: number | null;
  readonly ownGuid: number | null;
  readonly monsters: readonly Pick<JoinedMonster, "guid" | "mode">[];
  readonly string: (index: number) => string;
}

function rosterEntry(pet: RealmPetEntry, { protocol, monsters, string }: GameReadSources): HirelingRosterEntry {
  const { guid, classId, nameId, seed, lifePct, unitPresent } = pet;
  const stat = (id: number) => protocol.q9gsClientPetStat(guid, id) ?? 0;
  const dead = monsters.some((monster) => monster.guid === guid && isDeadMonsterMode(monster.mode));
  return {
    guid,
    classId,
    nameId,
    seed,
    lifePct,
    unitPresent,
    name: string(nameId),
    flags: dead ? 1 : 0,
    // The server doesn't send it.
    hirelingId: -1,
    level: stat(STAT.level),
    life: stat(STAT.life),
    maxLife: stat(STAT.lifeMax),
  };
}

const hirelingSource = ({ protocol, world, inventory }: GameReadSources): HirelingSource => ({
  stat: protocol.q9gsClientPetStat,
  items: (guid) =>
    world.wornBy(guid).map(({ bodyLoc, invFile, invWidth, invHeight, twoHanded }) => ({
      bodyLoc,
      invFile,
      invWidth: invWidth || 1,
      invHeight: invHeight || 1,
      twoHanded,
    })),
  slotComponents: () => inventory.components("Hireling2") ?? inventory.components("Hireling"),
});

export function realmGameReads(sources: GameReadSources) {
  const { protocol, ownGuid } = sources;
  protocol.q9gsClientSetActiveNpc(sources.npcGuid);
  const alerts = protocol.q9gsClientNpcAlerts();
  const info = protocol.q9gsClientGameInfo();
  const isOwnHireling = ({ kind, owner }: RealmPetEntry) =>
    kind === PET_HIRELING && (ownGuid === null || owner === ownGuid >>> 0);
  const reads: GameReads = {
    ...(info && { clientFlags: info.flags }),
    hirelingRoster: protocol
      .q9gsClientPets()
      .filter(isOwnHireling)
      .map((pet) => rosterEntry(pet, sources)),
    hirelingSource: hirelingSource(sources),
  };
  return { alerts, marks: protocol.q9gsClientUnitMarks(), ui: protocol.q9gsClientGameUi(), reads };
}
