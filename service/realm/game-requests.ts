/** The realm's requests about games: create, join, list and details. */

import { stat } from "../../engine/server/game.ts";
import { plainText } from "../../engine/server/social/chat.ts";
import { MAX_DESCRIPTION_LENGTH, MAX_NAME_LENGTH } from "../../site/engine/names.ts";
import { type MessageOf, stringBytes } from "../../site/engine/packets/message.ts";
import {
  DIFFICULTY_SHIFT,
  GAME_STATUS,
  GAMELIST_HARDCORE,
  MCP,
  NO_LEVEL_DIFFERENCE,
  REALM_REPLIES,
  REALM_REQUESTS,
} from "../../site/engine/packets/realm-messages.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { MAX_PLAYERS } from "../../site/engine/values.ts";
import { joinBytes } from "../../site/lib/record.ts";
import { EMPTY, type Handler, OWN_IP, request } from "../connection.ts";
import { type HostedGame, uptimeOf } from "../game/hosted-game.ts";
import type { Games } from "../game/running-games.ts";
import { type Character, headerOf, kindOf } from "../store/characters.ts";
import { nameKey } from "../store/table.ts";
import { currentCharacter, type RealmSession, reply } from "./session.ts";

const OK = 0;
export const CREATE_REFUSAL = Object.freeze({ badName: 0x1e, nameTaken: 0x1f, noServer: 0x20 });
export const JOIN_REFUSAL = Object.freeze({
  wrongPassword: 0x29,
  noGame: 0x2a,
  full: 0x2b,
  level: 0x2c,
  dead: 0x71,
  expansionGame: 0x73,
  classicGame: 0x74,
  nightmare: 0x78,
  hell: 0x79,
  ladder: 0x7d,
  /** The page has no text of its own for this one. */
  playing: 0x7e,
});

/** Words with one space between them, and no colour: no two names may look alike. */
const GAME_NAME = /^(?!.*ÿc)[^\p{C}\p{Z}]+(?: [^\p{C}\p{Z}]+)*$/u;
const isGameName = (name: string): boolean => GAME_NAME.test(name) && [...name].length <= MAX_NAME_LENGTH;

const DIFFICULTY_MASK = 3;
const NIGHTMARE = 1;
const HELL = 2;
/** A byte after the description marks the last frame of the list. */
const END_OF_LIST = new Uint8Array(1);

function create(session: RealmSession, asked: MessageOf<typeof REALM_REQUESTS.createGame>): number {
  const { games } = session.world;
  const character = currentCharacter(session);
  const difficulty = (asked.difficulty >> DIFFICULTY_SHIFT) & DIFFICULTY_MASK;
  if (!character || difficulty > HELL) return CREATE_REFUSAL.noServer;
  if (!isGameName(asked.name)) return CREATE_REFUSAL.badName;
  dropCreated(session);
  // Who has left his game with nothing in it, or never got into it, can make it anew.
  const existing = games.find(asked.name);
  if (existing?.settings.owner === session.account) games.closeIfUnused(existing);
  if (games.find(asked.name)) return CREATE_REFUSAL.nameTaken;
  const { hardcore, expansion } = kindOf(character);
  session.created = games.create({
    name: asked.name,
    password: asked.password,
    description: plainText(asked.description).slice(0, MAX_DESCRIPTION_LENGTH),
    difficulty,
    maxPlayers: Math.min(asked.maxPlayers || MAX_PLAYERS, MAX_PLAYERS),
    level: headerOf(character).level,
    levelDifference: asked.levelDifference,
    hardcore,
    expansion,
    ladder: character.ladder,
    owner: session.account,
  });
  return session.created ? OK : CREATE_REFUSAL.noServer;
}

function dropCreated(session: RealmSession): void {
  if (session.created) session.world.games.closeIfUnused(session.created);
  session.created = null;
}

/** The first reason why the character can't join the game, if any. */
function refusalOf(
  game: HostedGame,
  character: Character,
  { password, games }: { readonly password: string; readonly games: Games },
): number | undefined {
  const { settings } = game;
  const { hardcore, expansion, isDeadForGood } = kindOf(character);
  const { level, difficulties } = headerOf(character);
  const levelGap = Math.abs(level - settings.level);
  const reasons: readonly (readonly [applies: boolean, refusal: number])[] = [
    [games.isPlaying(character.name), JOIN_REFUSAL.playing],
    [isDeadForGood, JOIN_REFUSAL.dead],
    [hardcore !== settings.hardcore, JOIN_REFUSAL.noGame],
    [nameKey(password) !== nameKey(settings.password), JOIN_REFUSAL.wrongPassword],
    [expansion !== settings.expansion, expansion ? JOIN_REFUSAL.classicGame : JOIN_REFUSAL.expansionGame],
    [settings.ladder !== null && character.ladder !== settings.ladder, JOIN_REFUSAL.ladder],
    [settings.difficulty === NIGHTMARE && !difficulties[NIGHTMARE], JOIN_REFUSAL.nightmare],
    [settings.difficulty === HELL && !difficulties[HELL], JOIN_REFUSAL.hell],
    [settings.levelDifference !== NO_LEVEL_DIFFERENCE && levelGap > settings.levelDifference, JOIN_REFUSAL.level],
    [games.isFull(game, character.account), JOIN_REFUSAL.full],
  ];
  return reasons.find(([applies]) => applies)?.[1];
}

function join(session: RealmSession, name: string, password: string) {
  const { games } = session.world;
  const character = currentCharacter(session);
  const game = games.find(name);
  if (!character || !game) return { result: JOIN_REFUSAL.noGame };
  const refusal = refusalOf(game, character, { password, games });
  if (refusal === undefined) return { result: OK, ip: OWN_IP, ...games.issueTicket(game, character) };
  if (game === session.created) dropCreated(session);
  return { result: refusal };
}

function details(game: HostedGame, requestId: number): Uint8Array {
  const heroes = [...game.server.game.heroes];
  const { level, levelDifference, maxPlayers, description } = game.settings;
  const head = REALM_REPLIES.gameInfo.compose({
    requestId,
    uptime: uptimeOf(game),
    level,
    levelDifference,
    maxPlayers,
    description,
    count: heroes.length,
    classes: heroes.map(({ playerClass }) => playerClass),
    levels: heroes.map((hero) => stat(hero, STAT.level)),
  });
  return joinBytes([head, ...heroes.map(({ name }) => stringBytes(name))]);
}

export const GAME_REQUESTS: Readonly<Record<number, Handler<RealmSession>>> = {
  [MCP.CREATEGAME]: request(REALM_REQUESTS.createGame, (session, asked) => {
    const result = create(session, asked);
    const token = result === OK ? (session.created?.id ?? 0) : 0;
    reply(session, MCP.CREATEGAME, REALM_REPLIES.createGame.compose({ requestId: asked.requestId, token, result }));
  }),

  [MCP.CANCEL]: request(EMPTY, dropCreated),

  [MCP.JOINGAME]: request(REALM_REQUESTS.joinGame, async (session, { requestId, name, password }) => {
    const { games } = session.world;
    if (games.isPlaying(session.character)) await games.releaseIfDead(session.character);
    reply(session, MCP.JOINGAME, REALM_REPLIES.joinGame.compose({ requestId, ...join(session, name, password) }));
  }),

  [MCP.GAMELIST]: request(REALM_REQUESTS.gameList, (session, { requestId, flags, search }) => {
    const wantsHardcore = (flags & GAMELIST_HARDCORE) !== 0;
    for (const { id, settings, server } of session.world.games.listed()) {
      const { name, description, hardcore } = settings;
      if (hardcore !== wantsHardcore || !nameKey(name).includes(nameKey(search))) continue;
      const players = server.game.heroes.size;
      reply(session, MCP.GAMELIST, REALM_REPLIES.game.compose({ requestId, index: id, players, name, description }));
    }
    reply(session, MCP.GAMELIST, REALM_REPLIES.game.compose({ requestId }), END_OF_LIST);
  }),

  [MCP.GAMEINFO]: request(REALM_REQUESTS.gameInfo, (session, { requestId, name }) => {
    const game = session.world.games.find(name);
    const refusal = REALM_REPLIES.gameInfo.compose({ requestId, status: GAME_STATUS.refused });
    reply(session, MCP.GAMEINFO, game?.settings.password === "" ? details(game, requestId) : refusal);
  }),
};
