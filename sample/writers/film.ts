/**
 * Writes films for the page's film decoder, in the few forms of its format that drawn pictures need.
 *
 * A film is a header, a table of where each frame begins, and the frames: the sound of one, then its
 * picture. A picture is three planes, brightness and the two of colour, in blocks of 8 × 8. A plane has
 * lists of values: the kind of each block, colours, patterns. A row of blocks takes what it needs from
 * each list, and a list that is used up is filled again before the next row.
 */
import { threshold } from "../art/palette.ts";
import { type BitWriter, bitWriter } from "./bits.ts";
import { byteWriter } from "./bytes.ts";
import { FILM_SOUND_KIND, SAMPLES_A_FRAME, writeFilmSound } from "./film-sound.ts";

/** A picture whose colour has half its width and height; all values from 16 to 240. */
export interface FilmPicture {
  readonly light: Uint8Array;
  readonly blue: Uint8Array;
  readonly red: Uint8Array;
}

interface Film {
  readonly width: number;
  readonly height: number;
  readonly pictures: readonly FilmPicture[];
  readonly sound: Float32Array;
}

/** Each picture stays for as long as its piece of sound. */
export const FILM_RATE = FILM_SOUND_KIND.rate / SAMPLES_A_FRAME;

const HEADER_SIZE = 56;
/** The first frame brings the sound of so many more, a quarter of a second: a late picture then leaves no gap in it. */
const SOUND_AHEAD = 6;

export function writeFilm({ width, height, pictures, sound }: Film): Uint8Array {
  const light = plane(width, height);
  const blue = plane(width >> 1, height >> 1);
  const red = plane(width >> 1, height >> 1);
  const frames = pictures.map((picture, i) => {
    const out = bitWriter();
    out.put(16, 0);
    out.put(16, 0);
    writePlane(out, light, picture.light);
    writePlane(out, red, picture.red);
    writePlane(out, blue, picture.blue);
    const soundFrom = i === 0 ? 0 : Math.min(i + SOUND_AHEAD, pictures.length);
    const heard = writeFilmSound(sound, soundFrom, Math.min(i + SOUND_AHEAD + 1, pictures.length));
    return byteWriter().u32(heard.length).append(heard).append(out.done()).done();
  });

  const starts = [HEADER_SIZE + 4 * (frames.length + 1)];
  for (const frame of frames) starts.push((starts.at(-1) as number) + frame.length);
  const size = starts.at(-1) as number;
  const out = byteWriter()
    .text("BIKi")
    .u32(size - 8, frames.length, Math.max(...frames.map((frame) => frame.length)), frames.length)
    .u32(width, height, FILM_SOUND_KIND.rate, SAMPLES_A_FRAME, 0)
    // One track of sound, and the most that a frame of it unpacks to.
    .u32(1, SAMPLES_A_FRAME * 2 * (SOUND_AHEAD + 1))
    .u16(FILM_SOUND_KIND.rate, FILM_SOUND_KIND.coding)
    .u32(0)
    .u32(...starts);
  for (const frame of frames) out.append(frame);
  return out.done();
}

const BLOCK = 8;
/** Kinds of blocks. */
const KEPT = 0;
const FILLED = 6;
const TWO_COLOURS = 8;
const PIXELS = 9;

/** Differences that nobody sees in a moving picture. */
const SAME = 2;
/** Up to this much between its darkest and lightest pixel, a block is two colours in a fine grid. */
const SOFT = 40;

interface Block {
  readonly kind: number;
  readonly colours: readonly number[];
  /** For each row of the block, the pixels that have the second colour. */
  readonly pattern: readonly number[];
}

/** One of the three planes of a film. */
interface Plane {
  readonly width: number;
  /** The places of the pixels of each block, row by row. */
  readonly blocks: readonly (readonly (readonly number[])[])[];
  /** The pixels that each block was last written from. */
  readonly written: Int16Array;
}

const plane = (width: number, height: number): Plane => ({
  width,
  blocks: Array.from({ length: Math.ceil(height / BLOCK) }, (_, row) =>
    Array.from({ length: Math.ceil(width / BLOCK) }, (_, column) => placesOf(width, height, column, row)),
  ),
  written: new Int16Array(width * height).fill(-1000),
});

/** The places of a block's pixels; at the picture's edge the last ones go on. */
function placesOf(width: number, height: number, column: number, row: number): number[] {
  const places: number[] = [];
  for (let y = row * BLOCK; y < (row + 1) * BLOCK; y++)
    for (let x = column * BLOCK; x < (column + 1) * BLOCK; x++)
      places.push(Math.min(y, height - 1) * width + Math.min(x, width - 1));
  return places;
}

const NOTHING_NEW: Block = { kind: KEPT, colours: [], pattern: [] };

function isKept({ written }: Plane, picture: Uint8Array, places: readonly number[]): boolean {
  for (const place of places)
    if (Math.abs((picture[place] as number) - (written[place] as number)) > SAME) return false;
  return true;
}

function blockOf(target: Plane, picture: Uint8Array, places: readonly number[]): Block {
  if (isKept(target, picture, places)) return NOTHING_NEW;

  const pixels = new Array<number>(places.length);
  let [low, high] = [255, 0];
  for (let i = 0; i < places.length; i++) {
    const pixel = picture[places[i]!]!;
    pixels[i] = pixel;
    target.written[places[i]!] = pixel;
    if (pixel < low) low = pixel;
    if (pixel > high) high = pixel;
  }
  if (high - low <= SAME) return { kind: FILLED, colours: [(low + high) >> 1], pattern: [] };

  const soft = high - low <= SOFT;
  const sharp = pixels.every((pixel) => Math.min(pixel - low, high - pixel) <= 3 * SAME);
  if (!soft && !sharp) return { kind: PIXELS, colours: pixels, pattern: [] };
  const pattern = new Array<number>(BLOCK).fill(0);
  pixels.forEach((pixel, i) => {
    const [x, y] = [i % BLOCK, Math.floor(i / BLOCK)];
    const limit = soft ? threshold(x, y) : 0.5;
    if (pixel - low > (high - low) * limit) pattern[y] = (pattern[y] as number) | (1 << x);
  });
  return { kind: TWO_COLOURS, colours: [low, high], pattern };
}

/**
 * What each row of blocks writes of a list. Nothing while values are left. An empty list is never
 * asked for again, so a row that needs nothing brings the values of the next row that does.
 */
function refills(rows: readonly (readonly number[])[]): (readonly number[] | undefined)[] {
  let waiting = false;
  let over = false;
  return rows.map((own, r) => {
    if (waiting || over) {
      if (own.length > 0) waiting = false;
      return undefined;
    }
    const next = rows.slice(r).find((values) => values.length > 0) ?? [];
    over = next.length === 0;
    waiting = !over && own.length === 0;
    return next;
  });
}

/** How many bits hold the length of a list that has at most so many values. */
const lengthBits = (most: number) => Math.floor(Math.log2(most + 511)) + 1;
/** The codes of a plane's lists; all at 0, values are written as they are. */
const PLAIN_CODES = 92;

function writePlane(out: BitWriter, target: Plane, picture: Uint8Array): void {
  const columns = Math.ceil(target.width / BLOCK);
  const rows = target.blocks.map((row) => row.map((places) => blockOf(target, picture, places)));
  const colours = refills(rows.map((row) => row.flatMap((block) => block.colours)));
  const patterns = refills(rows.map((row) => row.flatMap((block) => block.pattern)));

  for (let bits = 0; bits < PLAIN_CODES; bits += 4) out.put(4, 0);
  rows.forEach((row, r) => {
    const kinds = row.map((block) => block.kind);
    const alike = kinds.every((kind) => kind === kinds[0]);
    out.put(lengthBits(columns), columns);
    out.put(1, Number(alike));
    for (const kind of alike ? kinds.slice(0, 1) : kinds) out.put(4, kind);
    // Kinds within larger blocks.
    if (r === 0) out.put(lengthBits(columns >> 1), 0);

    const fresh = colours[r];
    if (fresh) {
      out.put(lengthBits(columns * BLOCK * BLOCK), fresh.length);
      if (fresh.length > 0) out.put(1, 0);
      for (const colour of fresh) {
        out.put(4, colour >> 4);
        out.put(4, colour & 15);
      }
    }
    const pattern = patterns[r];
    if (pattern) {
      out.put(lengthBits(columns * BLOCK), pattern.length);
      for (const pixels of pattern) out.put(8, pixels);
    }

    if (r > 0) return;
    // Movement across and down, two lists of averages, and runs.
    for (let list = 0; list < 4; list++) out.put(lengthBits(columns), 0);
    out.put(lengthBits(columns * 48), 0);
  });
  out.align();
}
