/** The packets of joining a game: the reply to a logon, and the initial state for the client. */
import { HARDCORE_GAME, SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { getUp } from "./combat/hero-death.ts";
import type { Client, Game, Hero } from "./game.ts";
import { sendHotkeys, sendSelectedSkills, sendSkills } from "./hero-skills.ts";
import { isAlive, sendStats } from "./heroes.ts";
import { listHireling, sendHireling } from "./hirelings.ts";
import { sendItem } from "./items/inventory.ts";
import { sendQuests } from "./quests.ts";
import { announceJoin } from "./social/roster.ts";
import { loadAct } from "./travel.ts";
import { assignPlayer, unitIdFields } from "./unit-descriptions.ts";
import { revealRooms, send, watchRooms } from "./visibility.ts";

const USUAL_FLAGS = 0x00100004;

/** Sent when a logon is accepted; the client replies to the last packet with `enterGame`. */
export const acceptLogon = (game: Game, hero: Hero): readonly Uint8Array[] => [
  SERVER_PACKETS.gameFlags.compose({
    difficulty: game.difficulty,
    flags: USUAL_FLAGS | (hero.hardcore ? HARDCORE_GAME : 0),
    expansion: Number(hero.expansion),
    ladder: 0,
  }),
  SERVER_PACKETS.loading.compose({}),
  SERVER_PACKETS.logonAccepted.compose({}),
];

/** Sends the hero first, since the client needs him to show anything, then the world's current state. */
export function enterGame(game: Game, client: Client): void {
  const { hero } = client;
  if (!isAlive(hero) && !hero.isDeadForGood) getUp(game, hero);
  const act = game.ground.levels.get(hero.room?.level ?? 0)?.row.act0 ?? 0;
  hero.client = client;
  send(client, assignPlayer(hero), SERVER_PACKETS.selectHero.compose(unitIdFields(hero)), loadAct(game, act));
  const rooms = revealRooms(game, client);
  send(client, SERVER_PACKETS.loadComplete.compose({}));

  sendStats(hero);
  sendSkills(hero);
  sendSelectedSkills(hero);
  sendHotkeys(hero);
  sendQuests(game, hero);
  for (const item of hero.items.values()) sendItem(game, hero, item);
  announceJoin(game, hero);
  listHireling(hero);
  watchRooms(game, client, rooms);
  sendHireling(hero);
}
