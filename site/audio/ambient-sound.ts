/** Plays the looping background sound of the hero's area, and cross-fades it when the area or the time of day changes. */
import type { Engine } from "../engine/engine.ts";
import { errorMessage } from "../lib/errors.ts";
import { createLatest } from "../lib/latest.ts";
import { isTimeFor, onFirstUse, retryTime } from "../lib/memo.ts";
import { type Table, tableOf } from "../lib/tables.ts";
import { createMixerChannels, type MixerChannel } from "./mixer-channels.ts";
import { createLoopSource } from "./seamless-loop.ts";
import { CHANNEL_MAX } from "./sound-channel-volume.ts";
import { createEffectFiles, createSoundOutput, type SoundSource } from "./sound-output.ts";
import { readSoundTable } from "./unit-sound-resolver.ts";

/** The shortest cross-fade between an area's day and night loops: ten seconds. */
const AMBIENT_SWAP_TICKS = 250;
const DAY = 0;
const NIGHT = 1;
const NOTHING_ASKED = { levelId: -1, cycle: DAY, retryAt: 0 };

/** The engine's choice for a level and a period of the day. */
export interface AmbientSelection {
  readonly levelId: number;
  readonly cycleState: number;
  readonly environmentId: number;
  /** The loop's Index in the sound table; 0 for none. */
  readonly ambienceId: number;
  readonly eventId: number;
  readonly eventDelay: number;
}

export type AmbientSelect = (levelId: number, cycle: number) => AmbientSelection;

export interface AmbienceRow {
  readonly id: number;
  readonly file: string;
  readonly volume: number;
  /** In mixer ticks. */
  readonly fadeIn: number;
  readonly fadeOut: number;
}

interface AmbienceLoop {
  readonly row: AmbienceRow;
  readonly channel: MixerChannel;
}

export type AmbientSound = ReturnType<typeof createAmbientSound>;

/** 0 day, 1 dusk, 2 night, 3 dawn. */
export const ambientCycleOf = (engine: Pick<Engine, "has" | "call">): number =>
  engine.has("q9_session_period_of_day") ? engine.call("q9_session_period_of_day") | 0 : DAY;

export const nativeAmbientSelect =
  (engine: Pick<Engine, "call">): AmbientSelect =>
  (levelId, cycle) => {
    const field = (index: number) => {
      const value = engine.call("q9_client_ambient_select", levelId, cycle, index) | 0;
      if (value < 0) throw new Error(`no SoundEnviron row for level ${levelId}`);
      return value;
    };
    const loop = { environmentId: field(0), ambienceId: field(1), eventId: field(2), eventDelay: field(3) };
    return { levelId, cycleState: cycle, ...loop };
  };

/** Returns the row with this Index; null for no sound and for a row without a file. */
function soundByIndex(sounds: Table, id: number): AmbienceRow | null {
  if (id <= 0) return null;
  if (["Index", "FileName", "Volume"].some((name) => sounds.column(name) < 0)) {
    throw new Error("Sounds.txt is missing Index/FileName/Volume");
  }
  const found = [...sounds.lines.keys()].filter((row) => sounds.number(row, "Index") === id);
  if (found.length !== 1) throw new Error(`expected one Sounds.txt row for ${id}, found ${found.length}`);
  const cell = (name: string) => sounds.text(found[0]!, name);
  const whole = (name: string, otherwise: number) =>
    Number.isInteger(Number(cell(name))) ? Number(cell(name)) : otherwise;
  const ticks = (name: string) => Math.max(0, whole(name, 0));
  const file = cell("FileName").trim();
  if (file === "") return null;
  return { id, file, volume: whole("Volume", CHANNEL_MAX), fadeIn: ticks("Fade In"), fadeOut: ticks("Fade Out") };
}

export function createAmbientSound({
  select,
  engine,
  ...source
}: SoundSource & { readonly select: AmbientSelect; readonly engine: Pick<Engine, "has" | "call"> }) {
  const output = createSoundOutput(source);
  const { context, master } = output;
  const channels = createMixerChannels(output, engine);
  const files = createEffectFiles({ load: output.loadLoop });
  /** The current loop and those that are fading out. */
  const audible = new Set<AmbienceLoop>();
  let current: AmbienceLoop | null = null;
  const sounds = onFirstUse(() => tableOf(readSoundTable(source.read)));
  /** The newest request, which is repeated at `retryAt`. */
  let asked = NOTHING_ASKED;
  const latest = createLatest();
  let error = "";

  function start(row: AmbienceRow, buffer: AudioBuffer, fadeInTicks: number): AmbienceLoop {
    const node = createLoopSource(context, buffer);
    const loop = { row, channel: channels.open(node, { row, fadeInTicks }) };
    node.onended = () => {
      loop.channel.close();
      audible.delete(loop);
    };
    node.start();
    audible.add(loop);
    return loop;
  }

  /** Whether the same area changes between its day loop and its night loop. */
  function isSwap({ levelId, ambienceId }: AmbientSelection): boolean {
    const pair = [DAY, NIGHT].map((cycle) => select(levelId, cycle).ambienceId);
    return current !== null && ambienceId > 0 && pair.includes(ambienceId) && pair.includes(current.row.id);
  }

  async function changeTo(selection: AmbientSelection, signal: AbortSignal): Promise<void> {
    if (current?.row.id === selection.ambienceId) return;
    const shortestFade = isSwap(selection) ? AMBIENT_SWAP_TICKS : 0;
    current?.channel.stop(Math.max(shortestFade, current.row.fadeOut));
    current = null;
    const row = soundByIndex(sounds(), selection.ambienceId);
    if (!row) return;
    const [{ buffer }] = await Promise.all([files.load(row.file), context.resume()]);
    if (!signal.aborted) current = start(row, buffer, Math.max(shortestFade, row.fadeIn));
  }

  function stop(): void {
    latest.end();
    asked = NOTHING_ASKED;
    current = null;
    for (const { channel } of audible) channel.stop();
    audible.clear();
  }

  return {
    /**
     * Fades to the loop of this level and period. It may be called on every frame: it resolves with null while they stay
     * the same, and repeats a request that failed after a few seconds. Only the newest request starts its loop.
     */
    async sync(levelId: number, cycle = DAY): Promise<AmbientSelection | null> {
      if (levelId === asked.levelId && cycle === asked.cycle && !isTimeFor(asked.retryAt)) return null;
      const signal = latest.begin();
      asked = { levelId, cycle, retryAt: Number.POSITIVE_INFINITY };
      try {
        const selection = select(levelId, cycle);
        await changeTo(selection, signal);
        return selection;
      } catch (failure) {
        error = errorMessage(failure);
        if (!signal.aborted) asked = { levelId, cycle, retryAt: retryTime() };
        throw failure;
      }
    },
    /** Ends all loops at once. */
    stop,
    close(): Promise<void> {
      stop();
      return output.close();
    },
    setVolume: channels.setVolume,
    get volume(): number {
      return master.gain.value;
    },
    get evidence() {
      return { loopId: current?.row.id ?? 0, error, state: context.state };
    },
  };
}
