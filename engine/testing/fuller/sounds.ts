/** The client's list of sounds, which says when each starts, and which of them the player hears at all. */
import { nativeSoundPanLevel } from "../../../site/audio/unit-sound-spatial.ts";
import { clamp } from "../../../site/lib/numbers.ts";
import type { Family } from "../../exports/exports.ts";
import { unitSoundExports } from "../../exports/unit-sounds.ts";

interface Entry {
  readonly handle: number;
  readonly row: number;
  readonly unit: number;
  /** The tick at which it starts. */
  readonly due: number;
  state: number;
}

const STATE = { queued: 0, playing: 1, dropped: 2 };
/** A hit is heard a tick after the blow. */
const IMPACT_DELAY = 1;
const IMPACT = 1;

/** Of a sound's place: in units of the client's, and in bytes of gain and pan. */
const FARTHEST = 100;
const LOUDEST = 255;
const MIDDLE = 128;
const PAN_RANGE = 101.6;

export const soundExports: Family = (engine) => {
  const { data } = engine;
  const unitSounds = unitSoundExports(engine);
  const entries = new Map<number, Entry>();
  let nextHandle = 1;
  let now = 0;
  let voices = 1;
  let started: readonly (readonly number[])[] = [];

  const sounds = () => data.table("Sounds");
  const isHeld = ({ row, handle }: Entry) =>
    sounds().number(row, "Defer Inst") !== 0 &&
    [...entries.values()].some(
      (other) => other.handle !== handle && other.row === row && other.state === STATE.playing,
    );

  return {
    ...unitSounds,
    q9_client_unit_mode_sound_delay_at: (index) =>
      Number(unitSounds.q9_client_unit_mode_sound_at?.(index) ?? 0) >>> 16 === IMPACT ? IMPACT_DELAY : 0,
    q9_client_unit_mode_sound_stamp: () => 0,

    q9_client_play_sound_reset() {
      entries.clear();
      now = 0;
    },
    q9_client_play_sound_hero() {},
    q9_client_play_sound_voices(count) {
      voices = count;
    },
    /** What a unit asks for again before it has begun joins the entry that waits. */
    q9_client_play_sound_submit(row, unit, delay) {
      const same = [...entries.values()].find((entry) => {
        return entry.row === row && entry.unit === unit && entry.state === STATE.queued;
      });
      if (same) return same.handle;
      const handle = nextHandle++;
      entries.set(handle, { handle, row, unit, due: now + delay, state: STATE.queued });
      return handle;
    },
    q9_client_play_sound_pump(tick) {
      now = tick;
      const due = [...entries.values()].filter((entry) => entry.state === STATE.queued && entry.due <= now);
      const begun: number[][] = [];
      for (const entry of due) {
        entry.state = voices === 0 || isHeld(entry) ? STATE.dropped : STATE.playing;
        if (entry.state === STATE.dropped) entries.delete(entry.handle);
        else {
          const variant = unitSounds.q9_client_play_sound_variant?.(entry.row) ?? entry.row;
          begun.push([entry.handle, entry.row, variant, now]);
        }
      }
      started = begun;
      return started.length;
    },
    q9_client_play_sound_started: (index, field) => started[index]?.[field] ?? 0,
    q9_client_play_sound_state: (handle) => entries.get(handle)?.state ?? STATE.dropped,
    q9_client_play_sound_ended: (handle) => void entries.delete(handle),
    q9_sound_spatial(dy, dx, height) {
      const decibels = 6 * Math.log2(Math.min(FARTHEST, Math.hypot(dx, dy, height)) / height);
      const pan = clamp(Math.trunc(MIDDLE + PAN_RANGE * dy), 0, LOUDEST);
      return Math.trunc(LOUDEST / 10 ** (decibels / 20)) | (pan << 8);
    },
    q9_sound_pan_level: (code) => nativeSoundPanLevel(code, { has: () => false, call: () => 0 }),

    q9_client_play_sound_busy: () => Number([...entries.values()].some(({ state }) => state === STATE.playing)),
  };
};
