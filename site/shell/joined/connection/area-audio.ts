/** Connects a joined game's area to the page's music and ambience. */
import { ambientCycleOf } from "../../../audio/ambient-sound.ts";
import { levelMusicDue } from "../../../audio/level-music.ts";
import { createRealmAreaAudio, type RealmAreaAudio } from "../../../joined/realm-world-audio.ts";
import { syncAmbience, tellAmbientLevel } from "../../audio/ambience.ts";
import { syncAreaMusic } from "../../audio/area-music.ts";
import { engineOf, type Shell } from "../../state/shell.ts";

export const createAreaAudio = (shell: Shell): RealmAreaAudio =>
  createRealmAreaAudio({
    get music() {
      return shell.audio.music.object && shell.audio.levelMusicSync;
    },
    musicDue: (...times) => levelMusicDue(...times, engineOf(shell)),
    playMusic: (level) => syncAreaMusic(shell, level),
    get ambience() {
      return (
        shell.audio.ambient && {
          change: (level: number) => tellAmbientLevel(shell, level),
          sync: (level: number, cycle: number) => syncAmbience(shell, level, cycle),
        }
      );
    },
    cycle: () => ambientCycleOf(engineOf(shell)),
  });
