/** The realm's requests about characters: list, logon, create, delete, and the ladder. */
import { isHeroName } from "../../site/engine/names.ts";
import {
  CHARACTER_BLOCK,
  characterKind,
  LADDER_BASE,
  LADDER_ENTRY,
  LADDER_FLAG,
  LADDER_HEADER,
  MCP,
  NAME_IN_USE,
  REALM_REPLIES,
  REALM_REQUESTS,
} from "../../site/engine/packets/realm-messages.ts";
import { MAX_CHARACTERS, PLAYER_CLASS } from "../../site/engine/values.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { EMPTY, type Handler, request } from "../connection.ts";
import { isReservedName } from "../names.ts";
import { ownCharacter } from "../shared-state.ts";
import { type Character, characterBlock, headerOf, kindOf } from "../store/characters.ts";
import { type RealmSession, reply } from "./session.ts";

const RESULT = Object.freeze({ ok: 0, nameRejected: 0x15, notFound: 0x46, failed: 0x7a });

const NEVER_EXPIRES = 0x7fffffff;

const LADDER_NAME_WIDTH = 16;
/** As many as fit into one frame. */
const LADDER_ENTRIES = 35;
const EMPTY_LADDER = new Uint8Array(14);

const charactersOf = ({ world, account }: RealmSession) =>
  world.characters.all().filter((character) => character.account === account);

const listEntry = (character: Character) =>
  joinBytes([
    REALM_REPLIES.character.compose({ expiry: NEVER_EXPIRES, name: character.name }),
    // The list leaves out a progression of 0.
    characterBlock(character).subarray(0, CHARACTER_BLOCK.fields.progression.offset),
    new Uint8Array(1),
  ]);

async function create(session: RealmSession, name: string, playerClass: number, flags: number): Promise<number> {
  const { characters, games } = session.world;
  if (!isHeroName(name)) return RESULT.nameRejected;
  if (characters.get(name) || isReservedName(name)) return NAME_IN_USE;
  const { hardcore, expansion, ladder } = characterKind(flags);
  const lastClass = expansion ? PLAYER_CLASS.Assassin : PLAYER_CLASS.Barbarian;
  if (playerClass > lastClass || charactersOf(session).length >= MAX_CHARACTERS) return RESULT.failed;
  const character = games.newCharacter(
    { name, playerClass, hardcore, expansion },
    { account: session.account, ladder },
  );
  return (await characters.set(name, character)) ? RESULT.ok : RESULT.failed;
}

async function remove({ world, account }: RealmSession, name: string): Promise<number> {
  if (!ownCharacter(world, account, name)) return RESULT.notFound;
  return !world.games.isPlaying(name) && (await world.characters.set(name, null)) ? RESULT.ok : RESULT.failed;
}

/** Only ladder characters are ranked. A mode is that of a ladder, plus the class and 1 for a single class. */
function isOnLadder(character: Character, mode: number): boolean {
  const { expansion, hardcore } = kindOf(character);
  const base = LADDER_BASE[2 * Number(expansion) + Number(hardcore)];
  return character.ladder && (base === mode || base === mode - headerOf(character).playerClass - 1);
}

function ladderEntry(character: Character): Uint8Array {
  const { playerClass, level } = headerOf(character);
  const { expansion, hardcore, isDeadForGood } = kindOf(character);
  const classAndFlags =
    playerClass |
    (isDeadForGood ? LADDER_FLAG.died : 0) |
    (expansion ? LADDER_FLAG.expansion : 0) |
    (hardcore ? LADDER_FLAG.hardcore : 0);
  const name = Buffer.alloc(LADDER_NAME_WIDTH);
  name.write(character.name);
  return joinBytes([LADDER_ENTRY.bytes({ experience: character.experience, classAndFlags, level }), name]);
}

function ladder(characters: readonly Character[], mode: number): Uint8Array {
  const best = characters
    .filter((character) => isOnLadder(character, mode))
    .sort((a, b) => b.experience - a.experience)
    .slice(0, LADDER_ENTRIES);
  if (best.length === 0) return EMPTY_LADDER;
  const header = LADDER_HEADER.bytes({ count: best.length, nameWidth: LADDER_NAME_WIDTH });
  const data = joinBytes([header, ...best.map(ladderEntry)]);
  return joinBytes([REALM_REPLIES.ladder.compose({ flag: mode, total: data.length, chunk: data.length }), data]);
}

export const CHARACTER_REQUESTS: Readonly<Record<number, Handler<RealmSession>>> = {
  [MCP.CHARLIST2]: request(EMPTY, (session) => {
    const entries = charactersOf(session).map(listEntry);
    const counts = { requested: MAX_CHARACTERS, total: entries.length, returned: entries.length };
    reply(session, MCP.CHARLIST2, REALM_REPLIES.characterList.compose(counts), ...entries);
  }),

  [MCP.CHARLOGON]: request(REALM_REQUESTS.characterLogon, (session, { name }) => {
    const character = ownCharacter(session.world, session.account, name);
    session.character = character?.name ?? "";
    reply(session, MCP.CHARLOGON, REALM_REPLIES.result.compose({ result: character ? RESULT.ok : RESULT.notFound }));
  }),

  [MCP.CHARCREATE]: request(REALM_REQUESTS.createCharacter, async (session, { name, charClass, flags }) => {
    const { character } = session;
    const result = await create(session, name, charClass, flags);
    // Another may have been logged on meanwhile.
    if (result === RESULT.ok && session.character === character) session.character = name;
    reply(session, MCP.CHARCREATE, REALM_REPLIES.result.compose({ result }));
  }),

  [MCP.CHARDELETE]: request(REALM_REQUESTS.deleteCharacter, async (session, { cookie, name }) => {
    const result = await remove(session, name);
    reply(session, MCP.CHARDELETE, REALM_REPLIES.deleteCharacter.compose({ cookie, result }));
  }),

  [MCP.LADDERDATA]: request(REALM_REQUESTS.ladder, (session, { mode }) =>
    reply(session, MCP.LADDERDATA, ladder(session.world.characters.all(), mode)),
  ),
};
