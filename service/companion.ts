/**
 * A bot for anyone who tries the service alone. He greets and answers in the first channel. In a game of his own he
 * strolls about the town, and accepts any trade and any invitation to a party.
 */
import { type Hero, stat, subtile } from "../engine/server/game.ts";
import { pay } from "../engine/server/items/gold.ts";
import { consumeItem, storedOn } from "../engine/server/items/inventory.ts";
import type { GameServer } from "../engine/server/server.ts";
import { PARTY_STATE } from "../engine/server/social/parties.ts";
import { CHAT_EVENT } from "../site/engine/packets/chat-messages.ts";
import {
  CLIENT_PACKETS,
  EDITION,
  LOGON_VERSION,
  PARTY_ACTION,
  WINDOW_BUTTON,
} from "../site/engine/packets/client-packets.ts";
import { onPacket, packetDispatcher } from "../site/engine/packets/packet-dispatcher.ts";
import { cutPackets } from "../site/engine/packets/packet-run.ts";
import { NO_LEVEL_DIFFERENCE } from "../site/engine/packets/realm-messages.ts";
import {
  CHAT_KIND,
  measureServerPacket,
  SERVER_PACKETS,
  STAT,
  WINDOW_CODE,
} from "../site/engine/packets/server-packets.ts";
import { ITEM_PAGE, MAX_PLAYERS, PLAYER_CLASS } from "../site/engine/values.ts";
import { TICK_MS } from "../site/lib/game-tick.ts";
import { type ChatUser, say, statstringOf } from "./chat/channels.ts";
import type { GameSettings } from "./game/hosted-game.ts";
import { CHANNELS, COMPANION, COMPANION_GAME } from "./names.ts";
import type { World } from "./shared-state.ts";
import { characterOf } from "./store/characters.ts";

const STROLL_TICKS = 4000 / TICK_MS;
/** In subtiles. */
const STROLL_RANGE = 12;
/** Gives a newcomer's page the time to show the town. */
const GREETING_DELAY_TICKS = 2000 / TICK_MS;
const ANSWER = "I hear you.";

const SETTINGS: GameSettings = {
  name: COMPANION_GAME,
  password: "",
  description: `${COMPANION} waits in the town`,
  difficulty: 0,
  maxPlayers: MAX_PLAYERS,
  level: 1,
  levelDifference: NO_LEVEL_DIFFERENCE,
  hardcore: false,
  expansion: true,
  ladder: null,
  owner: COMPANION,
};

export function addCompanion({ games, chatUsers }: World): void {
  const game = games.create(SETTINGS);
  if (!game) return;
  const { server } = game;
  const hero = server.createHero({
    name: COMPANION,
    playerClass: PLAYER_CLASS.Paladin,
    hardcore: false,
    expansion: true,
  });
  game.bot = play(server, hero);

  const user: ChatUser = {
    name: COMPANION,
    statstring: statstringOf(characterOf(server, hero, { account: COMPANION, ladder: false })),
    channel: CHANNELS[0],
    hear(event, from) {
      if (event === CHAT_EVENT.userJoined) say(chatUsers, user, `Well met, ${from}. Join me in "${COMPANION_GAME}".`);
      if (event === CHAT_EVENT.whisper) say(chatUsers, user, `/w *${from} ${ANSWER}`);
    },
  };
  chatUsers.add(user);
}

/** Connects the hero as a player would, and returns what he does after each tick. */
function play(server: GameServer, hero: Hero): () => void {
  const { receive: send, take } = server.connect(() => hero);
  const { logon, enterGame, chat, overheadLine, button, party, walkTo } = CLIENT_PACKETS;
  const line = (kind: number, text: string, name = "") => ({ kind, language: 0, text, name });
  const press = (code: number) => send(button.compose({ button: code, amountHigh: 0, amountLow: 0 }));
  const home = subtile(hero);
  let greetAt = -1;

  /** He never leaves, so what visitors have given him would soon leave no room for more. */
  function makeRoom(): void {
    for (const item of storedOn(hero, ITEM_PAGE.inventory)) consumeItem(server.game, hero, item);
    pay(hero, stat(hero, STAT.gold));
  }

  const react = packetDispatcher(
    onPacket(SERVER_PACKETS.roster, ({ name }) => {
      if (name === COMPANION) return;
      send(chat.compose(line(CHAT_KIND.said, `Well met, ${name}. Click me if you want to trade.`)));
      greetAt = server.game.tick + GREETING_DELAY_TICKS;
    }),
    onPacket(SERVER_PACKETS.chat, ({ kind, name }) => {
      if (kind === CHAT_KIND.whisper) send(chat.compose(line(CHAT_KIND.whisper, ANSWER, name)));
    }),
    onPacket(SERVER_PACKETS.window, ({ code }) => {
      if (code === WINDOW_CODE.tradeAsked) {
        makeRoom();
        press(WINDOW_BUTTON.acceptRequest);
      }
      if (code === WINDOW_CODE.tradeChanged) press(WINDOW_BUTTON.offerGold);
      if (code === WINDOW_CODE.partnerAccepts) press(WINDOW_BUTTON.acceptOffer);
    }),
    onPacket(SERVER_PACKETS.partyState, ({ guid, state }) => {
      if (state === PARTY_STATE.invitesMe) send(party.compose({ action: PARTY_ACTION.accept, guid }));
    }),
  );

  // The greeting is no packet.
  take();
  const ticket = { gameHash: 0, gameToken: 0, name: hero.name, charClass: hero.playerClass };
  send(logon.compose({ ...ticket, version: LOGON_VERSION, edition: EDITION.expansion, language: 0 }));
  send(enterGame.compose({}));

  const aside = () => Math.round((2 * Math.random() - 1) * STROLL_RANGE);
  return () => {
    for (const { bytes } of cutPackets(take(), measureServerPacket).packets) react(bytes);
    const { tick } = server.game;
    if (tick === greetAt) send(overheadLine.compose(line(CHAT_KIND.said, "Over here!")));
    if (tick % STROLL_TICKS === 0 && !hero.social.trade)
      send(walkTo.compose({ x: home.x + aside(), y: home.y + aside() }));
  };
}
