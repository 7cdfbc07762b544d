/** Dispatches each client packet to its handler, by the packet's name. */
import type { CLIENT_PACKETS } from "../../site/engine/packets/client-packets.ts";
import { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { PLAYER_MODE } from "../../site/engine/values.ts";
import { getUp, lootCorpse } from "./combat/death.ts";
import { SKILL_USE_HANDLERS } from "./combat/skill-use.ts";
import type { Game, Hero } from "./game.ts";
import { isAlive, sendStats, spendStatPoints } from "./heroes.ts";
import { ITEM_HANDLERS } from "./items/item-handlers.ts";
import { WINDOW_BUTTONS } from "./items/stash-and-cube.ts";
import { askForTrade, TRADE_BUTTONS } from "./items/trade.ts";
import { travelByWaypoint, useObject } from "./map-objects.ts";
import { inReach, MOVEMENT_HANDLERS, useUnit } from "./movement.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import { PEOPLE_HANDLERS, talkTo } from "./people.ts";
import { PLAYER_HANDLERS } from "./players.ts";
import { sendQuests } from "./quests.ts";
import { SKILL_CHOICE_HANDLERS, sendSkills } from "./skill-choice.ts";
import { travelTo } from "./travel.ts";
import { send } from "./visibility.ts";

type PacketName = keyof typeof CLIENT_PACKETS;

const GENERAL: PacketHandlers = {
  interact: useUnit((game, hero, unit) => {
    switch (unit.kind) {
      case "monster":
        return unit.row.isPerson && talkTo(game, hero, unit);
      case "object":
        return useObject(game, hero, unit);
      case "exit":
        return travelTo(game, hero, unit.destination);
      case "corpse":
        return lootCorpse(game, hero, unit);
      case "hero":
        return unit !== hero && askForTrade(game, hero, unit);
      default:
        return false;
    }
  }),
  waypoint(game, hero, { object, level }) {
    if (hero.waypoint?.guid !== object || !inReach(hero, hero.waypoint)) return false;
    if (level !== 0) return travelByWaypoint(game, hero, level);
    hero.waypoint = null;
    return true;
  },
  button(game, hero, { button, amountHigh, amountLow }) {
    const press = WINDOW_BUTTONS[button] ?? TRADE_BUTTONS[button];
    return press?.(game, hero, amountHigh * 0x10000 + amountLow) ?? false;
  },
  addStat: (game, hero, { stat, countLessOne }) => spendStatPoints(game, hero, stat, countLessOne + 1),
  questLogRequest(game, hero) {
    sendQuests(game, hero);
    return true;
  },
  respawn(game, hero) {
    if (hero.mode !== PLAYER_MODE.DD) return false;
    getUp(game, hero);
    return true;
  },
  // Nothing to do: the game doesn't pause for films, which only play in towns.
  filmEnd: () => true,
  ping(game, hero, { tick }) {
    send(hero.client, SERVER_PACKETS.pong.compose({ tick, gameTick: game.tick }));
    return true;
  },
};

const HANDLERS: PacketHandlers = {
  ...GENERAL,
  ...MOVEMENT_HANDLERS,
  ...SKILL_CHOICE_HANDLERS,
  ...SKILL_USE_HANDLERS,
  ...ITEM_HANDLERS,
  ...PEOPLE_HANDLERS,
  ...PLAYER_HANDLERS,
};

/** Packets that the connection handles itself, because they open or close it. */
const HANDLED_BY_CONNECTION: ReadonlySet<PacketName> = new Set(["logon", "enterGame", "leaveGame"]);

/** The only packets accepted from a dead hero. */
const WHILE_DOWN: ReadonlySet<PacketName> = new Set([
  ...(["respawn", "ping", "chat", "filmEnd", "relation", "party", "button"] as const),
]);

export const hasHandler = (name: PacketName): boolean => name in HANDLERS || HANDLED_BY_CONNECTION.has(name);

/** Runs a packet's handler and sends the hero's resulting changes; returns false when the packet was refused. */
export function handlePacket(game: Game, hero: Hero, name: PacketName, packet: unknown): boolean {
  const handler = HANDLERS[name] as ((game: Game, hero: Hero, packet: unknown) => boolean) | undefined;
  if (handler === undefined || (!isAlive(hero) && !WHILE_DOWN.has(name))) return false;
  const taken = handler(game, hero, packet);
  sendStats(hero);
  sendSkills(hero);
  return taken;
}
