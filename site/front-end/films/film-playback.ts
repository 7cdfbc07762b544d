/** The game's films: their header, and playback in step with the clock. */
import { type CanvasSource, createCanvas, READ_BACK } from "../../drawing/frame-canvas.ts";
import type { BikHeader } from "../../formats/film/header.ts";
import type { FilmPicture } from "../../formats/film/picture.ts";
import { orNull } from "../../lib/errors.ts";
import { clamp } from "../../lib/numbers.ts";
import { type FilmDecoder, openFilmDecoder } from "./decoder/film-decoder.ts";
import { type FilmFile, type FilmSource, openFilmFile } from "./film-download.ts";
import { createScaler, FULL_RANGE, yuv420ToRgba } from "./film-pixels.ts";
import { type BikAudioPlayer, createBikAudioPlayer } from "./film-sound.ts";

export interface MovieOptions extends FilmSource {
  readonly path: string;
  /** Ends the film, at any moment. */
  readonly signal: AbortSignal;
  readonly documentObject: CanvasSource;
  /** The value of the Sound slider, which nobody can move during a film. */
  readonly volume: number;
  readonly AudioContextClass?: typeof AudioContext;
  readonly gestureTarget?: EventTarget;
  /** Shared with other films. Without one the film makes its own and closes it. */
  readonly audioPlayer?: BikAudioPlayer | null;
  createDecoder?(film: FilmFile, signal: AbortSignal): Promise<FilmDecoder>;
}

/** Opens a film and shows its first frame, which is when its clock starts. */
export async function openMovie({
  path,
  signal,
  documentObject,
  volume,
  AudioContextClass,
  gestureTarget,
  audioPlayer,
  createDecoder = openFilmDecoder,
  ...source
}: MovieOptions): Promise<Movie> {
  // Made before the first wait: a gesture that opened the film still counts here and unlocks the sound. A browser that
  // allows no more sound outputs shows the film without.
  const ownPlayer = audioPlayer ? null : orNull(() => createBikAudioPlayer(AudioContextClass, gestureTarget));
  (audioPlayer ?? ownPlayer)?.setVolume(volume);
  let decoder: FilmDecoder | null = null;
  function close(): void {
    decoder?.close();
    ownPlayer?.close();
  }
  // At once, for the next film may share the player.
  signal.addEventListener("abort", () => {
    audioPlayer?.stop();
    close();
  });
  try {
    const film = await openFilmFile(source, path, signal);
    const { header } = film;
    decoder = await createDecoder(film, signal);
    signal.throwIfAborted();
    if (!decoder.canDecode) throw new Error(`${path}: the decoder cannot decode this Bink stream`);
    const player = header.numAudioTracks === 0 ? null : (audioPlayer ?? ownPlayer);
    if (!player) ownPlayer?.close();
    const movie = createMovie({ path, header, decoder, player, signal, documentObject });
    await movie.step(0);
    signal.throwIfAborted();
    if (movie.drawnIndex !== 0) throw new Error(movie.error || `${path}: the film has no picture`);
    return movie;
  } catch (error) {
    close();
    throw error;
  }
}

interface MovieParts {
  readonly path: string;
  readonly header: BikHeader;
  readonly decoder: FilmDecoder;
  readonly player: BikAudioPlayer | null;
  readonly signal: AbortSignal;
  readonly documentObject: CanvasSource;
}

/** Where scripts compare a film with what the page shows of it, as parts of the width and height. */
const SAMPLES = [
  [0.2, 0.2],
  [0.5, 0.5],
  [0.8, 0.8],
  [0.35, 0.6],
  [0.65, 0.35],
] as const;

export type Movie = ReturnType<typeof createMovie>;

function createMovie({ path, header, decoder, player, signal, documentObject }: MovieParts) {
  const { width, height, numFrames } = header;
  const fps = header.fpsDivider === 0 ? 0 : header.fpsDividend / header.fpsDivider;
  const range = header.magic === "BIKk" ? FULL_RANGE : undefined;
  const durationMs = fps === 0 ? 0 : (numFrames / fps) * 1000;
  const { canvas, context } = createCanvas(documentObject, width, height, READ_BACK);
  const shown = context.createImageData(width, height);
  const scaleShown = createScaler(shown);
  let newest: FilmPicture | null = null;
  let frameIndex = -1;
  let drawnIndex = -1;
  let error = "";
  /** Since when the film waits for its bytes, and how long it did before. It begins with a wait for its first ones. */
  let waitingSince: number | null = 0;
  let waitedMs = 0;
  player?.pause();
  /** What is being decoded: one thing at a time. */
  let working: Promise<void> | null = null;

  /** Each frame builds on the one before, so none is left out; only the newest is turned into colours. */
  async function decodeUpTo(target: number): Promise<void> {
    while (frameIndex < target) {
      const frame = await decoder.nextFrame();
      if (!frame || signal.aborted) break;
      player?.play(frame.sounds);
      newest = frame.picture;
      frameIndex++;
    }
    movie.flush();
  }

  async function work(task: () => Promise<void>): Promise<void> {
    working = task()
      .catch((failure) => {
        error = String(failure);
      })
      .finally(() => {
        working = null;
      });
    await working;
  }

  const frameAt = (elapsedMs: number) => Math.min(Math.floor((elapsedMs / 1000) * fps), numFrames - 1);

  /** Stops the clock and the sound while the next frame is still on its way, and until it is followed by others. */
  function waitForArrival(elapsedMs: number): void {
    const { isLate, hasReserve } = decoder.arrival;
    if (waitingSince === null) {
      if (!isLate || frameAt(elapsedMs - waitedMs) <= frameIndex) return;
      waitingSince = elapsedMs;
      player?.pause();
    } else if (hasReserve || error) {
      waitedMs += elapsedMs - waitingSince;
      waitingSince = null;
      player?.resume();
    }
  }

  const movie = {
    /** The page doesn't read these six. */
    path,
    header,
    fps,
    frames: numFrames,
    durationMs,
    canvas,
    /** The last frame decoded, and the last one shown; -1 before the first. */
    get frameIndex() {
      return frameIndex;
    },
    get drawnIndex() {
      return drawnIndex;
    },
    get error() {
      return error;
    },
    get finished() {
      return durationMs > 0 && frameIndex >= numFrames - 1;
    },
    /** The page doesn't read it. */
    get audioEvidence() {
      return player?.evidence ?? null;
    },

    /** Goes on to where the film should be this long after its start; returns how many frames that took. */
    async step(elapsedMs: number): Promise<number> {
      waitForArrival(elapsedMs);
      if (error || working) return 0;
      const before = frameIndex;
      await work(() => decodeUpTo(frameAt((waitingSince ?? elapsedMs) - waitedMs)));
      return error ? 0 : frameIndex - before;
    },
    /** Whether it has run for its time, or no more of it can be had. */
    isOver: (elapsedMs: number): boolean =>
      decoder.arrival.isLost || (waitingSince ?? elapsedMs) - waitedMs >= durationMs,

    /** Shows the newest frame. */
    flush(): number {
      if (newest && frameIndex > drawnIndex) {
        shown.data.set(yuv420ToRgba(newest.yuv, newest.strides, width, height, range));
        context.putImageData(shown, 0, 0);
        drawnIndex = frameIndex;
      }
      return drawnIndex;
    },

    /** Fills this much of a canvas with the film; returns whether there is a picture yet. */
    draw(out: CanvasRenderingContext2D, outWidth: number, outHeight: number): boolean {
      if (drawnIndex < 0) {
        out.fillStyle = "#000";
        out.fillRect(0, 0, outWidth, outHeight);
        return false;
      }
      out.putImageData(scaleShown(out, outWidth, outHeight, drawnIndex), 0, 0);
      return true;
    },

    /** For scripts, which hold a film on one frame. */
    async seek(index: number): Promise<number> {
      await working;
      if (error) return -1;
      const target = clamp(index, 0, numFrames - 1);
      await work(async () => {
        if (target < frameIndex) {
          await decoder.restart();
          frameIndex = drawnIndex = -1;
          newest = null;
        }
        await decodeUpTo(target);
      });
      return error ? -1 : drawnIndex;
    },

    evidence: () => ({
      path,
      frames: numFrames,
      fps,
      width,
      height,
      revision: header.revision,
      durationMs: Math.round(durationMs),
      frameIndex,
      drawnIndex,
      finished: movie.finished,
      waiting: waitingSince !== null,
      waitedMs: Math.round(waitedMs),
      error,
    }),
    sample: (out: CanvasRenderingContext2D, outWidth: number, outHeight: number) =>
      SAMPLES.map(([across, down]) => {
        const [x, y] = [Math.floor(across * outWidth), Math.floor(down * outHeight)];
        const [column, row] = [Math.floor((x * width) / outWidth), Math.floor((y * height) / outHeight)];
        return {
          x,
          y,
          source: [...context.getImageData(column, row, 1, 1).data],
          output: [...out.getImageData(x, y, 1, 1).data],
        };
      }),
  };
  return movie;
}
