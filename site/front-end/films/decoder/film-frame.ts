/** What the page and the film decoder's worker tell each other. */

/** A picture as films store it: brightness, then two planes of colour at half the width and height. */
export interface FilmPicture {
  readonly yuv: Uint8Array;
  /** Bytes from one row to the next, of each plane. */
  readonly strides: readonly [y: number, u: number, v: number];
}

/** What one frame brings of one of the film's sound tracks. */
export interface FilmSound {
  readonly channels: number;
  readonly sampleRate: number;
  /** Its size as 16-bit samples. */
  readonly byteCount: number;
  /** Samples in order, for each channel. */
  readonly blocks: readonly (readonly Float32Array[])[];
}

export interface FilmFrame {
  readonly picture: FilmPicture;
  readonly sounds: readonly FilmSound[];
}

/** In place of a count of frames: the film is over for the page. */
export const CLOSED = -1;

export interface FilmOrder {
  readonly core: WebAssembly.Module;
  readonly film: Blob;
  /** How many frames the page has asked for, in shared memory: the worker sleeps on it. */
  readonly asked: Int32Array;
}

/** First whether the film can be decoded, then a frame for each one asked for, and null behind the last. */
export type FilmAnswer =
  { readonly canDecode: boolean } | { readonly frame: FilmFrame | null } | { readonly error: string };

/** From the worker that loads the decoder: the size of each downloaded piece, then the compiled module. */
export type CoreMessage = { readonly received: number } | { readonly core: WebAssembly.Module };
