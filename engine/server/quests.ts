/** The first act's quest: its giver's dialogue, its progress and its reward. */

import { LINE_MENU, RECORD_ALONE, SERVER_PACKETS, STAT } from "../../site/engine/packets/server-packets.ts";
import { QUEST } from "../rules/house-rules.ts";
import { type Game, type Hero, type Monster, seenBy, stat } from "./game.ts";
import { sendStats } from "./heroes.ts";
import { receiveGold } from "./items/gold.ts";
import { questStage, setQuestStage } from "./quest-record.ts";
import { send } from "./visibility.ts";

const LOG_STATES = 41;

const record = (game: Game, hero: Hero) => [...(hero.quests[game.difficulty] as Uint16Array)];

export function sendQuests(game: Game, hero: Hero): void {
  send(
    hero.client,
    SERVER_PACKETS.quests.compose({ kind: RECORD_ALONE, guid: hero.guid, extra: 0, words: record(game, hero) }),
    SERVER_PACKETS.questStates.compose({ states: new Uint8Array(LOG_STATES) }),
  );
}

/** The reply to a talk packet; it carries the quest record from which the page builds the person's next menu. */
export const answerTalk = (game: Game, hero: Hero, { guid }: Monster): void =>
  send(hero.client, SERVER_PACKETS.quests.compose({ kind: 1, guid, extra: 0, words: record(game, hero) }));

/** New lines are spoken at once and acknowledged; lines heard before become topics in the menu. */
export function questLines(game: Game, hero: Hero, person: Monster): readonly { menu: number; stringId: number }[] {
  if (person.row.name !== QUEST.giver) return [];
  const { offer, underWay, thanks } = QUEST.lines;
  return [
    {
      new: { menu: LINE_MENU.speech, stringId: offer },
      accepted: { menu: LINE_MENU.topic, stringId: underWay },
      slain: { menu: LINE_MENU.speech, stringId: thanks },
      done: { menu: LINE_MENU.topic, stringId: thanks },
    }[questStage(game, hero)],
  ];
}

/** Advances the quest when the hero has listened to a line. */
export function lineHeard(game: Game, hero: Hero, person: Monster, stringId: number): void {
  if (!questLines(game, hero, person).some((line) => line.menu === LINE_MENU.speech && line.stringId === stringId))
    return;
  if (questStage(game, hero) === "new") setQuestStage(game, hero, "accepted");
  else {
    setQuestStage(game, hero, "done");
    receiveGold(game, hero, QUEST.reward.gold);
    hero.stats.set(STAT.skillPoints, stat(hero, STAT.skillPoints) + QUEST.reward.skillPoints);
    sendStats(hero);
  }
  sendQuests(game, hero);
}

/** A champion's death in the crypt counts for every hero who saw it, even before he accepted the quest. */
export function countSlain(game: Game, monster: Monster): void {
  if (monster.typeFlags === 0 || monster.room?.level !== QUEST.level) return;
  for (const hero of seenBy(monster)) {
    if (questStage(game, hero) === "slain" || questStage(game, hero) === "done") continue;
    setQuestStage(game, hero, "slain");
    sendQuests(game, hero);
  }
}
