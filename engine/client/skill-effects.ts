/** Shows skills on the client: the animation, overlay, sound and missile. Damage is decided by the server. */

import { UNIT_FX_KIND } from "../../site/engine/records/joined-units.ts";
import { MOST_RECORDS } from "../../site/engine/records/limits.ts";
import { SOUND_EVENT } from "../../site/engine/records/sounds.ts";
import { facingOf, MONSTER_MODE, PLAYER_CLASS, PLAYER_MODE, UNIT_TYPE } from "../../site/engine/values.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { face } from "../map/walking.ts";
import { HANDS } from "../rules/house-rules.ts";
import { MISSILE_WIDTH, missileStep } from "../rules/missiles.ts";
import { isStrike } from "../rules/skill-values.ts";
import type { MissileRow, SkillRow } from "../rules/tables.ts";
import { framesOf, started } from "./animation-clocks.ts";
import { mayHurt } from "./friend-or-foe.ts";
import { weaponOfPlayer } from "./gear-and-stats.ts";
import { isDown, setMode } from "./motion.ts";
import { announce, type ClientState, later, type Missile, type Monster, type Player } from "./state.ts";

/** Skills with a motion of their own; the others strike or cast. */
const MOTIONS: Readonly<Record<string, number>> = { Kick: PLAYER_MODE.KK, Throw: PLAYER_MODE.TH };

/** Melee and bow attacks are not spells. */
export const isSpell = (skill: SkillRow): boolean => !isStrike(skill) && skill.with !== "arrow";

const MISSILE_SOUND = { birth: 1, collision: 2, hit: 3 };

const rowNamed = (client: ClientState, table: string, column: string, name: string) =>
  name === "" ? -1 : client.staticData.table(table).find(column, name);

/** Shows an overlay or plays a sound at a unit; an unknown row is ignored. */
export function showEffect(
  client: ClientState,
  unit: Player | Monster,
  { kind, row, delay = 0, skill = 0 }: { kind: number; row: number; delay?: number; skill?: number },
): void {
  if (row < 0) return;
  const unitType = unit.kind === "player" ? UNIT_TYPE.player : UNIT_TYPE.monster;
  const effect = { tick: client.tick, kind, unitType, unitGuid: unit.guid, row, delay, skill };
  announce(client.news.effects, effect, MOST_RECORDS.q9_realm_client_take_unit_fx);
}

/** Sparks at the height of a chest would fly above a monster that is lower than this, in pixels. */
const LOW = 50;

/** Shows a blow on the body that it strikes. */
export function showHit(client: ClientState, unit: Player | Monster, hitClass: number): void {
  const isLow = unit.kind === "monster" && client.staticData.table("monstats").number(unit.classId, "pixheight") < LOW;
  showEffect(client, unit, { kind: UNIT_FX_KIND.hit, row: hitClass });
  const row = isLow ? rowNamed(client, "Overlay", "overlay", "hit_low") : hitClass;
  showEffect(client, unit, { kind: UNIT_FX_KIND.overlay, row });
}

export function useSkill(
  client: ClientState,
  player: Player,
  skill: SkillRow,
  at: Xy,
  target: Player | Monster | null,
): void {
  player.usedSkill = skill.id;
  face(player, target?.at ?? at);
  const mode = MOTIONS[skill.name] ?? (isSpell(skill) ? PLAYER_MODE.SC : PLAYER_MODE.A1);
  setMode(client, player, mode);
  const word = (column: string) => client.staticData.table("skills").text(skill.id, column);
  const soundRow = (name: string) => rowNamed(client, "Sounds", "Sound", name);
  const sound = (column: string) => soundRow(word(column));
  if (mode === PLAYER_MODE.A1 && weaponOfPlayer(client, player.guid))
    showEffect(client, player, { kind: UNIT_FX_KIND.weaponSwing, row: soundRow("swing"), skill: skill.id });
  // The page plays the sounds of its own hero's casts without being told, except for an assassin's skills.
  if (mode === PLAYER_MODE.SC && player.classId === PLAYER_CLASS.Assassin) {
    const event = { kind: UNIT_FX_KIND.soundEvent, row: SOUND_EVENT.skillStart, delay: sound("stsound") };
    showEffect(client, player, { ...event, skill: player.classId });
  } else showEffect(client, player, { kind: UNIT_FX_KIND.sound, row: sound("stsound"), skill: skill.id });
  showEffect(client, player, { kind: UNIT_FX_KIND.sound, row: sound("dosound"), skill: skill.id, delay: HANDS.effect });
  showEffect(client, player, {
    kind: UNIT_FX_KIND.overlay,
    row: rowNamed(client, "Overlay", "overlay", word("castoverlay")),
  });
  const missile =
    skill.does === "missile" ? client.staticData.tables.missiles.find(({ name }) => name === skill.with) : null;
  if (!missile) return;
  later(client, HANDS.effect, () => {
    if (!isDown(player)) launch(client, player, missile, skill.id, target?.at ?? at);
  });
}

function launch(client: ClientState, owner: Player, row: MissileRow, skill: number, goal: Xy): void {
  const step = missileStep(row, owner.at, goal);
  if (step === null) return;
  const art = client.staticData.table("Missiles");
  const pace = framesOf(art.number(row.classId, "AnimLen"), art.number(row.classId, "animrate"));
  const missile: Missile = {
    id: client.nextMissile++,
    classId: row.classId,
    owner,
    skill,
    at: owner.at,
    step,
    ticksLeft: row.range,
    direction: facingOf(goal.x - owner.at.x, goal.y - owner.at.y),
    clock: started(pace, client.tick, art.number(row.classId, "LoopAnim") === 1),
  };
  client.missiles.add(missile);
  soundOf(client, missile, MISSILE_SOUND.birth, "TravelSound");
}

function soundOf(client: ClientState, { id, classId }: Missile, event: number, column: string): void {
  const soundRow = rowNamed(client, "Sounds", "Sound", client.staticData.table("Missiles").text(classId, column));
  if (soundRow < 0) return;
  const sound = { tick: client.tick, missileId: id, classId, event, soundRow };
  announce(client.news.missileSounds, sound, MOST_RECORDS.q9_realm_client_take_missile_sounds);
}

/** Missiles fly straight until they meet a wall, someone whom they may hurt, or the end of their range. */
export function flyMissiles(client: ClientState): void {
  for (const missile of client.missiles) {
    if (missile.ticksLeft <= 0) {
      client.missiles.delete(missile);
      continue;
    }
    missile.at = { x: missile.at.x + missile.step.x, y: missile.at.y + missile.step.y };
    missile.ticksLeft--;
    const struck = unitInTheWay(client, missile);
    if (struck) {
      // The missile is drawn once more, at the body.
      missile.at = struck.at;
      missile.ticksLeft = 0;
      soundOf(client, missile, MISSILE_SOUND.hit, "HitSound");
    } else if (client.staticData.ground.isBlocked(Math.floor(missile.at.x), Math.floor(missile.at.y))) {
      client.missiles.delete(missile);
      soundOf(client, missile, MISSILE_SOUND.collision, "HitSound");
    }
  }
}

function unitInTheWay(client: ClientState, { at, owner }: Missile): Player | Monster | null {
  for (const units of [client.monsters, client.players]) {
    for (const unit of units.values()) {
      if (chebyshev(unit.at, at) > MISSILE_WIDTH) continue;
      if (mayHurt(client, unit, owner) || hasJustFallen(client, unit)) return unit;
    }
  }
  return null;
}

const JUST_NOW_TICKS = 3;

/** A missile that kills arrives here a moment after the news of the death. */
const hasJustFallen = ({ tick }: ClientState, { mode, clock }: Player | Monster): boolean =>
  mode === MONSTER_MODE.DT && tick - clock.since <= JUST_NOW_TICKS;
