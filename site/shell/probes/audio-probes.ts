/** The state of the page's sound, for scripts. */
import type { Shell } from "../state/shell.ts";

export const audioProbes = ({ audio }: Shell) => ({
  get music() {
    return audio.music.object?.evidence ?? null;
  },
  get ambience() {
    return audio.ambient?.evidence ?? null;
  },
  /** The latest requests to the sound-effect player of the current game. */
  get soundEvents() {
    return audio.unitSounds.object?.events.entries ?? [];
  },
  get audioVolume() {
    return audio.volume.evidence;
  },
});
