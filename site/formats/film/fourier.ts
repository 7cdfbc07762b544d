/** The two transforms that turn a spectrum of sound into samples. */

type Transform = (spectrum: Float64Array) => Float64Array;

/** The real part of a discrete Fourier transform. The size is a power of two; both arrays are used up. */
function createFourier(size: number): (real: Float64Array, imaginary: Float64Array) => Float64Array {
  const cosines = Float64Array.from({ length: size / 2 }, (_, i) => Math.cos((2 * Math.PI * i) / size));
  const sines = Float64Array.from({ length: size / 2 }, (_, i) => Math.sin((2 * Math.PI * i) / size));
  /** Where each number of the result ends up: at its place with the bits in reverse. */
  const places = new Uint16Array(size);
  for (let i = 1; i < size; i++) places[i] = (places[i >> 1]! >> 1) | (i & 1 ? size / 2 : 0);

  return (real, imaginary) => {
    for (let half = size / 2, turn = 1; half >= 1; half /= 2, turn *= 2) {
      for (let start = 0; start < size; start += 2 * half) {
        for (let i = 0; i < half; i++) {
          const [a, b] = [start + i, start + i + half];
          const [cosine, sine] = [cosines[i * turn]!, sines[i * turn]!];
          const [x, y] = [real[a]! - real[b]!, imaginary[a]! - imaginary[b]!];
          real[a]! += real[b]!;
          imaginary[a]! += imaginary[b]!;
          real[b] = x * cosine + y * sine;
          imaginary[b] = y * cosine - x * sine;
        }
      }
    }
    return Float64Array.from(places, (place) => real[place]!);
  };
}

/** The spectrum is a sum of cosines, each half a turn faster than the one before. */
export function cosineTransform(size: number): Transform {
  const fourier = createFourier(2 * size);
  return (spectrum) => {
    const real = new Float64Array(2 * size);
    const imaginary = new Float64Array(2 * size);
    // Samples lie in the middle of their time, which is a turn of each wave by half a sample.
    spectrum.forEach((level, i) => {
      real[i] = level * Math.cos((Math.PI * i) / (2 * size));
      imaginary[i] = -level * Math.sin((Math.PI * i) / (2 * size));
    });
    return fourier(real, imaginary)
      .map((sample) => (sample * 2) / Math.sqrt(size))
      .subarray(0, size);
  };
}

/** The spectrum holds a cosine and a sine of each whole frequency, but in place of the first sine the last cosine. */
export function fourierTransform(size: number): Transform {
  const fourier = createFourier(size);
  return (spectrum) => {
    const real = new Float64Array(size);
    const imaginary = new Float64Array(size);
    for (let i = 1; i < size / 2; i++) {
      real[i] = 2 * spectrum[2 * i]!;
      imaginary[i] = 2 * spectrum[2 * i + 1]!;
    }
    real[0] = spectrum[0]!;
    real[size / 2] = spectrum[1]!;
    return fourier(real, imaginary).map((sample) => sample / Math.sqrt(size));
  };
}
