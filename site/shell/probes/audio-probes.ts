import type { Shell } from "../state/shell.ts";

export const audioProbes = ({ audio }: Shell) => ({
  get music() {
    return { error: audio.music.error, ...audio.music.object?.evidence };
  },
  get audioVolume() {
    return audio.volume.evidence;
  },
});
