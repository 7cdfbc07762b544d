/** Input checks and size limits shared by the decoders of this folder. */
import { clamp } from "../lib/numbers.ts";

export type BytesInput = ArrayBuffer | ArrayBufferView;

const MAX_DIMENSION = 16384;
/** The most pixels of one picture, and of all pictures of one file together. */
const MAX_PIXELS = 2 ** 28;
/** A file of any length may hold this many pixels; more only in proportion to its length. */
const ALWAYS_ALLOWED_PIXELS = 2 ** 24;
const MAX_PIXELS_PER_BYTE = 64;

/**
 * The most pixels that all pictures of a file may hold. Pictures can be empty or share their bytes,
 * so without a limit a damaged file of a few hundred bytes could take hundreds of megabytes.
 */
export const pixelLimitOf = (file: Uint8Array): number =>
  clamp(file.length * MAX_PIXELS_PER_BYTE, ALWAYS_ALLOWED_PIXELS, MAX_PIXELS);

/** The input as bytes, never copied. */
export function bytesOf(input: BytesInput, label: string): Uint8Array {
  if (input instanceof Uint8Array) return input;
  if (ArrayBuffer.isView(input)) return new Uint8Array(input.buffer, input.byteOffset, input.byteLength);
  if (input instanceof ArrayBuffer) return new Uint8Array(input);
  throw new TypeError(`${label} must be a byte buffer or a byte view`);
}

export function requireRange(bytes: Uint8Array, offset: number, length: number, what: string): void {
  const whole = Number.isSafeInteger(offset) && Number.isSafeInteger(length);
  if (!whole || offset < 0 || length < 0 || offset + length > bytes.length) throw new RangeError(`truncated ${what}`);
}

export const isPictureSize = (width: number, height: number): boolean =>
  width > 0 && height > 0 && width <= MAX_DIMENSION && height <= MAX_DIMENSION && width * height <= MAX_PIXELS;
