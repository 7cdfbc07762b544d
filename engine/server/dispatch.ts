/** Dispatches each client packet to its handler, by the packet's name. */
import type { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { PLAYER_MODE } from "../../site/engine/values.ts";
import { TICK_MS } from "../../site/lib/game-tick.ts";
import { getUp, lootCorpse } from "./combat/hero-death.ts";
import { SKILL_USE_HANDLERS } from "./combat/skill-use.ts";
import type { Game, Hero } from "./game.ts";
import { SKILL_CHOICE_HANDLERS, sendSkills } from "./hero-skills.ts";
import { isAlive, sendStats, spendStatPoints } from "./heroes.ts";
import { ITEM_HANDLERS } from "./items/item-handlers.ts";
import { WINDOW_BUTTONS } from "./items/stash-and-cube.ts";
import { askForTrade, TRADE_BUTTONS } from "./items/trade.ts";
import { travelByWaypoint, useObject } from "./map-objects.ts";
import { inReach, MOVEMENT_HANDLERS, useUnit } from "./movement.ts";
import type { Outcome, PacketHandlers } from "./packet-handlers.ts";
import { endQuestNews } from "./quest-record.ts";
import { sendQuests } from "./quests.ts";
import { CHAT_HANDLERS } from "./social/chat.ts";
import { RELATION_HANDLERS } from "./social/hostility.ts";
import { PARTY_HANDLERS } from "./social/parties.ts";
import { refuse } from "./social/refusals.ts";
import { PEOPLE_HANDLERS, talkTo } from "./townspeople.ts";
import { travelTo } from "./travel.ts";
import { send } from "./visibility.ts";

type PacketName = keyof typeof CLIENT_PACKETS;

const GENERAL = {
  interact: useUnit((game, hero, unit) => {
    switch (unit.kind) {
      case "monster":
        return unit.row.isPerson ? talkTo(game, hero, unit) : "invalid";
      case "object":
        return useObject(game, hero, unit);
      case "exit":
        return travelTo(game, hero, unit.destination);
      case "corpse":
        return lootCorpse(game, hero, unit);
      case "hero":
        return unit === hero ? "invalid" : askForTrade(game, hero, unit);
      default:
        return "invalid";
    }
  }),
  waypoint(game, hero, { object, level }) {
    if (hero.waypoint?.guid !== object) return "invalid";
    if (level !== 0) {
      // On a slow line, his player may have sent him on before the menu was up.
      const isThere = inReach(hero, hero.waypoint);
      return isThere ? travelByWaypoint(game, hero, level) : refuse(hero, "You have walked away from the waypoint.");
    }
    hero.waypoint = null;
    return "done";
  },
  button(game, hero, { button, amountHigh, amountLow }) {
    const press = WINDOW_BUTTONS[button] ?? TRADE_BUTTONS[button];
    return press?.(game, hero, amountHigh * 0x10000 + amountLow) ?? "invalid";
  },
  addStat: (game, hero, { stat, countLessOne }) => spendStatPoints(game, hero, stat, countLessOne + 1),
  questLogRequest(game, hero) {
    sendQuests(game, hero);
    endQuestNews(game, hero);
    return "done";
  },
  respawn(game, hero) {
    if (hero.mode !== PLAYER_MODE.DD) return "obvious";
    getUp(game, hero);
    return "done";
  },
  // Nothing to do: the game doesn't pause for films, which only play in towns.
  filmEnd: () => "done",
  ping(game, hero, { tick, roundTrip }) {
    // The page sends half of what it has measured.
    if (hero.client) hero.client.roundTrip = Math.round((2 * roundTrip) / TICK_MS);
    send(hero.client, SERVER_PACKETS.pong.compose({ tick, gameTick: game.tick }));
    return "done";
  },
} satisfies PacketHandlers;

/** Packets that the connection handles itself, because they open or close it. */
const HANDLED_BY_CONNECTION = ["logon", "enterGame", "leaveGame"] as const;
/** Packets that nothing in the page sends. */
type Unused = "swapOneForTwoHanded" | "identifyGambled" | "enterPortal";

/** One for every other packet: a new one doesn't compile until it has a handler. */
const HANDLERS: Required<Omit<PacketHandlers, Unused | (typeof HANDLED_BY_CONNECTION)[number]>> = {
  ...GENERAL,
  ...MOVEMENT_HANDLERS,
  ...SKILL_CHOICE_HANDLERS,
  ...SKILL_USE_HANDLERS,
  ...ITEM_HANDLERS,
  ...PEOPLE_HANDLERS,
  ...CHAT_HANDLERS,
  ...RELATION_HANDLERS,
  ...PARTY_HANDLERS,
};

/** The only packets accepted from a dead hero. */
const WHILE_DOWN: ReadonlySet<PacketName> = new Set([
  ...(["respawn", "ping", "chat", "filmEnd", "relation", "party", "button"] as const),
]);

const HANDLED: ReadonlySet<string> = new Set([...HANDLED_BY_CONNECTION, ...Object.keys(HANDLERS)]);
export const hasHandler = (name: PacketName): boolean => HANDLED.has(name);

/** Runs a packet's handler and sends the hero's resulting changes. */
export function handlePacket(game: Game, hero: Hero, name: PacketName, packet: unknown): Outcome {
  if (!isAlive(hero) && !WHILE_DOWN.has(name)) return "obvious";
  const handler = HANDLERS[name as keyof typeof HANDLERS] as (game: Game, hero: Hero, packet: unknown) => Outcome;
  const outcome = handler(game, hero, packet);
  sendStats(hero);
  sendSkills(hero);
  return outcome;
}
