/**
 * One direction of a DCC animation: the headers of its frames, and their pixels by the engine's decoder
 * where it can, else by the page's own.
 */
import { i32, record, viewOf } from "../lib/record.ts";
import { Bits } from "./dcc-bits.ts";
import { type CellPlanes, cellCount, decodeDccCells } from "./dcc-cells.ts";
import { type DecoderEngine, engineWith } from "./engine-decoders.ts";

export interface DccFrameHeader {
  readonly variable0: number;
  readonly width: number;
  readonly height: number;
  readonly xOffset: number;
  /** The top row of a bottom-up frame, the bottom row of any other. */
  readonly yOffset: number;
  readonly optionalBytes: number;
  readonly codedBytes: number;
  readonly bottomUp: boolean;
  readonly optionalData?: Uint8Array;
}

export interface DccFrame extends DccFrameHeader, CellPlanes {}

export interface Extent {
  readonly minX: number;
  readonly minY: number;
  readonly maxX: number;
  readonly maxY: number;
}

interface DccDirectionHeader {
  /** Where the direction lies in the file. */
  readonly offset: number;
  readonly outSizeCoded: number;
  readonly compressionFlags: number;
  /** How many bits each field of a frame's header takes. */
  readonly widths: readonly number[];
  /** Around all frames, measured from the unit's anchor. */
  readonly box: Extent;
  readonly equalCellsBits: number;
  readonly pixelMaskBits: number;
  readonly encodingTypeBits: number;
  readonly rawPixelCodesBits: number;
  /** The palette indices that the direction uses, in ascending order. */
  readonly paletteEntries: readonly number[];
  /** The bit of the file where the cells' streams begin. */
  readonly bitstreamStart: number;
}

export interface DccDirection extends DccDirectionHeader {
  readonly frames: readonly DccFrame[];
  /** How many bits of pixel codes were used; only known after the page's own decoder. */
  readonly pixelCodeBits?: number;
}

const DCC_WIDTHS = [0, 1, 2, 4, 6, 8, 10, 12, 14, 16, 20, 24, 26, 28, 30, 32];

const HAS_RAW_PIXELS = 1;
const HAS_EQUAL_CELLS = 2;

/** The most pixels of any picture that is put together from frames. */
export const MAX_BOX_PIXELS = 2 ** 24;

export const frameTop = ({ bottomUp, yOffset, height }: Pick<DccFrameHeader, "bottomUp" | "yOffset" | "height">) =>
  bottomUp ? yOffset : yOffset - height + 1;

export function decodeDccDirection(
  bytes: Uint8Array,
  offset: number,
  directionEnd: number,
  framesPerDirection: number,
  index: number,
): DccDirection {
  const bits = Bits(bytes, offset * 8, directionEnd * 8);
  const label = `direction ${index}`;
  const outSizeCoded = bits.read(32, `${label} header`);
  const compressionFlags = bits.read(2, `${label} flags`);
  const widths = Array.from({ length: 7 }, (_, n) => DCC_WIDTHS[bits.read(4, `${label} width ${n}`)]!);
  const headers = readFrameHeaders(bits, widths, framesPerDirection, index);
  const box = boxAround(headers);
  const [width, height] = [box.maxX - box.minX, box.maxY - box.minY];
  if (width * height > MAX_BOX_PIXELS) {
    throw new RangeError(`DCC direction ${index} box ${width}x${height} is too large`);
  }

  const sizeIf = (flag: number, stream: string) =>
    compressionFlags & flag ? bits.read(20, `${label} ${stream} stream size`) : 0;
  const equalCellsBits = sizeIf(HAS_EQUAL_CELLS, "equal-cell");
  const pixelMaskBits = bits.read(20, `${label} pixel-mask stream size`);
  const encodingTypeBits = sizeIf(HAS_RAW_PIXELS, "encoding-type");
  const rawPixelCodesBits = sizeIf(HAS_RAW_PIXELS, "raw-pixel");
  const paletteEntries: number[] = [];
  for (let colour = 0; colour < 256; colour++) {
    if (bits.read(1, `${label} palette bitmap`)) paletteEntries.push(colour);
  }
  const bitstreamStart = bits.position;
  if (bitstreamStart + equalCellsBits + pixelMaskBits + encodingTypeBits + rawPixelCodesBits > bytes.length * 8) {
    throw new RangeError(`DCC direction ${index} substreams exceed file`);
  }

  const direction: DccDirectionHeader = {
    offset,
    outSizeCoded,
    compressionFlags,
    widths,
    box,
    equalCellsBits,
    pixelMaskBits,
    encodingTypeBits,
    rawPixelCodesBits,
    paletteEntries,
    bitstreamStart,
  };
  const enginePlanes = decodeByEngine(bytes, direction, headers, index);
  if (enginePlanes) return { ...direction, frames: withPlanes(headers, enginePlanes) };
  const { frames, pixelCodeBits } = decodeDccCells({
    ...direction,
    bytes,
    index,
    width,
    height,
    frames: headers.map((frame) => placeInBox(frame, box)),
    start: bitstreamStart,
    end: directionEnd * 8,
  });
  return { ...direction, frames: withPlanes(headers, frames), pixelCodeBits };
}

const withPlanes = (headers: readonly DccFrameHeader[], planes: readonly CellPlanes[]): DccFrame[] =>
  headers.map((header, f) => Object.assign(header, planes[f]!));

const placeInBox = (frame: DccFrameHeader, box: Extent) => ({
  x: frame.xOffset - box.minX,
  y: frameTop(frame) - box.minY,
  width: frame.width,
  height: frame.height,
});

function readFrameHeaders(bits: Bits, widths: readonly number[], count: number, index: number): DccFrameHeader[] {
  const [variable0Bits = 0, widthBits = 0, heightBits = 0, xBits = 0, yBits = 0, optionalBits = 0, codedBits = 0] =
    widths;
  const headers = Array.from({ length: count }, (_, f): DccFrameHeader => {
    const label = `direction ${index} frame ${f}`;
    const header = {
      variable0: bits.read(variable0Bits, `${label} variable0`),
      width: bits.read(widthBits, `${label} width`),
      height: bits.read(heightBits, `${label} height`),
      xOffset: bits.signed(xBits, `${label} x offset`),
      yOffset: bits.signed(yBits, `${label} y offset`),
      optionalBytes: bits.read(optionalBits, `${label} optional bytes`),
      codedBytes: bits.read(codedBits, `${label} coded bytes`),
      bottomUp: bits.read(1, `${label} orientation`) !== 0,
    };
    if (header.width === 0 || header.height === 0) {
      throw new RangeError(`invalid DCC ${label} dimensions ${header.width}x${header.height}`);
    }
    return header;
  });
  if (headers.every(({ optionalBytes }) => optionalBytes === 0)) return headers;

  bits.position = Math.ceil(bits.position / 8) * 8;
  return headers.map((header, f) => {
    if (header.optionalBytes === 0) return header;
    // Read one by one, so that a damaged length ends with the stream and not with the memory.
    const optionalData: number[] = [];
    while (optionalData.length < header.optionalBytes) {
      optionalData.push(bits.read(8, `direction ${index} frame ${f} optional data`));
    }
    return { ...header, optionalData: Uint8Array.from(optionalData) };
  });
}

function boxAround(frames: readonly DccFrameHeader[]): Extent {
  const tops = frames.map(frameTop);
  return {
    minX: Math.min(...frames.map((frame) => frame.xOffset)),
    minY: Math.min(...tops),
    maxX: Math.max(...frames.map((frame) => frame.xOffset + frame.width)),
    maxY: Math.max(...frames.map((frame, f) => tops[f]! + frame.height)),
  };
}

/** The engine decodes onto a canvas of its own, which holds no larger box. */
const ENGINE_CANVAS_PIXELS = 120000;

const ENGINE_FRAME = record(24, {
  width: i32(0),
  height: i32(4),
  xOffset: i32(8),
  yOffset: i32(12),
  bottomUp: i32(16),
  pixelsAt: i32(20),
});

/** The file that lies in engine memory, so that its next direction needs no copy. */
let resident: { readonly engine: DecoderEngine; readonly bytes: Uint8Array; readonly address: number } | null = null;

function makeResident(engine: DecoderEngine, bytes: Uint8Array): number {
  if (resident?.engine === engine && resident.bytes === bytes) return resident.address;
  const previous = resident;
  resident = null;
  previous?.engine.release(previous.address);
  const address = engine.alloc(bytes.length);
  engine.write(address, bytes);
  resident = { engine, bytes, address };
  return address;
}

/** Null when the engine has no such decoder or would not give the same pixels. */
function decodeByEngine(
  bytes: Uint8Array,
  { box, compressionFlags }: DccDirectionHeader,
  headers: readonly DccFrameHeader[],
  index: number,
): CellPlanes[] | null {
  const engine = engineWith("q9_dcc_decode_direction");
  if (engine === null || compressionFlags & HAS_RAW_PIXELS) return null;
  if ((box.maxX - box.minX) * (box.maxY - box.minY) > ENGINE_CANVAS_PIXELS) return null;
  const file = makeResident(engine, bytes);
  const count = engine.call("q9_dcc_decode_direction", BigInt(file), bytes.length, index);
  if (count !== headers.length) return null;

  const meta = viewOf(engine.copy(engine.address("q9_dcc_frame_meta"), count * ENGINE_FRAME.size));
  const frames = headers.map((_, f) => ENGINE_FRAME.read(meta, f * ENGINE_FRAME.size));
  const agrees = headers.every((header, f) => {
    const { width, height, xOffset, yOffset, bottomUp } = frames[f]!;
    return (
      width === header.width &&
      height === header.height &&
      xOffset === header.xOffset &&
      yOffset === header.yOffset &&
      (bottomUp !== 0) === header.bottomUp
    );
  });
  if (!agrees) return null;

  const pixels = engine.address("q9_dcc_pixels");
  return headers.map((header, f) => {
    const { x, y, width, height } = placeInBox(header, box);
    const indexed = engine.copy(pixels + frames[f]!.pixelsAt, width * height);
    return {
      cellsAcross: cellCount(width, x),
      cellsDown: cellCount(height, y),
      indexed,
      opaque: indexed.map((colour) => (colour === 0 ? 0 : 1)),
    };
  });
}
