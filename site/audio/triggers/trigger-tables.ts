/** The lookups that the sound triggers build from the game's tables. */

import { oncePerReader } from "../../lib/read-asset.ts";
import { readTable, recordsOf } from "../../lib/tables.ts";
import type { SoundPlayEvent } from "../sound-requests.ts";
import { readSoundTable } from "../unit-sound-resolver.ts";

/** Starts a row of the sound table. */
export type PlayRow = (row: number, event: SoundPlayEvent) => void;

/** Sound table rows by sound name. */
export const readSoundNames = oncePerReader((read): ReadonlyMap<string, number> => {
  const { lines, cell } = readTable(read, "Sounds");
  return new Map(lines.map((_, row) => [cell(row, 0), Number(cell(row, 1))] as const).filter(([name]) => name));
});

const HIT_CLASS = ["", "hth", "1hss", "1hsl", "2hss", "2hsl", "1ht", "2ht", "club", "staf"];
const WEAPON_CODE_COLUMN = 3;
const WEAPON_HIT_CLASS_COLUMN = 40;

/** Returns a lookup from a weapon's code to its hit class; an unknown weapon hits like a hand. */
export const readWeaponHitClasses = oncePerReader((read) => {
  const { lines, cell } = readTable(read, "weapons");
  const names = new Map(lines.map((_, row) => [cell(row, WEAPON_CODE_COLUMN), cell(row, WEAPON_HIT_CLASS_COLUMN)]));
  return (code: string) => Math.max(1, HIT_CLASS.indexOf(names.get(code) ?? ""));
});

/** Sound table rows; 0 for none. */
export interface SkillSounds {
  readonly heroCast: number;
  readonly heroDo: number;
  readonly monsterStart: number;
  readonly monsterDo: number;
}

/** The client function of skills that strike several times with a sound of their own. */
const MULTIPLE_STRIKE = 16;

export const readSkillSounds = oncePerReader((read): ReadonlyMap<number, SkillSounds> => {
  const names = readSoundNames(read);
  const rowOf = (name = "") => names.get(name);
  return new Map(
    recordsOf(readTable(read, "skills"))
      .filter(({ Id }) => Id)
      .map((skill) => [
        Number(skill.Id),
        {
          heroCast: skill.charclass === "ass" ? 0 : (rowOf(skill.stsound) ?? rowOf(skill.prgsound) ?? 0),
          heroDo: Number(skill.cltdofunc) === MULTIPLE_STRIKE ? (rowOf(skill["dosound a"]) ?? 0) : 0,
          monsterStart: rowOf(skill.stsound) ?? 0,
          monsterDo: Number(skill.cltdofunc) > 0 ? (rowOf(skill.dosound) ?? 0) : 0,
        },
      ]),
  );
});

export interface DropSound {
  readonly row: number;
  /** Ticks from the start of the fall to the sound. */
  readonly delay: number;
}

/** The sound of each item code hitting the ground. */
export const readDropSounds = oncePerReader((read): ReadonlyMap<string, DropSound> => {
  const names = readSoundNames(read);
  const drops = new Map<string, DropSound>();
  for (const table of ["armor", "weapons", "misc"]) {
    for (const { code, dropsound = "", dropsfxframe } of recordsOf(readTable(read, table))) {
      const row = names.get(dropsound);
      if (code && row !== undefined && dropsfxframe !== undefined)
        drops.set(code, { row, delay: Number(dropsfxframe) || 0 });
    }
  }
  return drops;
});

/** In this order, none has to build another. */
export const SOUND_LOOKUPS = [readSoundTable, readSoundNames, readDropSounds, readSkillSounds, readWeaponHitClasses];
