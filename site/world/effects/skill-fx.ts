/**
 * The effects of the hero's own skills in a game that isn't joined: the overlay of a cast, and the missiles that only the
 * client shows. In a player's game the engine's client reports them (`site/joined/realm-unit-fx.ts`).
 */
import type { OverlayEffect } from "../../engine/parsers/session-snapshot.ts";
import { PLAYER_MODE } from "../../engine/values.ts";
import { framesAfter, type OverlayArt, readOverlayTable } from "../../formats/overlay-table.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { TableRecord } from "../../lib/tables.ts";
import { TRACE_TYPE, TRACED_HERO, table, traceLine } from "./effect-tables.ts";

/** A missile's art that stays where the hero stood, drawn behind him. */
export interface MissileEffect {
  readonly kind: "missile";
  readonly classId: number;
  /** Its lifetime in ticks, unless `hold` keeps it for good. */
  readonly frames: number;
  readonly hold: boolean;
  readonly animLen: number;
  readonly loop: boolean;
  /** 1/256 frames a tick. */
  readonly rate: number;
  readonly trans: 0;
  readonly predraw: true;
  readonly start: number;
  readonly wx: number;
  readonly wy: number;
  /** The frame to draw. */
  readonly age: number;
}

export type UnitEffect = OverlayEffect | MissileEffect;

export interface CastingHero {
  readonly mode: number;
  readonly hp: number;
  readonly x: number;
  readonly y: number;
  readonly animation?: { readonly framePrecise: number } | null | undefined;
}

type RunningMissile = Omit<MissileEffect, "age">;
type RunningOverlay = OverlayArt & { readonly start: number };

const { A1, A2, SC, S1, S2, S3, S4, sequence } = PLAYER_MODE;
const CAST: readonly number[] = [SC, S1, S2, S3, S4, sequence];
const ATTACK: readonly number[] = [A1, A2];
/** The client functions of skills that show their `cltmissilea` on a cast. */
const CAST_SPAWN: readonly number[] = [23, 25, 27];
/** Held effects never expire, so only the newest are kept. */
const MAX_HELD = 32;

const castMissileName = (skill: TableRecord) =>
  skill.cltmissile || (CAST_SPAWN.includes(Number(skill.cltdofunc)) ? skill.cltmissilea : undefined);

function startMissile(row: TableRecord, hero: CastingHero, start: number, hold: boolean): RunningMissile {
  return {
    kind: "missile",
    classId: Number(row.Id),
    frames: Number(row.Range) || Number(row.AnimLen) || 0,
    hold,
    animLen: Number(row.AnimLen) || 9,
    loop: row.LoopAnim === "1",
    rate: Number(row.animrate) || 256,
    trans: 0,
    predraw: true,
    start,
    wx: hero.x,
    wy: hero.y,
  };
}

function drawnAt(effect: RunningMissile | RunningOverlay, tick: number): UnitEffect[] {
  const passed = framesAfter(effect, tick - effect.start);
  if (effect.kind === "missile") {
    return [{ ...effect, age: effect.loop ? passed % effect.animLen : Math.min(passed, effect.animLen - 1) }];
  }
  // A cast overlay begins with its second frame.
  return passed + 1 < effect.frames ? [{ ...effect, age: passed + 1 }] : [];
}

const isHeld = (effect: RunningMissile | RunningOverlay) => effect.kind === "missile" && effect.hold;

function isLive(effect: RunningMissile | RunningOverlay, tick: number): boolean {
  const ticks = tick - effect.start;
  return isHeld(effect) || (effect.kind === "missile" ? ticks : framesAfter(effect, ticks)) < effect.frames;
}

/** Throws if a table can't be read. */
export function createSkillFx(read: ReadAsset) {
  const overlays = readOverlayTable(read);
  const missiles = new Map(table(read, "Missiles").map((row) => [row.Missile, row]));
  const skills = new Map(table(read, "skills").map((row) => [Number(row.Id), row]));
  let effects: (RunningMissile | RunningOverlay)[] = [];
  let previous: { readonly mode: number; readonly hp: number; readonly position: number } | null = null;
  let tick = 0;

  function startCast(hero: CastingHero, skill: TableRecord): void {
    const casts = CAST.includes(hero.mode);
    const overlay = (casts || ATTACK.includes(hero.mode)) && overlays.named(skill.castoverlay);
    if (overlay) effects.push({ ...overlay, predraw: false, start: tick });
    const missile = casts && missiles.get(castMissileName(skill));
    // A missile that flies is a unit of the engine's, and drawn as such.
    if (missile && !(Number(missile.Vel) > 0)) effects.push(startMissile(missile, hero, tick, false));
  }

  /** The splash of an attack that costs its user life. */
  function startSplash(hero: CastingHero, skill: TableRecord): void {
    const missile = missiles.get(skill.cltmissilea);
    if (!missile) return;
    if (effects.filter(isHeld).length >= MAX_HELD) effects.splice(effects.findIndex(isHeld), 1);
    effects.push(startMissile(missile, hero, tick, true));
  }

  const tracker = {
    /** While it is a list, every update adds a line for each cast overlay. */
    ov: null as string[] | null,
    /** Returns the live effects at the tick `now`, or at the next tick. Further calls in one tick start nothing. */
    update(hero: CastingHero | null | undefined, skillId: number | null | undefined, now = tick + 1): UnitEffect[] {
      tick = now;
      const skill = skills.get(skillId ?? -1);
      const position = hero?.animation?.framePrecise ?? Number.NaN;
      if (hero && skill) {
        if (hero.mode !== previous?.mode || position < previous.position) startCast(hero, skill);
        if (previous && hero.hp < previous.hp && ATTACK.includes(hero.mode)) startSplash(hero, skill);
      }
      previous = hero ? { mode: hero.mode, hp: hero.hp, position } : null;

      for (const effect of effects) {
        if (effect.kind !== "overlay" || effect.start > tick) continue;
        tracker.ov?.push(traceLine(tick, TRACED_HERO, TRACE_TYPE.once, effect, (tick - effect.start) * effect.rate));
      }
      effects = effects.filter((effect) => isLive(effect, tick));
      return effects.flatMap((effect) => drawnAt(effect, tick));
    },
  };
  return tracker;
}

export type SkillFx = ReturnType<typeof createSkillFx>;
