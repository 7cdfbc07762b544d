/**
 * Reads a film with the converter that the decoder is built on. The converter can't pause: it converts
 * a whole file in one call. So its output goes to devices of ours, and whoever takes a frame from there
 * holds the converter up for as long as he likes.
 */
import createCore, { type FfmpegCore } from "@ffmpeg/core";
import { joinBytes } from "../../../lib/record.ts";
import type { FilmFrame, FilmPicture, FilmSound } from "./film-frame.ts";

const FOLDER = "/film";
const FILM = `${FOLDER}/film`;
const FOUND = "/found.json";
const BYTES_PER_SAMPLE = 2;
/** A free number among the devices of the converter's small system. */
const DEVICE = 70;

/** A track as the converter describes it; what it doesn't know it leaves out. */
interface Stream {
  readonly index: number;
  readonly codec_type?: string;
  readonly codec_name?: string;
  readonly width?: number;
  readonly height?: number;
  readonly channels?: number;
  readonly sample_rate?: string;
}

export interface FilmReader {
  readonly canDecode: boolean;
  /** Hands over each frame in turn; the next one isn't begun before `take` returns. */
  readAll(take: (frame: FilmFrame) => void): void;
}

export async function createFilmReader(module: WebAssembly.Module, film: Blob): Promise<FilmReader> {
  const core = await createCore({
    instantiateWasm(imports, done) {
      const instance = new WebAssembly.Instance(module, imports);
      done(instance);
      return instance.exports;
    },
  });
  let complaint = "the film can't be decoded";
  core.setLogger(({ message }) => {
    // Its every end is an abort.
    if (!message.startsWith("Aborted")) complaint = message;
  });
  core.FS.mkdir(FOLDER);
  core.FS.mount(core.FS.filesystems.WORKERFS, { blobs: [{ name: "film", data: film }] }, FOLDER);

  core.ffprobe("-v", "error", "-show_streams", "-of", "json", "-o", FOUND, FILM);
  const { streams } = JSON.parse(core.FS.readFile(FOUND, { encoding: "utf8" })) as { streams?: readonly Stream[] };
  if (!streams) throw new Error(complaint);
  const known = streams.filter(({ codec_name }) => codec_name !== undefined && codec_name !== "unknown");
  const picture = known.find(({ codec_type }) => codec_type === "video");

  return {
    canDecode: picture !== undefined,
    readAll(take) {
      if (!picture) return;
      const sounds = known.filter(({ codec_type }) => codec_type === "audio").map((sound) => soundOutput(core, sound));
      const takePicture = (one: FilmPicture) => take({ picture: one, sounds: sounds.map((sound) => sound.take()) });
      const options = [pictureOutput(core, picture, takePicture), ...sounds.map((sound) => sound.options)];
      if (core.exec("-v", "error", "-i", FILM, ...options.flat()) !== 0) throw new Error(complaint);
    },
  };
}

function pictureOutput(core: FfmpegCore, stream: Stream, take: (picture: FilmPicture) => void): readonly string[] {
  const { width = 0, height = 0 } = stream;
  const half = (width + 1) >> 1;
  const size = width * height + 2 * half * ((height + 1) >> 1);
  let yuv = new Uint8Array(size);
  let filled = 0;
  return outputTo(core, stream, ["-fps_mode", "passthrough", "-pix_fmt", "yuv420p", "-f", "rawvideo"], (bytes) => {
    yuv.set(bytes, filled);
    filled += bytes.length;
    if (filled < size) return;
    const picture = { yuv, strides: [width, half, half] } as const;
    yuv = new Uint8Array(size);
    filled = 0;
    take(picture);
  });
}

/** Keeps the sound that comes in until a picture takes it along. A frame's sound lies before its picture. */
function soundOutput(core: FfmpegCore, stream: Stream) {
  const { channels = 0, sample_rate } = stream;
  let waiting: Uint8Array[] = [];
  return {
    options: outputTo(core, stream, ["-c:a", "pcm_f32le", "-f", "f32le"], (bytes) => waiting.push(bytes.slice())),
    take(): FilmSound {
      const samples = new Float32Array(joinBytes(waiting).buffer);
      waiting = [];
      const ofChannel = (channel: number) =>
        Float32Array.from({ length: samples.length / channels }, (_, i) => samples[i * channels + channel] as number);
      return {
        channels,
        sampleRate: Number(sample_rate),
        byteCount: samples.length * BYTES_PER_SAMPLE,
        blocks: [Array.from({ length: channels }, (_, channel) => ofChannel(channel))],
      };
    },
  };
}

/** The options that send a track through a device of its own, each packet at once. */
function outputTo(
  core: FfmpegCore,
  { index }: Stream,
  format: readonly string[],
  take: (bytes: Uint8Array) => void,
): readonly string[] {
  const path = `/track${index}`;
  const number = core.FS.makedev(DEVICE, index);
  core.FS.registerDevice(number, {
    open(stream) {
      stream.seekable = false;
    },
    write(_stream, memory, offset, length) {
      take(new Uint8Array(memory.buffer, memory.byteOffset + offset, length));
      return length;
    },
  });
  core.FS.mkdev(path, number);
  return ["-map", `0:${index}`, ...format, "-flush_packets", "1", path];
}
