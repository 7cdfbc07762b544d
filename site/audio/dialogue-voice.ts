/** Plays spoken dialogue, one line at a time; a new line interrupts the previous one. */

import { errorMessage } from "../lib/errors.ts";
import { createLatest } from "../lib/latest.ts";
import type { MixerChannel, MixerChannels } from "./mixer-channels.ts";
import type { LoadedSound } from "./sound-output.ts";
import { newRequest, type SoundRequest } from "./sound-requests.ts";
import { type SoundRow, soundRowByHandle } from "./unit-sound-resolver.ts";

interface VoiceParts {
  readonly context: AudioContext;
  readonly channels: MixerChannels;
  readonly load: (file: string) => Promise<LoadedSound>;
  readonly soundTable: () => string;
  readonly onRequest: (request: SoundRequest) => void;
}

export function createDialogueVoice(parts: VoiceParts) {
  const { context, channels, load, soundTable, onRequest } = parts;
  const latest = createLatest();
  let speaking: MixerChannel | null = null;
  let done = Promise.resolve();
  let finish = () => {};

  function stop(): void {
    latest.end();
    finish();
    speaking?.stop();
    speaking = null;
  }

  async function speak(request: SoundRequest, file: string, row: SoundRow | null, ended: () => void): Promise<void> {
    const signal = latest.begin();
    context.resume().catch(() => {});
    const { path, buffer } = await load(file);
    request.path = path;
    if (signal.aborted) return;
    const source = context.createBufferSource();
    source.buffer = buffer;
    const channel = channels.open(source, { row: row ?? {} });
    source.onended = () => {
      channel.close();
      if (signal.aborted) return;
      speaking = null;
      ended();
    };
    source.start();
    speaking = channel;
    request.started = true;
  }

  return {
    /** Plays a sound table row by name, or a file at that row's volume. Resolves once it has started or been dropped. */
    async play(handle: string | null, file?: string): Promise<SoundRequest> {
      stop();
      const row = handle ? soundRowByHandle(soundTable(), handle) : null;
      const request = { ...newRequest({ kind: "dialogue" }, row?.row ?? null), handle };
      onRequest(request);
      const spoken = file ?? row?.file;
      if (!spoken) {
        request.error = `Sounds.txt has no voice handle ${handle}`;
        return request;
      }
      done = new Promise((resolve) => {
        finish = resolve;
      });
      const ended = finish;
      try {
        await speak(request, spoken, row, ended);
      } catch (error) {
        request.error = errorMessage(error);
        ended();
      }
      return request;
    },
    stop,
    /** Resolves when the latest voice has ended, however it did. */
    whenDone: (): Promise<void> => done,
    get isSpeaking() {
      return speaking !== null;
    },
  };
}
