/** Formats the event lines (a player joined, left, died, …) from the string tables. */
import type { PacketOf } from "../../site/engine/packets/packet.ts";
import {
  EVENT_LINE,
  RELATION_FLAG,
  RELATION_NOTICE,
  readOther,
  type SERVER_PACKETS,
  SLAIN_BY,
} from "../../site/engine/packets/server-packets.ts";
import type { ClientState } from "./state.ts";

type Line = PacketOf<typeof SERVER_PACKETS.eventLine>;
type Text = (index: number) => string;
type Wording = (text: Text, line: Line, client: ClientState) => string;

const fill = (text: string, ...values: readonly (string | number)[]) => {
  const left = [...values];
  return text.replace(/%[sd]/g, () => String(left.shift() ?? ""));
};

const nameThen =
  (index: number): Wording =>
  (text, { name }) =>
    name + text(index);

/** Joining and leaving name the account too when there is one. */
const coming =
  (alone: number, withAccount: number): Wording =>
  (text, { name, other }) => {
    const account = readOther(other).name;
    return account === "" ? fill(text(alone), name) : fill(text(withAccount), name, account);
  };

const slain: Wording = (text, line, { staticData }) => {
  const { name: rival, monsterClass } = readOther(line.other);
  const namesOf = (table: string, row: number) =>
    staticData.strings.byKey(staticData.table(table).text(row, "namestr"));
  const killers: Readonly<Record<number, string>> = {
    [SLAIN_BY.player]: rival,
    [SLAIN_BY.monster]: namesOf("monstats", monsterClass),
    [SLAIN_BY.object]: namesOf("objects", line.number),
  };
  const killer = killers[line.detail] ?? "";
  return line.name + (killer === "" ? text(3649) : text(3648) + killer);
};

/** Notices about a player: his name and then the text, the other way round, or the text around his name. */
const NOTICES: Readonly<Record<number, (text: Text, name: string) => string>> = {
  [RELATION_NOTICE.lootHis]: (text, name) => fill(text(10106), name),
  [RELATION_NOTICE.lootHer]: (text, name) => fill(text(10107), name),
  [RELATION_NOTICE.hostile]: (text, name) => name + text(4026),
  [RELATION_NOTICE.noLongerHostile]: (text, name) => name + text(4027),
  [RELATION_NOTICE.invites]: (text, name) => name + text(4028),
  [RELATION_NOTICE.invitationCancelled]: (text, name) => name + text(4029),
  [RELATION_NOTICE.joinedParty]: (text, name) => name + text(4030),
  [RELATION_NOTICE.allied]: (text, name) => text(4031) + name,
  [RELATION_NOTICE.leftParty]: (text, name) => name + text(4032),
  [RELATION_NOTICE.lootHisWithdrawn]: (text, name) => fill(text(10108), name),
  [RELATION_NOTICE.lootHerWithdrawn]: (text, name) => fill(text(10109), name),
};

const notice: Wording = (text, { number, detail, name }, { hero, roster }) => {
  const isSilenced = ((roster.get(hero?.guid ?? 0)?.relations.get(number) ?? 0) & RELATION_FLAG.squelch) !== 0;
  return isSilenced ? "" : (NOTICES[detail]?.(text, roster.get(number)?.name ?? name) ?? "");
};

const WORDINGS: Readonly<Record<number, Wording>> = {
  [EVENT_LINE.timedOut]: nameThen(3639),
  [EVENT_LINE.dropped]: nameThen(3640),
  [EVENT_LINE.joined]: coming(3641, 3643),
  [EVENT_LINE.left]: coming(3642, 3644),
  [EVENT_LINE.notInGame]: nameThen(3645),
  [EVENT_LINE.notLoggedIn]: nameThen(3646),
  [EVENT_LINE.slain]: slain,
  [EVENT_LINE.relation]: notice,
  [EVENT_LINE.busy]: nameThen(4044),
  [EVENT_LINE.waitBeforeTrading]: (text) => text(4047),
  [EVENT_LINE.itemsInBox]: (text, { name }) => (name === "" ? text(4135) : name + text(4134)),
  [EVENT_LINE.notListening]: nameThen(3652),
  [EVENT_LINE.realmDown]: (text, { number }) => fill(text(3651), number),
  [EVENT_LINE.waitBeforeHostility]: (text) => text(10808),
};

/** "" for an event without a line. */
export const eventText = (client: ClientState, line: Line): string =>
  WORDINGS[line.kind]?.(client.staticData.strings.byIndex, line, client) ?? "";
