/** The chat server, `/skrn`: accounts and their logon, the hand-off to the realm, news and chat. */
import { randomInt } from "node:crypto";
import type { WebSocket } from "ws";
import { CHAT_PACE, createRateLimit } from "../../engine/server/rate-limit.ts";
import {
  CHAT_REPLIES,
  CHAT_REQUESTS,
  JOIN_FLAGS,
  LOGON_RESULT,
  PASSWORD_CHANGED,
  REALM_PASSWORD,
  SID,
  SKRN_SELECTOR,
  skrnPacket,
} from "../../site/engine/packets/chat-messages.ts";
import { stringBytes } from "../../site/engine/packets/message.ts";
import { passwordHash } from "../../site/engine/password-hash.ts";
import { REALM_HANDOFF, SKRN_HEADER, type SkrnLogonBody } from "../../site/engine/records/connection.ts";
import { joinBytes, viewOf } from "../../site/lib/record.ts";
import {
  EMPTY,
  type FrameReader,
  guarded,
  type Handler,
  OWN_IP,
  receiveSelected,
  request,
  send,
} from "../connection.ts";
import { uptimeOf } from "../game/hosted-game.ts";
import { CHANNELS, NEWS, REALM } from "../names.ts";
import { ownCharacter, type World } from "../shared-state.ts";
import { CREATE_RESULT, nameFault, proves } from "../store/accounts.ts";
import { type ChatUser, joinChannel, leaveChannel, refuse, say, statstringOf } from "./channels.ts";
import { fileTransfer } from "./file-transfer.ts";
import type { GuessDelay } from "./guess-delay.ts";
import { disconnectAccount, exitChat, isLoggedOn, type LoggedOn, logOff, logOn, type Session } from "./logon.ts";

const REALM_REFUSED = 0x80000001;
/** The game list adds this to the difficulty of a hardcore game. */
const HARDCORE_DIGITS = 3;

const reply = ({ socket }: Session, id: number, ...parts: Uint8Array[]) =>
  send(socket, skrnPacket(id, joinBytes(parts)));
const replyResult = (session: Session, id: number, result: number) =>
  reply(session, id, CHAT_REPLIES.result.compose({ result }));

/** Runs a request that any stranger can make, as soon as it is his address's turn. */
function takeTurn(session: Session, turns: GuessDelay, account: string, run: () => unknown): void {
  const { socket, address } = session;
  // The page waits for each answer. Many requests on one connection would fill the queue for others.
  const wait = session.isInTurn ? null : turns.next(account, address);
  if (wait === null) {
    socket.terminate();
    return;
  }
  session.isInTurn = true;

  async function begin(): Promise<void> {
    if (socket.readyState === socket.OPEN) await run();
    session.isInTurn = false;
  }
  if (wait > 0) setTimeout(() => guarded(socket, begin), wait).unref();
  else void guarded(socket, begin);
}

/** Passes on the `LOGON_RESULT`, as soon as the password may be checked. */
function checkPassword(session: Session, account: string, logon: SkrnLogonBody, done: (result: number) => unknown) {
  const { address, serverToken } = session;
  const { accounts, guessDelay } = session.world;
  takeTurn(session, guessDelay, account, () => {
    const result = accounts.check(account, { ...logon, serverToken });
    if (result === LOGON_RESULT.ok) guessDelay.succeeded(account, address);
    return done(result);
  });
}

/** Requests that need no logon. The e-mail requests have no reply and no effect here: the service sends no mail. */
const OPEN_REQUESTS: Readonly<Record<number, Handler<Session>>> = {
  [SID.AUTH_INFO]: request(EMPTY, (session) => reply(session, SID.AUTH_INFO, CHAT_REPLIES.authInfo.compose(session))),

  [SID.CREATEACCOUNT]: request(CHAT_REQUESTS.createAccount, (session, { account, hash }) => {
    const { address } = session;
    const { accounts, accountDelay, mayMakeAccount } = session.world;
    const fault = nameFault(account);
    if (fault !== undefined) return replyResult(session, SID.CREATEACCOUNT, fault);
    return takeTurn(session, accountDelay, account, async () => {
      const result = mayMakeAccount(address) ? await accounts.create(account, hash) : CREATE_RESULT.unavailable;
      if (result === CREATE_RESULT.ok) accountDelay.succeeded(account, address);
      replyResult(session, SID.CREATEACCOUNT, result);
    });
  }),

  [SID.LOGONRESPONSE2]: request(CHAT_REQUESTS.logon, (session, { account, ...logon }) =>
    checkPassword(session, account, logon, (result) => {
      if (result === LOGON_RESULT.ok) logOn(session, session.world.accounts.nameOf(account) ?? account);
      replyResult(session, SID.LOGONRESPONSE2, result);
    }),
  ),

  [SID.CHANGEPASSWORD]: request(CHAT_REQUESTS.changePassword, (session, { account, logon, newHash }) =>
    checkPassword(session, account, logon, async (result) => {
      const { accounts } = session.world;
      const isChanged = result === LOGON_RESULT.ok && (await accounts.changePassword(account, newHash));
      replyResult(session, SID.CHANGEPASSWORD, isChanged ? PASSWORD_CHANGED : 0);
      // Whoever got in with the old password must not stay in.
      if (isChanged) disconnectAccount(session.world, accounts.nameOf(account) ?? account);
    }),
  ),
};

const ACCOUNT_REQUESTS: Readonly<Record<number, Handler<LoggedOn>>> = {
  [SID.QUERYREALMS2]: request(EMPTY, (session) =>
    reply(session, SID.QUERYREALMS2, CHAT_REPLIES.realmList.compose({ count: 1 }), CHAT_REPLIES.realm.compose(REALM)),
  ),

  [SID.LOGONREALMEX]: request(CHAT_REQUESTS.realmLogon, (session, { clientToken, proof }) => {
    const { serverToken, logon } = session;
    const handoff = proves({ clientToken, serverToken, proof }, passwordHash(REALM_PASSWORD))
      ? { ip: OWN_IP, tickets: logon.realmTicket }
      : { status: REALM_REFUSED };
    reply(session, SID.LOGONREALMEX, REALM_HANDOFF.bytes({ cookie: clientToken, ...handoff }));
  }),

  [SID.NEWS_INFO]: request(CHAT_REQUESTS.news, (session, { newest }) => {
    const items = newest < NEWS.ts ? [CHAT_REPLIES.newsItem.compose(NEWS), stringBytes(NEWS.text)] : [];
    const head = CHAT_REPLIES.news.compose({ count: Number(items.length > 0), newest: NEWS.ts });
    reply(session, SID.NEWS_INFO, head, ...items);
  }),

  [SID.GETCHANNELLIST]: request(EMPTY, (session) =>
    reply(session, SID.GETCHANNELLIST, ...[...CHANNELS, ""].map((name) => stringBytes(name))),
  ),

  [SID.GETADVLISTEX]: request(EMPTY, (session) => {
    const games = session.world.games.listed().map((game) => {
      const { name, difficulty, hardcore, description } = game.settings;
      const statstring = `${difficulty + (hardcore ? HARDCORE_DIGITS : 0)}${description}`;
      return CHAT_REPLIES.game.compose({ ip: OWN_IP, uptime: uptimeOf(game), name, statstring });
    });
    reply(session, SID.GETADVLISTEX, CHAT_REPLIES.gameList.compose({ count: games.length }), ...games);
  }),

  [SID.ENTERCHAT]: request(CHAT_REQUESTS.enterChat, (session, { character }) => enterChat(session, character)),

  [SID.JOINCHANNEL]: request(CHAT_REQUESTS.joinChannel, (session, { flags, channel }) =>
    act(session, (users, user) => joinChannel(users, user, flags === JOIN_FLAGS.first ? CHANNELS[0] : channel)),
  ),

  [SID.CHATCOMMAND]: request(CHAT_REQUESTS.chatCommand, (session, { text }) =>
    act(session, (users, user) => say(users, user, text)),
  ),

  // He stays reachable by whispers.
  [SID.LEAVECHAT]: request(EMPTY, ({ world, user }) => {
    if (user) leaveChannel(world.chatUsers, user);
  }),
};

function enterChat(session: LoggedOn, name: string): void {
  const { world, logon } = session;
  const character = ownCharacter(world, logon.account, name);
  if (!character) {
    logon.end();
    return;
  }
  exitChat(session);
  session.user = {
    name: character.name,
    statstring: statstringOf(character),
    channel: null,
    hear: (event, username, text) =>
      reply(session, SID.CHATEVENT, CHAT_REPLIES.event.compose({ event, username }), text),
  };
  world.chatUsers.add(session.user);
  reply(session, SID.ENTERCHAT, stringBytes(character.name));
}

/** Does what others in a channel hear of. Who does too much is told, since his page shows each line as said. */
function act({ world, user, mayTalk }: Session, run: (users: World["chatUsers"], user: ChatUser) => void): void {
  if (!user) return;
  if (mayTalk(performance.now())) run(world.chatUsers, user);
  else refuse(user, "That was too fast, and nobody has heard it.");
}

/** Returns false for a request that is malformed or needs a logon. Unknown ids are ignored. */
function dispatch(session: Session, id: number, body: Uint8Array): boolean {
  const handler = ACCOUNT_REQUESTS[id];
  if (handler) return isLoggedOn(session) && handler(session, body);
  return OPEN_REQUESTS[id]?.(session, body) ?? true;
}

function chat(world: World, socket: WebSocket, address: string): FrameReader {
  const session: Session = {
    world,
    socket,
    address,
    serverToken: randomInt(2 ** 32),
    logon: null,
    user: null,
    mayTalk: createRateLimit(CHAT_PACE),
    isInTurn: false,
  };
  socket.on("close", () => logOff(session));
  return {
    measure(bytes) {
      if (bytes[0] !== SKRN_HEADER.fields.mark.fixed) return -1;
      if (bytes.length < SKRN_HEADER.size) return 0;
      const { length } = SKRN_HEADER.read(viewOf(bytes));
      return length < SKRN_HEADER.size ? -1 : length;
    },
    handle(frame) {
      const { id } = SKRN_HEADER.read(viewOf(frame));
      if (!dispatch(session, id, frame.subarray(SKRN_HEADER.size))) socket.terminate();
    },
  };
}

export const serveChat = (world: World, socket: WebSocket, address: string): void =>
  receiveSelected(socket, {
    [SKRN_SELECTOR.chat]: () => chat(world, socket, address),
    [SKRN_SELECTOR.fileTransfer]: () => fileTransfer(socket),
  });
