/** Connects a joined game's area to the page's music and ambience. */
import { levelMusicDue } from "../../../audio/level-music.ts";
import { createRealmAreaAudio, type RealmAreaAudio } from "../../../joined/area-audio.ts";
import { followAmbience } from "../../audio/ambience.ts";
import { syncAreaMusic } from "../../audio/area-music.ts";
import { engineOf, type Shell } from "../../state/shell.ts";

export const createAreaAudio = (shell: Shell): RealmAreaAudio =>
  createRealmAreaAudio({
    get music() {
      return shell.audio.music.object && shell.audio.levelMusicSync;
    },
    musicDue: (...times) => levelMusicDue(...times, engineOf(shell)),
    playMusic: (level) => syncAreaMusic(shell, level),
    followAmbience: (level) => followAmbience(shell, level),
  });
