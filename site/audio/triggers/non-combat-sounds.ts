/**
 * Decides when the sounds start that the engine doesn't announce: footsteps, idle monsters, items, map objects and the
 * hero's level-up. It compares each tick's snapshot with the one before.
 */

import { MONSTER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { Xy } from "../../lib/scene.ts";
import type { SoundPlayEvent } from "../sound-requests.ts";
import type { CombatSoundEngine } from "./combat-sound-engine.ts";
import { type HeardUnit, isInClientRoom, isMonster, shatters } from "./heard-units.ts";
import { createHeroSteps, footstepRow, GAIT, type StepDue } from "./hero-steps.ts";
import { playHeroSwing } from "./hero-swing.ts";
import { createItemSounds, type HeardItem, type RemotePickups } from "./item-sounds.ts";
import { createMonsterSteps, type MonsterStep } from "./monster-steps.ts";
import { createObjectSounds, type HeardObject } from "./object-sounds.ts";
import { type PlayRow, readDropSounds, readSoundNames } from "./trigger-tables.ts";

/** The engine keeps its units in buckets by the low bits of their ids. */
const BUCKET_MASK = 127;

export interface EventSnapshot {
  readonly level?: number;
  readonly player?: Xy & {
    readonly mode: number;
    readonly classId: number;
    /** The hero moves because of a move command. */
    readonly explicitMove?: boolean;
    readonly renderIdentity?: { readonly classId: number };
  };
  readonly entities?: readonly HeardUnit[];
  readonly items?: readonly HeardItem[];
  readonly objects?: readonly HeardObject[];
  /** The engine plays the footsteps of standing monsters itself. */
  readonly engineNeutralSteps?: boolean;
}

/** The engine's rules. A missing one switches off only the sounds that it serves. */
export interface EventSoundRules {
  readonly monsterStep?: MonsterStep | undefined;
  /** The row of a second sound on the same footstep; 0 for none. */
  readonly monsterLayer?: ((classId: number) => number) | undefined;
  /** Takes the row of a monster's idle sound of this tick; 0 for none. */
  readonly monsterIdle?: ((id: number) => number) | undefined;
  readonly floorClass?: ((unitType: number, id: number, level: number) => number) | undefined;
  readonly stepDue?: StepDue | undefined;
  readonly modeSounds?: CombatSoundEngine["modeSounds"] | undefined;
}

export function createEventSounds(read: ReadAsset, play: PlayRow, rules: EventSoundRules = {}) {
  const { monsterStep, monsterLayer, monsterIdle, floorClass, stepDue, modeSounds } = rules;
  const names = readSoundNames(read);
  let level = 1;
  let heroClass = 0;
  let dead = new Set<number>();
  let lastHeroLevel = 0;
  let soundedLevelUps = 0;

  const floorUnder = (type: number, id: number) => floorClass?.(type, id, level) ?? 0;

  function playNamed(name: string, event: SoundPlayEvent): void {
    const row = names.get(name);
    if (row !== undefined) play(row, event);
  }

  function playAt({ id, classId }: HeardUnit, kind: string, row = 0): void {
    if (row !== 0) play(row, { kind, id, unitId: id, unitType: UNIT_TYPE.monster, classId });
  }

  function heroFootstep(classId: number, gait: number): void {
    const row = footstepRow(classId, gait, floorUnder(UNIT_TYPE.player, 0));
    play(row, { kind: "footstep", unitType: UNIT_TYPE.player, classId });
  }

  const items = createItemSounds({ drops: readDropSounds(read), play, playNamed });
  const objects = createObjectSounds(play);
  const stepHero = createHeroSteps((gait) => heroFootstep(heroClass, gait), stepDue);
  const stepMonsters =
    monsterStep &&
    createMonsterSteps({
      monsterStep,
      floorUnder: ({ type, id }) => floorUnder(type, id),
      footstep(monster, classId, row) {
        playAt(monster, "footstep", row);
        playAt(monster, "footstep", monsterLayer?.(classId));
      },
    });

  function soundMonsters(monsters: readonly HeardUnit[], skipNeutral: boolean): void {
    const near = monsters.filter(isInClientRoom);
    stepMonsters?.(near, skipNeutral);
    near.sort((a, b) => (a.id & BUCKET_MASK) - (b.id & BUCKET_MASK) || b.id - a.id);
    for (const monster of near) playAt(monster, "idle", monsterIdle?.(monster.id));
  }

  /** Returns whether one of the monsters has shattered since the last tick. */
  function noteDeaths(monsters: readonly HeardUnit[]): boolean {
    const dying = monsters.filter(({ mode }) => mode === MONSTER_MODE.DT);
    const shattered = dying.some((monster) => !dead.has(monster.id) && shatters(monster));
    dead = new Set(dying.map(({ id }) => id));
    return shattered;
  }

  function soundLevelUp(heroLevel: number): void {
    if (heroLevel <= 0) return;
    const rose = lastHeroLevel > 0 && heroLevel > lastHeroLevel;
    lastHeroLevel = heroLevel;
    if (!rose) return;
    if (soundedLevelUps > 0) soundedLevelUps--;
    else playNamed("cursor_level_up", { kind: "levelup" });
  }

  return {
    /** Once per game tick. `heroLevel` is 0 while it is unknown. */
    update(snapshot: EventSnapshot, heroLevel = 0, remote?: RemotePickups): void {
      const { player, entities = [] } = snapshot;
      if (snapshot.level !== undefined && snapshot.level !== level) {
        level = snapshot.level;
        items.reset();
      }
      heroClass = player?.renderIdentity?.classId ?? player?.classId ?? heroClass;
      stepHero(player?.mode, player?.explicitMove === true);
      const monsters = entities.filter(isMonster);
      soundMonsters(monsters, snapshot.engineNeutralSteps === true);
      const shattered = noteDeaths(monsters);
      if (snapshot.items) items.update(snapshot.items, { hero: player, heroClass, shattered, remote });
      objects.update(snapshot.objects ?? []);
      soundLevelUp(heroLevel);
    },
    /** Plays one footstep now. */
    localWalk: (classId: number) => heroFootstep(classId, GAIT.walk),
    /** Plays the hero's swing now, as his weapon sounds. */
    localAttack: (hitClass?: number) => playHeroSwing(play, modeSounds, hitClass),
    /** The next snapshot is taken as the world as found. */
    resetObjects(): void {
      objects.reset();
      items.reset();
    },
    /** The next rise in level has been sounded already. */
    noteServerLevelUp(): void {
      soundedLevelUps++;
    },
  };
}

export type EventSounds = ReturnType<typeof createEventSounds>;
