/** Writes planes of pictures for tests, from the values of their lists. */
import type { BitField } from "../../../lib/testing/bits.ts";
import type { PlaneLists } from "../lists.ts";

/** Bits written out by hand: "5:4 1:1" is 5 in four bits and 1 in one. */
export const fields = (text: string): readonly BitField[] =>
  text.split(" ").map((field) => field.split(":").map(Number) as unknown as BitField);

export interface PlaneValues extends Partial<Record<keyof PlaneLists, readonly number[]>> {
  /** Of all blocks, row by row. All other values are for the first row, and a list of means has one at most. */
  readonly kinds: readonly number[];
  /** What the blocks have besides. */
  readonly own?: readonly BitField[];
}

/** The 23 codes of the lists. In code 0 each symbol is written as it is, in 4 bits. */
export const PLAIN_CODES: readonly BitField[] = Array.from({ length: 23 }, () => [0, 4]);

const signed = (value: number, width: number): readonly BitField[] =>
  value === 0
    ? [[0, width]]
    : [
        [Math.abs(value), width],
        [Number(value < 0), 1],
      ];

/** Before the values stands whether they are all the same, which takes another form. */
const each = (values: readonly number[], write: (value: number) => readonly BitField[]): readonly BitField[] => [
  [0, 1],
  ...values.flatMap(write),
];
const symbols = (values: readonly number[]) => each(values, (value) => [[value, 4]]);
const offsets = (values: readonly number[]) => each(values, (value) => signed(value, 4));

export function planeBits(columns: number, rows: number, { own = [], ...values }: PlaneValues): readonly BitField[] {
  const { innerKinds = [], colours = [], masks = [], xOffsets = [], yOffsets = [] } = values;
  const { intraMeans = [], interMeans = [], lengths = [] } = values;
  const lists: readonly [values: readonly number[], most: number, bits: readonly BitField[]][] = [
    [values.kinds, columns, symbols(values.kinds)],
    [innerKinds, columns >> 1, symbols(innerKinds)],
    [
      colours,
      columns * 64,
      each(colours, (colour) => [
        [colour >> 4, 4],
        [colour & 15, 4],
      ]),
    ],
    [masks, columns * 8, masks.map((mask) => [mask, 8])],
    [xOffsets, columns, offsets(xOffsets)],
    [yOffsets, columns, offsets(yOffsets)],
    [intraMeans, columns, intraMeans.map((mean) => [mean, 11])],
    [interMeans, columns, interMeans.flatMap((mean) => signed(mean, 10))],
    [lengths, columns * 48, symbols(lengths)],
  ];
  const count = (length: number, most: number): BitField => [length, 32 - Math.clz32(most + 511)];
  const firstRow = lists.flatMap(([list, most, bits]) => [count(list.length, most), ...(list.length > 0 ? bits : [])]);
  // Lists that the first row has used up end there; the empty ones have ended before it.
  const usedUp = lists.slice(1).filter(([list]) => list.length > 0);
  const secondRow = rows > 1 ? usedUp.map(([, most]) => count(0, most)) : [];
  const bits = [...PLAIN_CODES, ...firstRow, ...own, ...secondRow];
  const size = bits.reduce((sum, [, width]) => sum + width, 0);
  return [...bits, [0, -size & 31]];
}
