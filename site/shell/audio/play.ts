/** Plays single sounds of the current game. Without a sound player nothing happens. */
import type { SoundPlayEvent } from "../../audio/sound-requests.ts";
import type { Shell } from "../state/shell.ts";

const WEAPON_TAB_SOUND_ROW = 1;

/** Returns a handler that logs a failed sound; the game goes on without it. */
export const warnOf = (subject: string) => (error: unknown) => console.warn(subject, error);

/** Plays a row of the sound table: at the unit that the event names, else at the hero. */
export function playSoundRow({ audio }: Shell, row: number, event?: SoundPlayEvent, subject = "Sound"): void {
  audio.unitSounds.object?.playRow(row, event).catch(warnOf(subject));
}

export const playWeaponTabSound = (shell: Shell): void => playSoundRow(shell, WEAPON_TAB_SOUND_ROW, { source: "ui" });
