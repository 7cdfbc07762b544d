/** Reads the game's films, frame by frame from a file that may be too large for the memory. */
import { errorMessage } from "../../lib/errors.ts";
import { viewOf } from "../../lib/record.ts";
import type { FilmBytes, FilmLayout } from "./header.ts";
import { type FilmPicture, pictureDecoder } from "./picture.ts";
import { type SoundBlock, soundDecoder } from "./sound.ts";

/** What one frame brings of one of the film's tracks of sound. */
export interface FilmSound {
  readonly channels: number;
  readonly sampleRate: number;
  /** How many bytes it takes as 16-bit samples, of all channels together. */
  readonly byteCount: number;
  /** In order; none where the frame brings no sound. */
  readonly blocks: readonly SoundBlock[];
}

export interface FilmFrame {
  readonly picture: FilmPicture;
  readonly sounds: readonly FilmSound[];
  /** What was wrong with the frame. The picture is then the one before, and its sound may be missing. */
  readonly damage: string | null;
}

/** Reads the frames from the first one on. */
export async function* readFrames(file: FilmBytes, layout: FilmLayout): AsyncGenerator<FilmFrame, void> {
  const decodeFrame = frameDecoder(layout);
  for (const [i, end] of layout.starts.slice(1).entries()) {
    yield decodeFrame(new Uint8Array(await file.slice(layout.starts[i], end).arrayBuffer()));
  }
}

/** A frame begins with a packet of sound for each track, behind its length. The picture is the rest. */
function frameDecoder({ picture, tracks }: FilmLayout): (frame: Uint8Array) => FilmFrame {
  const pictures = pictureDecoder(picture);
  const decoders = tracks.map(soundDecoder);
  let hasPicture = false;

  return (frame) => {
    let damage: string | null = null;
    /** Leaves out what is damaged. */
    const attempt = (decode: () => void) => {
      try {
        decode();
      } catch (error) {
        damage ??= errorMessage(error);
      }
    };

    const view = viewOf(frame);
    let at = 0;
    const sounds = tracks.map(({ channels, sampleRate }, i): FilmSound => {
      const blocks: SoundBlock[] = [];
      attempt(() => {
        const start = at + 4;
        const end = start + view.getUint32(at, true);
        // A length that can't be true leaves nothing for what follows.
        at = Math.min(end, frame.length);
        if (end > frame.length) throw new RangeError("a film's sound is longer than its frame");
        for (const block of decoders[i]!(frame.subarray(start, end))) blocks.push(block);
      });
      const samples = blocks.reduce((sum, block) => sum + block[0]!.length, 0);
      return { channels, sampleRate, byteCount: samples * channels * 2, blocks };
    });
    attempt(() => {
      pictures.decode(frame.subarray(at));
      hasPicture = true;
    });
    if (!hasPicture) throw new Error(`the film has no picture: ${damage}`);
    return { picture: pictures.picture(), sounds, damage };
  };
}
