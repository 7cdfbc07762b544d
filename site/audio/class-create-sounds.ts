/** The sounds of choosing a class, and of giving one up. They start in the order asked, however long each takes to load. */

import { unlessAborted } from "../lib/latest.ts";
import { onceAnswered } from "../lib/memo.ts";
import { createPlacelessSounds } from "./placeless-sounds.ts";
import { createEffectFiles, createSoundOutput, type SoundSource } from "./sound-output.ts";
import { readSoundTable, SOUND_TABLE, soundRowByFile } from "./unit-sound-resolver.ts";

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
  const sounds = createPlacelessSounds(output);
  const requests: SoundRequest[] = [];
  /** The files whose loading has begun. */
  const decoded = new Set<string>();
  const table = onceAnswered(async () => {
    await source.fetched?.([SOUND_TABLE]);
    return readSoundTable(source.read);
  });
  let queue: Promise<unknown> = Promise.resolve();
  let started = 0;

  async function start(request: SoundRequest, screenVisit: AbortSignal): Promise<SoundRequest> {
    decoded.add(request.file);
    const { buffer, path } = await unlessAborted(screenVisit, files.load(request.file));
    request.path = path;
    const row = soundRowByFile(await table(), request.file);
    sounds.start(buffer, row);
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
    setVolume: sounds.setVolume,
    get volume(): number {
      return master.gain.value;
    },
    close: sounds.close,
    get evidence() {
      return { events: requests.map((request) => ({ ...request })), decoded: [...decoded], state: context.state };
    },
  };
}
