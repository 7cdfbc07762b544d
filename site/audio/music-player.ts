/** Plays the game's music: the song of the level that the hero is in, or the title's, one at a time and in a loop. */
import { createLatest } from "../lib/latest.ts";
import { latin1, tablePath } from "../lib/tables.ts";
import {
  type LevelMusicSelection,
  MUSIC_VOLUME_MAX,
  type MusicEngine,
  resolveLevelMusic,
  resolveLevelMusicNative,
} from "./level-music.ts";
import { createLoopSource } from "./seamless-loop.ts";
import { sliderPercent, soundSourceGain } from "./sound-channel-volume.ts";
import { createSoundOutput, cutOff, type Sliders, type SoundSource, turnTo, volumeOf } from "./sound-output.ts";

const TITLE_MUSIC = "introedit.wav";

const MUSIC_FOLDER = "data\\global\\music\\";
const TABLES = ["Levels", "SoundEnviron", "Sounds"].map(tablePath);

/** A song, ready to play. */
interface Song {
  readonly soundId: number | "title";
  /** None for the title. */
  readonly levelId: number | null;
  readonly name: string;
  readonly path: string;
  readonly volume: number;
  readonly buffer: AudioBuffer;
}

/** A level where no music plays. */
interface NoSong {
  readonly soundId: 0;
  readonly levelId: number;
  readonly path: null;
  readonly volume: 0;
  readonly buffer: null;
}

export type MusicTrack = Song | NoSong;

/** The gain of a song of this volume under the two sliders. */
export const retailMusicChannelGain = (sourceVolume: number, music: number, master: number): number =>
  soundSourceGain(sourceVolume, sliderPercent(master), sliderPercent(music), true);

export type ActMusicPlayer = ReturnType<typeof createActMusicPlayer>;

/** Looks the engine up on each song request, so the player can be built before the engine is ready. */
export function createActMusicPlayer({ engine, ...source }: SoundSource & { readonly engine: () => MusicEngine }) {
  const { context, master, loadLoop, close } = createSoundOutput(source);
  /** The song that was decoded last. No other is kept but the one that plays: four minutes take up to 80 MB. */
  let newest: Song | null = null;
  let tables: readonly string[] = [];
  let titleOnItsWay: Promise<Song> | null = null;

  let loop: { readonly song: Song; readonly source: AudioBufferSourceNode; readonly gain: GainNode } | null = null;
  let activeSoundId: MusicTrack["soundId"] = -1;
  let activeLevelId = -1;
  let sourceVolume = MUSIC_VOLUME_MAX;
  let sliders: Sliders = { sound: 1, music: 1 };
  /** Only the newest request changes what is heard. */
  const latest = createLatest();

  function applyGain(): void {
    turnTo(context, master, retailMusicChannelGain(sourceVolume, sliders.music, sliders.sound));
  }

  const keptSongs = () => [loop?.song, newest].filter((song) => song != null);

  async function withBuffer(song: Omit<Song, "buffer">): Promise<Song> {
    const kept = keptSongs().find(({ soundId }) => soundId === song.soundId);
    const { buffer } = kept ?? (await loadLoop(MUSIC_FOLDER + song.path));
    newest = { ...song, buffer };
    return newest;
  }

  /** The old song ends with its place, however long the next one takes to come. */
  function endOther(soundId: MusicTrack["soundId"]): void {
    if (soundId === activeSoundId) return;
    dropLoop();
    activeSoundId = -1;
  }

  function select(levelId: number): LevelMusicSelection | null {
    const known = resolveLevelMusicNative(levelId, engine());
    if (known !== undefined) return known;
    if (tables.length === 0) tables = TABLES.map((path) => latin1(source.read(path)));
    const [levels = "", environments = "", sounds = ""] = tables;
    return resolveLevelMusic(levelId, levels, environments, sounds);
  }

  async function prepare(levelId: number, isDue = false): Promise<MusicTrack> {
    const selection = select(levelId);
    if (isDue) {
      endOther(selection?.soundId ?? 0);
      // If the title's song is still being fetched, it is given up for this one, and the next wish for it begins anew.
      titleOnItsWay = null;
    }
    if (!selection) return { levelId, soundId: 0, path: null, volume: 0, buffer: null };
    sourceVolume = selection.volume;
    applyGain();
    return withBuffer(selection);
  }

  function prepareTitle(): Promise<Song> {
    if (titleOnItsWay) return titleOnItsWay;
    const title = withBuffer({
      soundId: "title",
      levelId: null,
      name: "title",
      path: TITLE_MUSIC,
      volume: MUSIC_VOLUME_MAX,
    }).finally(() => {
      if (titleOnItsWay === title) titleOnItsWay = null;
    });
    titleOnItsWay = title;
    return title;
  }

  function dropLoop(): void {
    if (loop) cutOff(loop.source, loop.gain, 1);
    loop = null;
  }

  function start(track: MusicTrack): void {
    sourceVolume = track.volume;
    applyGain();
    activeLevelId = track.levelId ?? -1;
    if (loop && track.soundId === activeSoundId) return;
    dropLoop();
    activeSoundId = track.soundId;
    if (!track.buffer) return;
    loop = { song: track, source: createLoopSource(context, track.buffer), gain: context.createGain() };
    turnTo(context, loop.gain, 1, 0);
    loop.source.connect(loop.gain);
    loop.gain.connect(master);
    loop.source.start();
  }

  async function playWhenReady(preparation: Promise<MusicTrack>): Promise<MusicTrack | null> {
    const signal = latest.begin();
    try {
      // The context stays suspended until the player's first gesture.
      const [track] = await Promise.all([preparation, context.resume()]);
      if (signal.aborted) return null;
      start(track);
      return track;
    } catch (error) {
      if (signal.aborted) return null;
      throw error;
    }
  }

  const playLevel = (levelId: number) => playWhenReady(prepare(levelId, true));

  function stop(): void {
    latest.end();
    dropLoop();
    activeSoundId = -1;
    activeLevelId = -1;
  }

  return {
    /** Starts a level's song, or keeps it playing. Null when a later request replaced this one. */
    play: playLevel,
    playLevel,
    playTitle() {
      endOther("title");
      return playWhenReady(prepareTitle());
    },
    /** Loads a level's song without starting it; the song that plays takes on its volume. */
    prepare,
    setVolume(volume: number, pair: Sliders = { sound: 1, music: volumeOf(volume) }): void {
      sliders = { ...pair };
      applyGain();
    },
    /** The gain that is heard now. */
    get volume(): number {
      return master.gain.value;
    },
    stop,
    close(): Promise<void> {
      stop();
      return close();
    },
    /** For scripts that watch the page. */
    get evidence() {
      return {
        activeSoundId,
        activeLevelId,
        decoded: new Set(keptSongs().map(({ buffer }) => buffer)).size,
        sourceVolume,
        sourceGain: sourceVolume / MUSIC_VOLUME_MAX,
        channelGain: master.gain.value,
        state: context.state,
      };
    },
  };
}
