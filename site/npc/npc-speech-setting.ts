/** The NPC Speech option: whether townspeople are heard, read or both. */
import { orNull } from "../lib/errors.ts";

export const NPC_SPEECH_MODE = Object.freeze({ audioOnly: 0, textOnly: 1, audioAndText: 2 });
const NPC_SPEECH_DEFAULT = NPC_SPEECH_MODE.audioAndText;
/** The order in which the options page steps through the modes. */
export const NPC_SPEECH_CYCLE: readonly number[] = Object.freeze([2, 1, 0]);
const STORAGE_KEY = "ashloom.audio.npcSpeech";

export const npcSpeechHasAudio = (mode: number): boolean => mode !== NPC_SPEECH_MODE.textOnly;
export const npcSpeechHasText = (mode: number): boolean => mode !== NPC_SPEECH_MODE.audioOnly;

type Store = Pick<Storage, "getItem" | "setItem"> | null;

function storedMode(storage: Store): number | undefined {
  const text = orNull(() => storage?.getItem(STORAGE_KEY));
  return NPC_SPEECH_CYCLE.find((mode) => String(mode) === text);
}

export function createNpcSpeechSetting({ storage }: { readonly storage: Store }) {
  let mode = storedMode(storage) ?? NPC_SPEECH_DEFAULT;
  return {
    get mode(): number {
      return mode;
    },
    set(next: number): number {
      if (!NPC_SPEECH_CYCLE.includes(next)) throw new RangeError("NPC Speech mode must be 0, 1 or 2");
      mode = next;
      // Where storage is full or blocked, the mode lasts until the page closes.
      orNull(() => storage?.setItem(STORAGE_KEY, String(mode)));
      return mode;
    },
  };
}
