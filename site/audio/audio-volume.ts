/** The Sound and Music volume settings: stored in the browser and applied to every audio player. */

import { orNull } from "../lib/errors.ts";
import { clamp } from "../lib/numbers.ts";
import type { Sliders } from "./sound-output.ts";

const STORAGE_KEY = "ashloom.audio.volume";
const SILENCE: Sliders = Object.freeze({ sound: 0, music: 0 });
const DEFAULTS: Sliders = Object.freeze({ sound: 1, music: 0.5 });

export interface VolumePlayer {
  /** `volume` is the value of this audio player's own slider; music is scaled by both sliders. */
  setVolume(volume: number, sliders: Sliders): void;
  /** What the player's output has now. */
  readonly volume?: number;
}

export function createAudioVolume({ storage }: { readonly storage: Pick<Storage, "getItem" | "setItem"> | null }) {
  const sliders = { ...DEFAULTS, ...readStored(storage) };
  let isSilent = false;
  const players: Readonly<Record<keyof Sliders, VolumePlayer[]>> = { sound: [], music: [] };

  function apply(key: keyof Sliders, player: VolumePlayer): void {
    const { sound, music } = isSilent ? SILENCE : sliders;
    player.setVolume(key === "sound" ? sound : sound * music, { sound, music });
  }

  return {
    /** Registers an audio player, which follows its slider from now on, and returns it. */
    attach<P extends VolumePlayer | null>(key: keyof Sliders, player: P): P {
      if (!player?.setVolume || players[key].includes(player)) return player;
      players[key].push(player);
      apply(key, player);
      return player;
    },
    /** Forgets an audio player that has been closed. */
    detach(key: keyof Sliders, player: VolumePlayer): void {
      const index = players[key].indexOf(player);
      if (index >= 0) players[key].splice(index, 1);
    },
    /** Silences all players, or gives them back the volume of their sliders. */
    silence(on: boolean): void {
      if (on === isSilent) return;
      isSilent = on;
      for (const key of ["sound", "music"] as const) for (const player of players[key]) apply(key, player);
    },
    get values(): Sliders {
      return { ...sliders };
    },
    /** Returns the value that was stored. */
    set(key: keyof Sliders, value: number): number {
      if (!Object.hasOwn(DEFAULTS, key)) throw new Error(`unknown audio channel ${key}`);
      const number = Number(value);
      sliders[key] = Number.isFinite(number) ? clamp(number, 0, 1) : 0;
      // Music is scaled by both sliders.
      if (key === "sound") for (const player of players.sound) apply("sound", player);
      for (const player of players.music) apply("music", player);
      // Where storage is full or blocked, the value lasts until the page closes.
      orNull(() => storage?.setItem(STORAGE_KEY, JSON.stringify(sliders)));
      return sliders[key];
    },
    get evidence() {
      const volumes = (key: keyof Sliders) => players[key].map((player) => player.volume);
      return { values: { ...sliders }, applied: { sound: volumes("sound"), music: volumes("music") } };
    },
  };
}

/** The valid stored values; an invalid one doesn't discard the other. */
function readStored(storage: Pick<Storage, "getItem"> | null): Partial<Sliders> {
  const stored = orNull((): unknown => JSON.parse(storage?.getItem(STORAGE_KEY) ?? ""));
  const isLevel = ([key, value]: [string, unknown]) =>
    Object.hasOwn(DEFAULTS, key) && typeof value === "number" && value >= 0 && value <= 1;
  return Object.fromEntries(Object.entries(stored ?? {}).filter(isLevel));
}
