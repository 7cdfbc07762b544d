import assert from "node:assert/strict";
import { test } from "node:test";
import { type BitField, packBits } from "../../lib/testing/bits.ts";
import { soundDecoder } from "./sound.ts";

const RATE = 8000;
const SIZE = 512;

/** A spectrum whose first numbers are these, of which the first two are powers of two, and all others 0. */
function spectrumBits([first, second, ...others]: readonly number[], bands: number, size: number): readonly BitField[] {
  const power = (value: number): readonly BitField[] =>
    value === 0
      ? [[0, 29]]
      : [
          [Math.log2(Math.abs(value)) + 1, 5],
          [2 ** 22, 23],
          [Number(value < 0), 1],
        ];
  const silence: readonly BitField[] = [
    [1, 1],
    [15, 4],
    [0, 4],
  ];
  return [
    ...[...power(first!), ...power(second!)],
    ...Array.from({ length: bands }, (): BitField => [0, 8]),
    ...([
      [0, 1],
      [12, 4],
    ] as const),
    ...others.flatMap((value): readonly BitField[] =>
      value === 0
        ? [[0, 12]]
        : [
            [Math.abs(value), 12],
            [Number(value < 0), 1],
          ],
    ),
    ...Array.from({ length: size / SIZE }, () => silence).flat(),
  ];
}

const packet = (...blocks: readonly (readonly BitField[])[]) =>
  packBits([
    [0, 32],
    ...blocks.flatMap((block) => [...block, [0, -block.reduce((sum, [, bits]) => sum + bits, 0) & 31] as const]),
  ]);

const LEFT = [512, -1024, 300, 0, -4000, 77, 0, 0, 0, 1500];
const RIGHT = [-256, 2048, 0, 900, 0, 0, -31, 0, 2222, 0];

const cosineWave = (spectrum: readonly number[]) => (i: number) =>
  (2 / 32768 / Math.sqrt(SIZE)) *
  spectrum.reduce((sum, level, k) => sum + level * Math.cos((Math.PI * k * (2 * i + 1)) / (2 * SIZE)), 0);

function fourierWave(spectrum: readonly number[], size: number) {
  return (i: number) => {
    let sum = spectrum[0]! + (i % 2 === 0 ? 1 : -1) * spectrum[1]!;
    for (let k = 1; 2 * k < spectrum.length; k++) {
      const angle = (2 * Math.PI * k * i) / size;
      sum += 2 * (spectrum[2 * k]! * Math.cos(angle) + spectrum[2 * k + 1]! * Math.sin(angle));
    }
    return sum / 32768 / Math.sqrt(size);
  };
}

const KINDS = [
  {
    name: "cosine transform, mono",
    format: { channels: 1, isCosine: true },
    block: (left: readonly number[]) => [[0, 2] as const, ...spectrumBits(left, 18, SIZE)],
    wave: (_channel: number) => cosineWave(LEFT),
  },
  {
    name: "cosine transform, stereo",
    format: { channels: 2, isCosine: true },
    block: (left: readonly number[], right: readonly number[]) => [
      ...[[0, 2] as const, ...spectrumBits(left, 18, SIZE)],
      ...spectrumBits(right, 18, SIZE),
    ],
    wave: (channel: number) => cosineWave(channel === 0 ? LEFT : RIGHT),
  },
  {
    name: "Fourier transform, mono",
    format: { channels: 1, isCosine: false },
    block: (left: readonly number[]) => spectrumBits(left, 18, SIZE),
    wave: (_channel: number) => fourierWave(LEFT, SIZE),
  },
  {
    name: "Fourier transform, stereo",
    format: { channels: 2, isCosine: false },
    block: (left: readonly number[]) => spectrumBits(left, 22, 2 * SIZE),
    wave: (channel: number) => (i: number) => fourierWave(LEFT, 2 * SIZE)(2 * i + channel),
  },
] as const;

for (const { name, format, block, wave } of KINDS) {
  test(`${name}: a block sounds as its spectrum says, and fades into the next`, () => {
    const silence = LEFT.map(() => 0);
    const blocks = [
      ...soundDecoder({ sampleRate: RATE, ...format })(packet(block(LEFT, RIGHT), block(silence, silence))),
    ];
    assert.equal(blocks.length, 2);
    const [length, fade] = [(SIZE * 15) / 16, SIZE / 16];
    for (let channel = 0; channel < format.channels; channel++) {
      const heard = blocks.flatMap((samples) => [...samples[channel]!]);
      assert.equal(heard.length, 2 * length);
      const shift = channel / 2;
      for (const [i, sample] of heard.entries()) {
        const share = i < length ? 1 : Math.max(0, 1 - (i - length + shift) / fade);
        const expected = share === 0 ? 0 : wave(channel)(i) * share;
        assert.ok(Math.abs(sample - expected) < 1e-6, `channel ${channel}, sample ${i}: ${sample}, not ${expected}`);
      }
    }
  });
}

test("a packet gives its whole blocks, and no more than a film can need", () => {
  const decoder = () => soundDecoder({ sampleRate: RATE, channels: 1, isCosine: false });
  const block = spectrumBits(LEFT, 18, SIZE);
  const heard: number[] = [];
  assert.throws(() => {
    for (const [samples] of decoder()(packet(block, block).subarray(0, -8))) heard.push(samples!.length);
  }, /truncated/);
  assert.deepEqual(heard, [480]);
  assert.throws(() => [...decoder()(packet(...new Array(1000).fill(block)))], /too much sound/);
});
