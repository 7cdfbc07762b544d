/** The sounds of choosing a class, and of giving one up. They start in the order asked, however long each takes to load. */
import { unlessAborted } from "../lib/latest.ts";
import { latin1 } from "../lib/tables.ts";
import { gainBehindMaster, retailSoundChannelVolume, sliderPercent } from "./sound-channel-volume.ts";
import { createEffectFiles, createSoundOutput, type Sliders, type SoundSource, volumeOf } from "./sound-output.ts";
import { SOUND_TABLE, type SoundRow, soundRowByFile } from "./unit-sound-resolver.ts";

type Trigger = "select" | "deselect";

/** By class key; relative to the folder of sound effects. */
const CLASS_CREATE_SOUNDS: ReadonlyMap<string, Readonly<Record<Trigger, string>>> = new Map(
  ["amazon", "assassin", "necromancer", "barbarian", "paladin", "sorceress", "druid"].map((key) => [
    key,
    { select: `Cursor\\intro\\${key} select.wav`, deselect: `Cursor\\intro\\${key} deselect.wav` },
  ]),
);

interface SoundRequest {
  readonly hero: string;
  readonly trigger: Trigger;
  readonly file: string;
  /** The archive path that served the file; null until it has loaded. */
  path: string | null;
  readonly request: number;
  /** Null until the sound has started. */
  start: { readonly order: number; readonly at: number; readonly volume: number | null } | null;
}

export type ClassSelectSoundPlayer = ReturnType<typeof createClassSelectSoundPlayer>;

export function createClassSelectSoundPlayer(source: SoundSource) {
  const output = createSoundOutput(source);
  const { context, master } = output;
  const files = createEffectFiles(output);
  const playing = new Map<AudioBufferSourceNode, { readonly node: GainNode; readonly row: SoundRow | null }>();
  const requests: SoundRequest[] = [];
  /** The files whose loading has begun. */
  const decoded = new Set<string>();
  let sliders: Sliders = { sound: 1, music: 1 };
  let table: string | undefined;
  let queue: Promise<unknown> = Promise.resolve();
  let started = 0;

  function gainOf(row: SoundRow | null): number {
    if (!row) return 1;
    const percent = sliderPercent(sliders.sound);
    return gainBehindMaster(
      retailSoundChannelVolume(row.volume, percent, sliderPercent(sliders.music), row.music),
      percent,
    );
  }

  async function start(request: SoundRequest, screenVisit: AbortSignal): Promise<SoundRequest> {
    decoded.add(request.file);
    const { buffer, path } = await unlessAborted(screenVisit, files.load(request.file));
    request.path = path;
    if (table === undefined) await source.fetched?.([SOUND_TABLE]);
    table ??= latin1(source.read(SOUND_TABLE));
    const row = soundRowByFile(table, request.file);
    const node = context.createGain();
    node.gain.value = gainOf(row);
    node.connect(master);
    const sound = context.createBufferSource();
    sound.buffer = buffer;
    sound.connect(node);
    sound.onended = () => {
      playing.delete(sound);
      sound.disconnect();
      node.disconnect();
    };
    playing.set(sound, { node, row });
    sound.start();
    request.start = { order: started++, at: context.currentTime, volume: row?.volume ?? null };
    return { ...request };
  }

  return {
    /** Resolves once the sound has started. One that is still loading when the screen is left is never heard. */
    play(hero: string, trigger: Trigger, screenVisit: AbortSignal): Promise<SoundRequest> {
      const file = CLASS_CREATE_SOUNDS.get(hero)?.[trigger];
      if (!file) return Promise.reject(new RangeError(`unknown character class sound: ${hero}`));
      const request: SoundRequest = { hero, trigger, file, path: null, request: requests.length, start: null };
      requests.push(request);
      // Asked for while the click still counts as the player's gesture. A source can start on a suspended context.
      context.resume().catch(() => {});
      const result = queue.then(() => start(request, screenVisit));
      queue = result.catch(() => {});
      return result;
    },
    setVolume(value: number, pair: Sliders = { sound: volumeOf(value), music: 1 }): void {
      sliders = { ...pair };
      master.gain.value = volumeOf(value);
      for (const { node, row } of playing.values()) node.gain.value = gainOf(row);
    },
    get volume(): number {
      return master.gain.value;
    },
    close(): Promise<void> {
      for (const sound of playing.keys()) sound.stop();
      playing.clear();
      return context.close();
    },
    get evidence() {
      return { events: requests.map((request) => ({ ...request })), decoded: [...decoded], state: context.state };
    },
  };
}
