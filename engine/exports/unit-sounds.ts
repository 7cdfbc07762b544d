/** Exports for units' sounds: footsteps, attacks, hits and deaths. */
import { SOUND_EVENT } from "../../site/engine/records/sounds.ts";
import { MONSTER_MODE, PLAYER_MODE, UNIT_TYPE } from "../../site/engine/values.ts";
import { HIT_CLASS, VOICE } from "../rules/house-rules.ts";
import type { EngineContext, Exports } from "./exports.ts";

const SILENT = -1;
const LAST_EVENT = 255;

/** Sounds of events that are the same for every unit. */
const EVENT_SOUNDS: Readonly<Record<number, string>> = {
  [SOUND_EVENT.levelUp]: "cursor_level_up",
  [SOUND_EVENT.shrine]: "shrine",
  [VOICE.needsMana]: "hero_hurt",
  [VOICE.needsRoom]: "hero_hurt",
  [VOICE.hurt]: "hero_hurt",
  [VOICE.drinks]: "drink",
};

/** The kind of a cue, used only for logging. */
const CUE = Object.freeze({ impact: 1, hit: 2, death: 3, attack: 4, swing: 7 });

interface Cue {
  readonly row: number;
  readonly kind: number;
}

type Action = "attack" | "hurt" | "death";

const { A1, A2, S1, S2, S3, S4, GH, KB, DT } = MONSTER_MODE;
const MONSTER_ACTIONS: Readonly<Record<number, Action>> = {
  ...Object.fromEntries([A1, A2, S1, S2, S3, S4].map((mode) => [mode, "attack"])),
  [GH]: "hurt",
  [KB]: "hurt",
  [DT]: "death",
};
const PLAYER_ACTIONS: Readonly<Record<number, Action>> = {
  [PLAYER_MODE.A1]: "attack",
  [PLAYER_MODE.A2]: "attack",
  [PLAYER_MODE.GH]: "hurt",
  [PLAYER_MODE.knockBack]: "hurt",
  [PLAYER_MODE.DT]: "death",
};
const ACTION_CUES = { attack: CUE.attack, hurt: CUE.hit, death: CUE.death };

const WALKING: ReadonlySet<number> = new Set([MONSTER_MODE.WL, MONSTER_MODE.RN]);

export const unitSoundExports = ({ data }: EngineContext): Exports => {
  /** The result of the last query, which the page then reads row by row. */
  let cues: readonly Cue[] = [];
  const lastVariants = new Map<number, number>();

  /** A sound without a row is none. */
  const rowOf = (name: string) => (name === "" ? 0 : Math.max(0, data.table("Sounds").find("Sound", name)));
  const voiceOf = (classId: number, event: string) => rowOf(data.table("monstats").text(classId, event));

  const storeCues = (found: readonly Cue[]) => {
    cues = found.filter(({ row }) => row > 0);
    return cues.length;
  };
  /** Arrows and bolts bring their own sound. */
  const impact = (hitClass: number): readonly Cue[] =>
    hitClass === HIT_CLASS.blade ? [{ row: rowOf("hit"), kind: CUE.impact }] : [];

  return {
    q9_client_unit_sound_event_row(_type, _classId, event, _isOwn, taunt, skillStart) {
      if (event === SOUND_EVENT.taunt) return taunt > 0 ? taunt : SILENT;
      if (event === SOUND_EVENT.skillStart) return skillStart > 0 ? skillStart : SILENT;
      if ((event & 0xffff) > LAST_EVENT) return SILENT;
      if (event >= VOICE.firstPhrase && event <= VOICE.lastPhrase) return rowOf("shout") || SILENT;
      return rowOf(EVENT_SOUNDS[event] ?? "") || SILENT;
    },

    q9_client_unit_mode_sounds(type, _id, classId, _typeFlags, _superUnique, mode, hitClass, weapon) {
      const isPlayer = type === UNIT_TYPE.player;
      const action = (isPlayer ? PLAYER_ACTIONS : MONSTER_ACTIONS)[mode];
      if (!action) return storeCues([]);
      // An unarmed attack has no swing sound.
      if (isPlayer && action === "attack") return storeCues(weapon ? [{ row: rowOf("swing"), kind: CUE.swing }] : []);
      const voice = isPlayer ? rowOf(`hero_${action}`) : voiceOf(classId, action);
      const struck = action === "attack" ? [] : impact(hitClass);
      return storeCues([...struck, { row: voice, kind: ACTION_CUES[action] }]);
    },
    q9_client_unit_impact_sounds: (_type, _classId, hitClass) => storeCues(impact(hitClass)),
    q9_client_unit_mode_sound_at: (index) => {
      const cue = cues[index];
      return cue ? (cue.kind << 16) | cue.row : 0;
    },

    /** Picks any row of the group but the one that played last. */
    q9_client_play_sound_variant(row) {
      const size = Math.max(1, data.table("Sounds").number(row, "Group Size"));
      const variant = ((lastVariants.get(row) ?? 0) + 1 + Math.floor(Math.random() * (size - 1))) % size;
      lastVariants.set(row, variant);
      return row + variant;
    },

    /** The hero puts a foot down twice a cycle, at the tick that comes nearest to it. */
    q9_client_footstep_due(phase, total, step, _feet, _first, sinceLast) {
      const half = total / 2;
      const past = phase % half;
      const isNearest = Math.min(past, half - past) <= step / 2;
      return Number(isNearest && sinceLast * step * 3 >= half * 2);
    },

    /** A monster's feet come down at the first and the third quarter of its walk. */
    q9_client_monster_footstep_row(classId, mode, clock, cycle, step) {
      if (!WALKING.has(mode) || cycle <= 0) return 0;
      const half = cycle / 2;
      const stepsAt = (at: number) => Math.floor((at + half / 2) / half);
      return stepsAt(clock + step) > stepsAt(clock) ? voiceOf(classId, "step") : 0;
    },
  };
};
