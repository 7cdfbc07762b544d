/** A picture in plain memory, for drawing that works pixel by pixel and would otherwise read a canvas back. */

export interface PixelBuffer {
  readonly width: number;
  readonly height: number;
  /** One word for each pixel, row by row: red in the low byte, alpha in the high one. */
  readonly words: Int32Array;
}

/** A buffer over the image's own memory. */
export const pixelBufferOf = ({ width, height, data }: ImageData): PixelBuffer => ({
  width,
  height,
  words: new Int32Array(data.buffer, data.byteOffset, width * height),
});
