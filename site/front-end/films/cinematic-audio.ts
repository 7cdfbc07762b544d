/** Plays a film's sound: each frame's samples are scheduled right after the previous frame's. */
import { unlockOnGesture } from "../../audio/audio-unlock.ts";
import type { FilmSound } from "../../formats/film/film.ts";

const BYTES_PER_SAMPLE = 2;

export type BikAudioPlayer = NonNullable<ReturnType<typeof createBikAudioPlayer>>;

/** One track's part of a frame; what the decoder left out is silent. None when it would be empty. */
export function makeBikAudioBuffer(context: BaseAudioContext, track: FilmSound): AudioBuffer | null {
  const { channels, sampleRate, byteCount, blocks } = track;
  const length = channels > 0 ? Math.floor(Math.max(0, byteCount) / (BYTES_PER_SAMPLE * channels)) : 0;
  if (length === 0) return null;
  const buffer = context.createBuffer(channels, length, sampleRate);
  for (let channel = 0; channel < channels; channel++) {
    const samples = buffer.getChannelData(channel);
    let at = 0;
    for (const block of blocks) {
      const fitting = block[channel]?.subarray(0, length - at) ?? [];
      samples.set(fitting, at);
      at += fitting.length;
    }
  }
  return buffer;
}

/** The sound of one frame, on a clock in seconds. */
interface Stretch {
  readonly buffers: readonly AudioBuffer[];
  readonly start: number;
  readonly end: number;
}

/** None where the browser plays no sound. */
export function createBikAudioPlayer(
  AudioContextClass: typeof AudioContext | undefined = globalThis.AudioContext,
  gestureTarget: EventTarget = globalThis.window,
) {
  if (!AudioContextClass) return null;
  const context = new AudioContextClass();
  const sources = new Set<AudioBufferSourceNode>();
  let scheduled = 0;
  let nextTime = 0;
  /** While the context is locked its clock stands still, and the sound is laid out on the page's. */
  let held: Stretch[] = [];
  let lockedAt = 0;

  const lockedTime = () => performance.now() / 1000 - lockedAt;

  /** Follows what is laid out already, or begins now when that is over. */
  function layOut(buffers: readonly AudioBuffer[], now: number, follows: number): Stretch {
    const start = Math.max(now, follows);
    return { buffers, start, end: start + Math.max(...buffers.map(({ duration }) => duration)) };
  }

  function schedule({ buffers, start, end }: Stretch): void {
    const late = Math.max(0, context.currentTime - start);
    for (const buffer of buffers) {
      const source = context.createBufferSource();
      source.buffer = buffer;
      source.connect(context.destination);
      source.onended = () => {
        source.disconnect();
        sources.delete(source);
      };
      source.start(start + late, late);
      sources.add(source);
      scheduled++;
    }
    nextTime = end;
  }

  function hold(buffers: readonly AudioBuffer[]): void {
    if (held.length === 0) lockedAt = performance.now() / 1000;
    const now = lockedTime();
    held.push(layOut(buffers, now, held.at(-1)?.end ?? 0));
    // Nobody will hear what the film has passed.
    held = held.filter(({ end }) => end > now);
  }

  function playHeld(): void {
    const shift = context.currentTime - lockedTime();
    for (const { buffers, start, end } of held) {
      if (end + shift > context.currentTime) schedule({ buffers, start: start + shift, end: end + shift });
    }
    held = [];
  }

  unlockOnGesture(context, gestureTarget, playHeld);

  const player = {
    /** Takes the sound of one frame; returns how many of its tracks had any. */
    play(tracks: readonly FilmSound[]): number {
      const buffers = tracks.map((track) => makeBikAudioBuffer(context, track)).filter((buffer) => buffer !== null);
      if (buffers.length === 0) return 0;
      if (context.state === "running") schedule(layOut(buffers, context.currentTime, nextTime));
      else if (context.state === "suspended") hold(buffers);
      return buffers.length;
    },
    stop(): void {
      held = [];
      for (const source of sources) {
        source.onended = null;
        try {
          source.stop();
        } catch {
          // It had not begun or was over.
        }
        source.disconnect();
      }
      sources.clear();
      nextTime = context.currentTime;
    },
    close(): void {
      player.stop();
      // A context that is closed already says so.
      context.close().catch(() => {});
    },
    get evidence() {
      const pending = held.reduce((sum, { buffers }) => sum + buffers.length, 0);
      return { state: context.state, scheduled, pending, sampleTime: nextTime };
    },
  };
  return player;
}
