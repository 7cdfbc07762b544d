/**
 * Plays the click of interface buttons. The shell records which handler took each press; a press on the world or an
 * unhandled one makes no click.
 */

import { errorMessage } from "../lib/errors.ts";
import { onceAnswered } from "../lib/memo.ts";
import { LEFT_BUTTON } from "../lib/mouse-buttons.ts";
import { createPlacelessSounds } from "./placeless-sounds.ts";
import { createSoundOutput, isTooLate, type SoundSource } from "./sound-output.ts";
import { readSoundTable, SOUND_TABLE, type SoundRow, soundRowByHandle } from "./unit-sound-resolver.ts";

export const UI_BUTTON_CLICK = Object.freeze({
  handle: "cursor_button_click",
  path: "data\\global\\sfx\\cursor\\button.wav",
});
const CLICK_FILE = "cursor\\button.wav";

/** Presses on the world, those that do nothing, and those that have a sound of their own. */
const SILENT: ReadonlySet<string> = new Set([
  ...["world", "corpse", "warp", "npc", "object"],
  ...["loading", "dead", "panel:hud", "unseen"],
  ...["weaponTab", "trade", "trade-request"],
]);

export interface NotedPress {
  readonly button: number;
  readonly defaultPrevented: boolean;
  readonly __q9ClickRecord?: { readonly spent: string | null };
}

export const isUiButtonClick = ({ button, defaultPrevented, __q9ClickRecord: record }: NotedPress): boolean =>
  button === LEFT_BUTTON && defaultPrevented && !SILENT.has(record?.spent ?? "");

export type UiClickSoundPlayer = ReturnType<typeof createUiClickSoundPlayer>;

type ClickCanvas = EventTarget & { __q9UiClickSound?: { close(): Promise<void> } };

/** Its listener must run after the shell's press handler, so create it after that. */
export function createUiClickSoundPlayer({ canvas, ...source }: SoundSource & { readonly canvas: ClickCanvas }) {
  if (typeof canvas?.addEventListener !== "function") throw new TypeError("canvas event target is required");
  const output = createSoundOutput(source);
  const { context, master, load } = output;
  const sounds = createPlacelessSounds(output);
  const listening = new AbortController();
  let decoded = false;
  let requested = 0;
  let started = 0;
  let error = "";

  function readRow(): SoundRow {
    const found = soundRowByHandle(readSoundTable(source.read), UI_BUTTON_CLICK.handle);
    if (found?.file.toLowerCase() !== CLICK_FILE) {
      throw new Error(`Sounds.txt ${UI_BUTTON_CLICK.handle} source row is missing or mismatched`);
    }
    return found;
  }

  const prepare = onceAnswered(async () => {
    try {
      const { buffer } = await load(UI_BUTTON_CLICK.path);
      await source.fetched?.([SOUND_TABLE]);
      const row = readRow();
      decoded = true;
      return { buffer, row };
    } catch (failure) {
      error = errorMessage(failure);
      throw failure;
    }
  });

  const evidence = () => ({
    ...UI_BUTTON_CLICK,
    decoded,
    requested,
    started,
    state: context.state,
    error,
  });

  async function play() {
    requested++;
    const due = context.currentTime;
    // Asked for while the press still counts as the player's gesture. A source can start on a suspended context.
    context.resume().catch(() => {});
    const { buffer, row } = await prepare();
    if (!isTooLate(context, due)) {
      sounds.start(buffer, row);
      started++;
    }
    return evidence();
  }

  const player = {
    prepare,
    play,
    setVolume: sounds.setVolume,
    get volume() {
      return master.gain.value;
    },
    evidence,
    close(): Promise<void> {
      listening.abort();
      return sounds.close();
    },
  };

  // Each game creates a new player, and browsers limit the number of audio contexts.
  canvas.__q9UiClickSound?.close();
  canvas.__q9UiClickSound = player;
  canvas.addEventListener(
    "pointerdown",
    (event) => {
      // A missing or damaged file makes presses silent, no more.
      if (isUiButtonClick(event as PointerEvent)) player.play().catch(() => {});
    },
    { signal: listening.signal },
  );
  // Fetched on the first press, the sound would come up to a second after it. If this fails, the press tries again.
  prepare().catch(() => {});
  return player;
}
