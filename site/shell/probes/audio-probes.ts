/** The state of the page's sound, for scripts. */
import type { Shell } from "../state/shell.ts";

export const audioProbes = ({ audio }: Shell) => ({
  read: {
    music: () => audio.music.object?.evidence ?? null,
    ambience: () => audio.ambient?.evidence ?? null,
    /** The latest requests to the sound-effect player of the current game. */
    soundEvents: () => audio.unitSounds.object?.events.entries ?? [],
    audioVolume: () => audio.volume.evidence,
  },
});
