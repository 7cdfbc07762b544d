/** The voice of whoever speaks to the player: one at a time, and a new line cuts the one before. */
import type { MixerChannel, MixerChannels } from "./mixer-channels.ts";
import { errorText, type LoadedSound } from "./sound-output.ts";
import { newRequest, type SoundRequest } from "./sound-requests.ts";
import { type SoundRow, soundRowByHandle } from "./unit-sound-resolver.ts";

export interface DialogueVoice {
  /** Speaks a row of the sound table by its name, or a file at that row's volume. Answers once it has begun or been dropped. */
  play(handle: string | null, file?: string): Promise<SoundRequest>;
  stop(): void;
  /** Resolves when the latest voice has ended, however it did. */
  whenDone(): Promise<void>;
  readonly isSpeaking: boolean;
}

interface VoiceParts {
  readonly context: AudioContext;
  readonly channels: MixerChannels;
  readonly load: (file: string) => Promise<LoadedSound>;
  readonly soundTable: () => string;
  readonly onRequest: (request: SoundRequest) => void;
}

export function createDialogueVoice(parts: VoiceParts): DialogueVoice {
  const { context, channels, load, soundTable, onRequest } = parts;
  /** Each voice and each stop takes the turn; a voice whose turn has passed while it loaded never starts. */
  let turn = 0;
  let speaking: { readonly source: AudioBufferSourceNode; readonly channel: MixerChannel } | null = null;
  let done = Promise.resolve();
  let finish = () => {};

  function stop(): void {
    turn++;
    finish();
    speaking?.source.stop();
    speaking?.channel.close();
    speaking = null;
  }

  async function speak(request: SoundRequest, file: string, row: SoundRow | null, ended: () => void): Promise<void> {
    const own = turn;
    context.resume().catch(() => {});
    const { path, buffer } = await load(file);
    request.path = path;
    if (own !== turn) return;
    const source = context.createBufferSource();
    source.buffer = buffer;
    const channel = channels.open(source, { row: row ?? {} });
    source.onended = () => {
      if (own !== turn) return;
      channel.close();
      speaking = null;
      ended();
    };
    source.start();
    speaking = { source, channel };
    request.started = true;
  }

  return {
    async play(handle, file) {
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
        request.error = errorText(error);
        ended();
      }
      return request;
    },
    stop,
    whenDone: () => done,
    get isSpeaking() {
      return speaking !== null;
    },
  };
}
