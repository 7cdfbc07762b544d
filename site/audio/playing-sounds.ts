/**
 * Tracks the world's playing sounds and the loops waiting for the hero to come in range: starts them, moves them with
 * their units and stops them.
 */
import type { Engine } from "../engine/engine.ts";
import { errorMessage } from "../lib/errors.ts";
import type { Xy } from "../lib/scene.ts";
import type { MixerChannel, MixerChannels } from "./mixer-channels.ts";
import { createLoopSource } from "./seamless-loop.ts";
import { CHANNEL_MAX } from "./sound-channel-volume.ts";
import {
  MIXER_TICK_SECONDS,
  soundBeyondCutoff,
  soundClientOffset,
  soundInStartRange,
  soundLoops,
} from "./sound-mixer-rules.ts";
import { endIfUnheard, isTooLate, type LoadedSound } from "./sound-output.ts";
import type { SoundPlayEvent, SoundRequest, StopReason } from "./sound-requests.ts";
import { type SoundRow, soundRow } from "./unit-sound-resolver.ts";
import {
  nativeUnitSoundSpatial,
  type SoundScene,
  type SoundSpatial,
  unitSoundSourcePosition,
} from "./unit-sound-spatial.ts";

/** A loop that the hero comes back to does not start abruptly. */
const RESUME_FADE_TICKS = 3;

interface Placement {
  readonly offset: Xy;
  readonly spatial: SoundSpatial;
}

interface PlayingSound {
  readonly request: SoundRequest;
  readonly asked: SoundRow;
  /** The row that plays: of a group, the variant. */
  readonly row: SoundRow;
  readonly channel: MixerChannel;
  readonly startedAt: number;
  /** The place in the buffer where it began, and after how many seconds it comes back to it. */
  readonly from: number;
  readonly length: number;
  panCode: number | null;
  stopping: boolean;
  /** Paused: the source ends, but the request does not. */
  parked: boolean;
}

interface AskedSound {
  readonly request: SoundRequest;
  readonly asked: SoundRow;
  /** Where a loop resumes; null for what hasn't played yet. */
  readonly resumeAt: number | null;
}

const isAttached = ({ position, unitType, unitId }: SoundPlayEvent) =>
  !position && Number.isInteger(unitType) && Number.isInteger(unitId);

/** What is streamed is long, such as the hero's words about a place. */
const mayBeginLate = ({ looping }: SoundRequest, { stream }: SoundRow) => looping || stream;

export interface PlayingParts {
  readonly context: AudioContext;
  readonly channels: MixerChannels;
  readonly engine: Pick<Engine, "has" | "call">;
  readonly load: (file: string, looping: boolean) => Promise<LoadedSound>;
  readonly soundTable: () => string;
}

export function createPlayingSounds({ context, channels, engine, load, soundTable }: PlayingParts) {
  /** Oldest first. */
  const playing = new Set<PlayingSound>();
  const waiting = new Set<AskedSound>();
  let scene: SoundScene = { entities: [], objects: [] };
  let listener: Xy | null = null;
  let closed = false;

  function place(request: SoundRequest): Placement | null {
    const position = request.position ?? unitSoundSourcePosition(request, scene);
    if (!position || !listener) return null;
    const offset = soundClientOffset(position, listener);
    const spatial = nativeUnitSoundSpatial(position, listener, engine);
    return offset && spatial && { offset, spatial };
  }

  function release(request: SoundRequest): void {
    if (!request.queueHandle || request.released || closed) return;
    request.released = true;
    if (engine.has("q9_client_play_sound_ended")) engine.call("q9_client_play_sound_ended", request.queueHandle);
  }

  function stop(sound: PlayingSound, reason: StopReason, fadeOutTicks = 0): void {
    if (sound.stopping) return;
    sound.stopping = true;
    sound.request.stopped = reason;
    sound.request.fadeOutSeconds = fadeOutTicks * MIXER_TICK_SECONDS;
    sound.channel.stop(fadeOutTicks);
  }
  const fadeOut = (sound: PlayingSound, reason: StopReason) => stop(sound, reason, sound.row.fadeOut);

  /** A group may allow one sound at a time: the new one ends the other, or gives way. */
  function groupAllows(request: SoundRequest, { deferInst, stopInst, groupBase }: SoundRow): boolean {
    // The engine's sound list has checked this already.
    if (request.queueHandle || !(deferInst || stopInst)) return true;
    const other = [...playing].find((sound) => !sound.stopping && sound.asked.groupBase === groupBase);
    if (!other) return true;
    if (stopInst) stop(other, "stop-inst");
    else request.deferred = true;
    return stopInst;
  }

  const pickVariant = ({ row, groupSize }: SoundRow) =>
    groupSize > 1 && context.state === "running" && engine.has("q9_client_play_sound_variant")
      ? engine.call("q9_client_play_sound_variant", row) | 0
      : row;

  function variantOf(request: SoundRequest, row: SoundRow): SoundRow {
    const pick = request.variantRow ?? pickVariant(row);
    if (pick === row.row && row.groupSize === 1) return row;
    request.variantRow = pick;
    const variant = soundRow(soundTable(), pick);
    return variant?.file ? variant : row;
  }

  /** Returns whether it is playing now. */
  async function begin(sound: AskedSound, placement: Placement | null): Promise<boolean> {
    const { request, asked, resumeAt } = sound;
    request.clientOffset = placement?.offset ?? null;
    if (resumeAt === null && !groupAllows(request, asked)) return false;
    const played = variantOf(request, asked);
    request.handle = played.handle;
    context.resume().catch(() => {});
    const loops = soundLoops(played);
    request.looping = loops && (request.held === true || (isAttached(request) && placement !== null));
    if (loops && !request.looping) request.loopHeld = true;
    const due = context.currentTime;
    const { path, buffer } = await load(played.file, request.looping);
    request.path = path;
    request.late = !mayBeginLate(request, played) && isTooLate(context, due);
    if (request.late) return false;
    // The rain may have ended while its sound was loading.
    if (closed || request.level === 0) return false;
    // A crowd asks for the same sound many times within one tick, before the first of them is playing.
    if (resumeAt === null && !groupAllows(request, asked)) return false;
    play(sound, played, buffer, placement);
    return true;
  }

  function play(
    { request, asked, resumeAt }: AskedSound,
    played: SoundRow,
    buffer: AudioBuffer,
    placement: Placement | null,
  ): void {
    const isResumed = resumeAt !== null;
    const from = resumeAt ?? 0;
    if (isResumed) request.resumedAt = from;
    const fadeInTicks = isResumed ? RESUME_FADE_TICKS : played.fadeIn;
    if (fadeInTicks > 0) request.fadeInSeconds = fadeInTicks * MIXER_TICK_SECONDS;
    const gainByte = placement?.spatial.gainByte ?? request.nativeSpatialGainByte ?? CHANNEL_MAX;
    request.appliedSpatialGainByte = played.stereo ? CHANNEL_MAX : gainByte;

    const source = request.looping
      ? createLoopSource(context, buffer)
      : Object.assign(context.createBufferSource(), { buffer });
    const sound: PlayingSound = {
      request,
      asked,
      row: played,
      channel: channels.open(source, {
        row: played,
        offset: placement?.offset ?? null,
        gainByte: request.appliedSpatialGainByte,
        level: request.level ?? CHANNEL_MAX,
        fadeInTicks,
      }),
      startedAt: context.currentTime,
      from,
      length: source.loop ? source.loopEnd - source.loopStart : buffer.duration,
      panCode: null,
      stopping: false,
      parked: false,
    };
    const panCode = placement?.spatial.panCode ?? request.nativeSpatialPanCode;
    if (panCode != null) pan(sound, panCode);
    const end = () => {
      sound.channel.close();
      playing.delete(sound);
      if (!sound.parked) release(request);
    };
    source.onended = end;
    source.start(0, from);
    if (!mayBeginLate(request, played)) endIfUnheard(context, end);
    playing.add(sound);
    request.started = true;
    request.parked = false;
    if (played.duration > 0) {
      request.durationSeconds = (played.duration + 1) * MIXER_TICK_SECONDS;
      source.stop(context.currentTime + request.durationSeconds);
    }
  }

  function pan(sound: PlayingSound, code: number): void {
    const { row, request, channel } = sound;
    if (row.stereo || code === sound.panCode) return;
    sound.panCode = code;
    request.nativeSpatialPanCode = code;
    request.appliedSpatialPanCode = code;
    request.appliedSpatialPanLevel = channel.pan(code).level;
  }

  /** Records an error in the request. A request that neither plays nor waits is finished. */
  async function attempt(request: SoundRequest, start: () => Promise<boolean>): Promise<SoundRequest> {
    let lives = false;
    try {
      lives = await start();
    } catch (error) {
      request.error = errorMessage(error);
    }
    if (!lives) {
      request.parked = false;
      release(request);
    }
    return request;
  }

  const start = (request: SoundRequest, number: number) =>
    attempt(request, async () => {
      const asked = soundRow(soundTable(), number);
      if (!asked?.file) throw new Error(`Sounds.txt row ${number} has no file`);
      request.handle = asked.handle;
      if (asked.volume === 0) {
        request.silent = true;
        return false;
      }
      const placement = place(request);
      const sound: AskedSound = { request, asked, resumeAt: null };
      if (soundInStartRange(placement?.offset ?? null, asked.falloff)) return begin(sound, placement);
      request.clientOffset = placement?.offset ?? null;
      request.outOfRange = true;
      if (!soundLoops(asked) || !isAttached(request)) return false;
      request.parked = true;
      waiting.add(sound);
      return true;
    });

  /** Pauses a loop that is out of range, to resume at the same position. */
  function park(sound: PlayingSound): void {
    const { request, asked, from, startedAt, length } = sound;
    const heard = from + context.currentTime - startedAt;
    sound.parked = true;
    request.parked = true;
    stop(sound, "out-of-range");
    waiting.add({ request, asked, resumeAt: length > 0 ? heard % length : 0 });
  }

  function follow(sound: PlayingSound): void {
    const { request, row, channel } = sound;
    if (!request.looping && !row.tracking) return;
    const placement = place(request);
    if (!placement) {
      if (request.looping) fadeOut(sound, "unit-freed");
      return;
    }
    if (!row.tracking) return;
    const { offset, spatial } = placement;
    if (soundBeyondCutoff(offset, row.falloff)) {
      if (request.looping) park(sound);
      else stop(sound, "out-of-range");
      return;
    }
    request.clientOffset = offset;
    if (!row.stereo) {
      request.nativeSpatialGainByte = spatial.gainByte;
      request.appliedSpatialGainByte = spatial.gainByte;
    }
    channel.place(offset, request.appliedSpatialGainByte ?? CHANNEL_MAX);
    pan(sound, spatial.panCode);
  }

  function wake(loop: AskedSound): void {
    const { request, asked } = loop;
    const placement = place(request);
    if (!placement) {
      waiting.delete(loop);
      request.parked = false;
      request.stopped = "unit-freed";
      release(request);
      return;
    }
    if (!soundInStartRange(placement.offset, asked.falloff)) return;
    waiting.delete(loop);
    request.outOfRange = false;
    attempt(request, () => begin(loop, placement));
  }

  return {
    /** Starts, defers or drops the sound of this row; returns the request once that is decided. */
    start,
    /** Notifies the engine's sound list, once, that a sound it started has ended. */
    release,

    /** Updates the positions of the units and the hero: sounds follow their units, and loops start and pause. */
    update(nextScene: SoundScene, nextListener: Xy | null): void {
      scene = nextScene;
      listener = nextListener;
      if (!listener) return;
      for (const sound of playing) if (isAttached(sound.request) && !sound.stopping) follow(sound);
      for (const loop of waiting) wake(loop);
    },

    /** Ends the loops of a unit. */
    stopUnit(unitType: number, unitId: number): void {
      for (const sound of playing) {
        const { request } = sound;
        const isOfUnit = request.unitType === unitType && (request.unitId ?? 0) >>> 0 === unitId >>> 0;
        if (request.looping && isOfUnit) fadeOut(sound, "unit-freed");
      }
    },

    /** Makes a held sound louder or quieter once it has faded in; 0 ends it. */
    setLevel(request: SoundRequest, level: number): void {
      request.level = level;
      for (const sound of playing) {
        if (sound.request !== request || sound.stopping) continue;
        if (level === 0) fadeOut(sound, "weather-ended");
        else if (!sound.channel.isFading) sound.channel.setLevel(level);
      }
    },

    /** Ends all sounds. Those that are still loading never start. */
    close(): void {
      closed = true;
      for (const { channel } of playing) channel.stop();
    },
  };
}
