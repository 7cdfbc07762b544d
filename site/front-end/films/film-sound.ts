/** Plays a film's sound: each frame's samples right after the previous frame's, in step with the film. */
import { isLocked, pauseOnHiddenPhone, unlockOnGesture } from "../../audio/audio-unlock.ts";
import { CHANNEL_MAX, sliderPercent, soundSourceGain } from "../../audio/sound-channel-volume.ts";
import { turnTo, whenHeard } from "../../audio/sound-output.ts";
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

/** How many seconds the sound may lag behind the film. A longer lag is made up for by leaving sound out. */
const MOST_LAG = 0.15;
/** The same in a hidden tab, where nobody sees the film. Its few updates bring the sound in long pieces. */
const MOST_HIDDEN_LAG = 2;

/** The sound of one frame, and when it is due on the film's clock, in seconds. */
interface Stretch {
  readonly buffers: readonly AudioBuffer[];
  readonly due: number;
  readonly duration: number;
}

const pageTime = () => performance.now() / 1000;

/** None where the browser plays no sound. */
export function createBikAudioPlayer(
  AudioContextClass: typeof AudioContext | undefined = globalThis.AudioContext,
  gestureTarget: EventTarget = globalThis.window,
) {
  if (!AudioContextClass) return null;
  const context = new AudioContextClass();
  pauseOnHiddenPhone(context);
  const master = context.createGain();
  master.connect(context.destination);
  function newOutput(): GainNode {
    const node = context.createGain();
    node.connect(master);
    return node;
  }
  /** Each film has its own, which falls silent when the film is skipped. */
  let output = newOutput();
  const sources = new Set<AudioBufferSourceNode>();
  let scheduled = 0;
  let nextTime = 0;
  /** When the film's next sound is due; null before its first. */
  let nextDue: number | null = null;
  /** What waits for the context to be unlocked, or for the film to go on. */
  let held: Stretch[] = [];
  /** The film's clock stands still while the film waits. */
  let pausedAt: number | null = null;
  let pausedFor = 0;
  const filmTime = () => (pausedAt ?? pageTime()) - pausedFor;

  /** Follows what is scheduled already, or begins now when that is over. */
  function schedule({ buffers, due, duration }: Stretch): void {
    const start = Math.max(context.currentTime, nextTime);
    const lag = start - context.currentTime + filmTime() - due;
    const leftOut = lag > (globalThis.document?.hidden ? MOST_HIDDEN_LAG : MOST_LAG) ? lag : 0;
    if (leftOut >= duration) return;
    for (const buffer of buffers) {
      const source = context.createBufferSource();
      source.buffer = buffer;
      source.connect(output);
      source.onended = () => {
        source.disconnect();
        sources.delete(source);
      };
      source.start(start, leftOut);
      sources.add(source);
      scheduled++;
    }
    nextTime = start + duration - leftOut;
  }

  function hold(stretch: Stretch): void {
    // Nobody will hear what the film has passed.
    held = [...held, stretch].filter(({ due, duration }) => due + duration > filmTime());
  }

  function playHeld(): void {
    if (pausedAt !== null) return;
    held.forEach(schedule);
    held = [];
  }

  unlockOnGesture(context, gestureTarget, playHeld);

  const player = {
    /** Takes the value of the Sound slider. */
    setVolume(sound: number): void {
      master.gain.value = soundSourceGain(CHANNEL_MAX, sliderPercent(sound));
    },
    /** Takes the sound of one frame; returns how many of its tracks had any. */
    play(tracks: readonly FilmSound[]): number {
      const buffers = tracks.map((track) => makeBikAudioBuffer(context, track)).filter((buffer) => buffer !== null);
      if (buffers.length === 0) return 0;
      const stretch = {
        buffers,
        due: nextDue ?? filmTime(),
        duration: Math.max(...buffers.map(({ duration }) => duration)),
      };
      nextDue = stretch.due + stretch.duration;
      if (pausedAt !== null || isLocked(context)) hold(stretch);
      else if (context.state === "running") schedule(stretch);
      return buffers.length;
    },
    /** What is heard stops where it is, and goes on from there. */
    pause(): void {
      pausedAt ??= pageTime();
      if (sources.size > 0) context.suspend().catch(() => {});
    },
    resume(): void {
      if (pausedAt === null) return;
      pausedFor += pageTime() - pausedAt;
      pausedAt = null;
      context.resume().then(playHeld, () => {});
    },
    stop(): void {
      held = [];
      // One that waits is silent already, and its context goes on below.
      const end = turnTo(context, output, 0, pausedAt === null ? 1 : 0);
      for (const source of sources) source.stop(end);
      sources.clear();
      output = newOutput();
      nextTime = context.currentTime;
      nextDue = null;
      player.resume();
    },
    async close(): Promise<void> {
      player.stop();
      await whenHeard();
      // A context that is closed already says so.
      await context.close().catch(() => {});
    },
    get evidence() {
      const pending = held.reduce((sum, { buffers }) => sum + buffers.length, 0);
      return { state: context.state, scheduled, pending, sampleTime: nextTime };
    },
  };
  return player;
}
