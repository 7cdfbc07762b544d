/** The game's films: their header, and playback in step with the clock. */
import { type CanvasSource, createCanvas, READ_BACK } from "../../drawing/frame-canvas.ts";
import { type BikHeader, parseBikHeader } from "../../formats/film/header.ts";
import type { FilmPicture } from "../../formats/film/picture.ts";
import { clamp } from "../../lib/numbers.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { type BikAudioPlayer, createBikAudioPlayer } from "./cinematic-audio.ts";
import { type FilmDecoder, openFilmDecoder } from "./decoder/film-decoder.ts";
import { untilArrived } from "./film-arrival.ts";
import { createScaler, FULL_RANGE, yuv420ToRgba } from "./film-pixels.ts";

export interface MovieOptions {
  readonly read: ReadAsset;
  /** Resolves once the first of these files can be read without holding up the page. */
  readonly fetched?: (paths: readonly string[]) => Promise<void> | undefined;
  readonly path: string;
  readonly documentObject: CanvasSource;
  readonly AudioContextClass?: typeof AudioContext;
  readonly gestureTarget?: EventTarget;
  /** Shared with other films. Without one the film makes its own and closes it. */
  readonly audioPlayer?: BikAudioPlayer | null;
  /** Whether whoever opened the film still wants it. */
  isCurrent?(): boolean;
  createDecoder?(film: Blob): Promise<FilmDecoder>;
}

/** Opens a film and shows its first frame, which is when its clock starts; null when nobody wants it any more. */
export async function openMovie({
  read,
  fetched,
  path,
  documentObject,
  AudioContextClass,
  gestureTarget,
  audioPlayer,
  isCurrent = () => true,
  createDecoder = openFilmDecoder,
}: MovieOptions): Promise<Movie | null> {
  // Made before the first wait: a gesture that opened the film still counts here and unlocks the sound.
  const ownPlayer = audioPlayer ? null : createBikAudioPlayer(AudioContextClass, gestureTarget);
  let decoder: FilmDecoder | null = null;
  let opened = false;
  try {
    await untilArrived(fetched?.([path]));
    if (!isCurrent()) return null;
    const bytes = read(path);
    const header = parseBikHeader(bytes);
    decoder = await createDecoder(new Blob([bytes as Uint8Array<ArrayBuffer>]));
    if (!isCurrent()) return null;
    if (!decoder.canDecode) throw new Error(`${path}: the decoder cannot decode this Bink stream`);
    const player = header.numAudioTracks === 0 ? null : (audioPlayer ?? ownPlayer);
    if (!player) ownPlayer?.close();
    const movie = createMovie({ path, header, decoder, player, ownsPlayer: !audioPlayer, isCurrent, documentObject });
    await movie.step(0);
    opened = movie.drawnIndex === 0;
    if (!opened && isCurrent()) throw new Error(movie.error || `${path}: the film has no picture`);
    return opened ? movie : null;
  } finally {
    if (!opened) {
      decoder?.close();
      ownPlayer?.close();
    }
  }
}

interface MovieParts {
  readonly path: string;
  readonly header: BikHeader;
  readonly decoder: FilmDecoder;
  readonly player: BikAudioPlayer | null;
  readonly ownsPlayer: boolean;
  readonly documentObject: CanvasSource;
  isCurrent(): boolean;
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

function createMovie({ path, header, decoder, player, ownsPlayer, isCurrent, documentObject }: MovieParts) {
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
  let stopped = false;
  /** What is being decoded: one thing at a time. */
  let working: Promise<void> | null = null;

  /** Each frame builds on the one before, so none is left out; only the newest is turned into colours. */
  async function decodeUpTo(target: number): Promise<void> {
    while (frameIndex < target) {
      const frame = await decoder.nextFrame();
      if (!frame || stopped || !isCurrent()) break;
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

  function stop(): void {
    stopped = true;
    decoder.close();
  }

  const movie = {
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
    get audioEvidence() {
      return player?.evidence ?? null;
    },

    /** Goes on to where the film should be after this time; returns how many frames that took. */
    async step(elapsedMs: number): Promise<number> {
      if (error || working) return 0;
      const before = frameIndex;
      await work(() => decodeUpTo(Math.min(Math.floor((elapsedMs / 1000) * fps), numFrames - 1)));
      return error ? 0 : frameIndex - before;
    },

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

    stopAudio(): void {
      stop();
      player?.stop();
    },
    /** For a film that came too late: the player it shares belongs to another film by now. */
    discard(): void {
      stop();
      if (ownsPlayer) player?.close();
    },
    close(): void {
      stop();
      if (ownsPlayer) player?.close();
      else player?.stop();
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
