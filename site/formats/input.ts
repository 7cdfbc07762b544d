/** What every decoder of this folder asks of the bytes it is given. */

export type BytesInput = ArrayBuffer | ArrayBufferView;

export const MAX_DIMENSION = 16384;
/** The most pixels of one picture, and of all pictures of one file together. */
export const MAX_PIXELS = 2 ** 28;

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
