/** Handlers of the packets about the hero: his stats, skills and quests. */
import { LEFT_HAND, NOBODY, RECORD_ALONE, STAT } from "../../site/engine/packets/server-packets.ts";
import { UNIT_TYPE } from "../../site/engine/values.ts";
import { atPace } from "../map/walking.ts";
import { heroPace } from "../rules/house-rules.ts";
import { isDown, runsNow, setMode, standingMode, walk } from "./motion.ts";
import type { PacketHandlers } from "./packet-handlers.ts";
import type { ClientState, Player } from "./state.ts";

const add = ({ stats }: ClientState, stat: number, amount: number) =>
  void stats.set(stat, (stats.get(stat) ?? 0) + amount);

/** Negative values arrive as unsigned numbers. */
const set = ({ stats }: ClientState, stat: number, value: number) => void stats.set(stat, value | 0);

/** The server does the same when his stamina changes. */
function changePace(client: ClientState, hero: Player): void {
  const runs = runsNow(client, hero);
  if (runs === hero.runs) return;
  hero.runs = runs;
  if (hero.walk) walk(client, hero, atPace(hero.walk, heroPace(runs)));
}

export const HERO_HANDLERS = {
  addGold: (client, { amount }) => add(client, STAT.gold, amount),
  addExperienceByte: (client, { amount }) => add(client, STAT.experience, amount),
  addExperienceWord: (client, { amount }) => add(client, STAT.experience, amount),
  experience: (client, { value }) => set(client, STAT.experience, value),
  statByte: (client, { stat, value }) => set(client, stat, value),
  statWord: (client, { stat, value }) => set(client, stat, value),
  stat: (client, { stat, value }) => set(client, stat, value),
  statOfPlayer(client, { guid, stat, value }) {
    if (guid === client.hero?.guid) set(client, stat, value);
  },

  /** A dead hero stands up when he receives life. */
  resources(client, { life, mana, stamina }) {
    set(client, STAT.life, life);
    set(client, STAT.mana, mana);
    set(client, STAT.stamina, stamina);
    const { hero } = client;
    if (hero && life > 0 && isDown(hero)) setMode(client, hero, standingMode(client, hero));
    if (hero) changePace(client, hero);
  },

  selectSkill(client, { skill }) {
    const isLeft = skill >= LEFT_HAND;
    const id = isLeft ? skill - LEFT_HAND : skill;
    client.selected = isLeft ? { ...client.selected, left: id } : { ...client.selected, right: id };
  },
  skills(client, { guid, entries }) {
    if (guid === client.hero?.guid) client.skills = entries;
  },

  quests(client, { kind, guid, words }) {
    client.quests.player = words;
    // Talking to a townsperson clears his alert.
    if (kind !== RECORD_ALONE) client.people.alerts.delete(guid);
  },
  gameQuests: ({ quests }, { words }) => void Object.assign(quests, { game: words }),
  questStates: ({ quests }, { states }) => void Object.assign(quests, { states }),
  questState({ quests }, { index, state }) {
    if (quests.states && index < quests.states.length) quests.states[index] = state;
  },
  speechMark({ people }, { type, guid }) {
    if (type === UNIT_TYPE.monster && guid !== NOBODY) people.alerts.add(guid);
  },
} satisfies PacketHandlers;
