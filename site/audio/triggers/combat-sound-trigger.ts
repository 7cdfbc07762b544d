/**
 * Decides when the sounds of a fight start. It finds the units that entered a mode or were struck, asks the engine for
 * their sounds, and adds those of skills, blocks and shattering. The engine's sound list, where there is one, then
 * says when each of them starts.
 */

import { codeText } from "../../engine/item-code.ts";
import { ITEM_MODE, LOCAL_ACTION, MONSTER_MODE, PLAYER_CLASS, PLAYER_MODE, UNIT_TYPE } from "../../engine/values.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { SoundPlayEvent } from "../sound-requests.ts";
import {
  type CombatFrame,
  compareUnit,
  isHero,
  isHitMode,
  PLAYER_ATTACK,
  PLAYER_CAST,
  type UnitMemory,
} from "./combat-changes.ts";
import { type CombatSoundEngine, ENTRY_FLAG, type ModeSoundRow, ROLL, soundUnitKey } from "./combat-sound-engine.ts";
import { audibleMode, FROZEN_STATE, type HeardUnit, isInClientRoom, isMonster, shatters } from "./heard-units.ts";
import { type PlayRow, readSkillSounds, readWeaponHitClasses } from "./trigger-tables.ts";

const BLOCK_BASE = 398;
const SHATTER_ROW = 385;
const FLAGGED_STATE = 146;

const { A1, A2, S1, S2, S3, S4, BL, DT, DD } = MONSTER_MODE;
const MON_ACT: readonly number[] = [A1, A2, S1, S2, S3, S4];

/** The row of a unit that blocks; players do it in silence. */
export const blockSound = (type: number, mode: number): number =>
  type === UNIT_TYPE.monster && mode === BL ? BLOCK_BASE : 0;

export interface CombatSoundOptions {
  readonly read: ReadAsset;
  readonly play: PlayRow;
  readonly engine: CombatSoundEngine | null;
  /** Logs a sound that was handed to the engine's list. */
  readonly note: PlayRow;
  /** 1 while sounds can be heard, else 0. */
  readonly voices: () => number;
}

export function createCombatSoundTrigger({ read, play, engine, note, voices }: CombatSoundOptions) {
  const hitClassOf = readWeaponHitClasses(read);
  const skills = readSkillSounds(read);
  const queue = engine?.queue;
  /** The events of the entries that wait in the engine's list, by handle. */
  const queued = new Map<number, SoundPlayEvent>();
  let memories = new Map<number, UnitMemory>();
  let refusals: number | undefined;
  let refusedSkill = 0;
  let tick = 0;
  queue?.reset();

  const soundsOf = (skill = -1) => skills.get(skill);

  function fire(unit: HeardUnit, kind: string, row = 0, delay = 0): void {
    if (row <= 0) return;
    const event = { unitType: unit.type, unitId: unit.id, classId: unit.classId, kind, mode: unit.mode, baseRow: row };
    if (!queue) {
      play(row, event);
      return;
    }
    note(row, event);
    const handle = queue.submit(row, soundUnitKey(unit.type, unit.id), delay);
    if (handle !== 0 && !queued.has(handle)) queued.set(handle, event);
  }

  function fireAll(unit: HeardUnit, rows: readonly ModeSoundRow[] = []): void {
    for (const { kind, row, delay } of rows) fire(unit, kind, row, delay);
  }

  function weaponHitClass({ items, player }: CombatFrame): number | undefined {
    const weaponId = (player?.primaryWeaponId ?? 0) >>> 0;
    const weapon = items?.find(({ id, mode }) => mode === ITEM_MODE.worn && id >>> 0 === weaponId);
    return weapon && hitClassOf(codeText(weapon.code));
  }

  function enter(unit: HeardUnit, frame: CombatFrame): void {
    const { type, id, classId, typeFlags = 0, superUniqueId = -1, mode, lastHitClass = 0, states } = unit;
    if (!engine || (type === UNIT_TYPE.player && mode === PLAYER_MODE.BL)) return;
    const hero = isHero(unit, frame);
    const weapon = (hero && weaponHitClass(frame)) || 0;
    const flags =
      (hero ? ENTRY_FLAG.hero : 0) |
      (states?.has(FROZEN_STATE) ? ENTRY_FLAG.frozen : 0) |
      (states?.has(FLAGGED_STATE) ? ENTRY_FLAG.state146 : 0);
    const roll = isMonster(unit) && (mode === A1 || mode === A2) ? ROLL.attackGate : ROLL.none;
    const identity = [type, id >>> 0, classId, typeFlags, superUniqueId] as const;
    fireAll(unit, engine.modeSounds(...identity, mode, lastHitClass, weapon, flags, roll));
  }

  /** `heard` is the monster in the mode that it is heard in, which after a hit may not be its real one. */
  function monsterEnters(monster: HeardUnit, heard: HeardUnit, lastMode: number, frame: CombatFrame): void {
    const beginsAction = monster.mode !== lastMode && MON_ACT.includes(monster.mode);
    fire(heard, "block", blockSound(heard.type, heard.mode));
    if (beginsAction && heard.mode !== monster.mode) enter(monster, frame);
    enter(heard, frame);
    if (beginsAction) fire(heard, "cast", soundsOf(monster.usedSkill)?.monsterStart);
  }

  function playerEnters(player: HeardUnit, frame: CombatFrame): void {
    if (player.classId < 0 || player.classId > PLAYER_CLASS.Assassin) return;
    if (isHero(player, frame)) {
      const skill = soundsOf(frame.player?.castSkillId);
      if (PLAYER_CAST.includes(player.mode)) fire(player, "cast", skill?.heroCast);
      if (PLAYER_ATTACK.includes(player.mode)) fire(player, "dosound", skill?.heroDo);
      // This swing has started to sound already: see `hero-swing.ts`.
      if (frame.player?.localAction === LOCAL_ACTION.onUnit) return;
    }
    enter(player, frame);
  }

  function soundUnit(unit: HeardUnit, last: UnitMemory | undefined, frame: CombatFrame): UnitMemory {
    const { memory, entered, struck } = compareUnit(unit, last, frame);
    const monster = isMonster(unit);
    if (monster && unit.animEvent && MON_ACT.includes(unit.mode))
      fire(unit, "dosound", soundsOf(unit.usedSkill)?.monsterDo);
    if (!last || entered === null) return memory;
    const corpseSettles = last.mode === DT && entered === (monster ? DD : PLAYER_MODE.DD);
    if (corpseSettles) return memory;

    const heard = { ...unit, mode: entered };
    if (monster && entered === DT && shatters(unit)) {
      fire(heard, "shatter", SHATTER_ROW);
      queue?.stamp();
      return memory;
    }
    // The sounds of dying and of getting hit include the impact.
    if (struck && entered !== DT && !isHitMode(unit, entered)) {
      fireAll(heard, engine?.impactSounds(unit.type, unit.classId, unit.lastHitClass ?? 0, entered));
    }
    if (monster) monsterEnters(unit, heard, last.mode, frame);
    else playerEnters(heard, frame);
    return memory;
  }

  /** A refused cast makes its start sound one frame after the engine has counted it. */
  function soundRefusedCast(entities: readonly HeardUnit[], frame: CombatFrame): void {
    const { castRefusedSeq, castRefusedSkill = 0 } = frame.player ?? {};
    if (castRefusedSeq === undefined) return;
    const hero = refusedSkill !== 0 && entities.find((unit) => isHero(unit, frame));
    if (hero) fire(hero, "cast", soundsOf(refusedSkill)?.heroCast);
    refusedSkill = refusals !== undefined && refusals !== castRefusedSeq ? castRefusedSkill : 0;
    refusals = castRefusedSeq;
  }

  function playStarted(): void {
    if (!queue) return;
    for (const { handle, asked, row } of queue.pump(tick, voices())) {
      const event = queued.get(handle);
      queued.delete(handle);
      if (event) play(asked, { ...event, baseRow: asked, variantRow: row, queueHandle: handle });
    }
    for (const handle of queued.keys()) if (queue.state(handle) !== 0) queued.delete(handle);
  }

  return {
    /** Once per game tick. */
    update(entities: readonly HeardUnit[], frame: CombatFrame): void {
      tick++;
      if (frame.playerId !== undefined) queue?.hero(soundUnitKey(UNIT_TYPE.player, frame.playerId));
      soundRefusedCast(entities, frame);
      const seen = new Map<number, UnitMemory>();
      for (const unit of entities.filter(isAudible)) {
        const key = soundUnitKey(unit.type, unit.id);
        seen.set(key, soundUnit({ ...unit, mode: audibleMode(unit) }, memories.get(key), frame));
      }
      memories = seen;
      playStarted();
    },
    /** The next units are taken as found. */
    reset: () => memories.clear(),
    /** How the hero's weapon hits; undefined when he has none. */
    weaponHitClass,
    get tick() {
      return tick;
    },
  };
}

export type CombatSoundTrigger = ReturnType<typeof createCombatSoundTrigger>;

const isAudible = (unit: HeardUnit) => (isMonster(unit) ? isInClientRoom(unit) : unit.type === UNIT_TYPE.player);
