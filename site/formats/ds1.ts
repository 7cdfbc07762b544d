/**
 * DS1 maps: towns and fixed rooms as grids of cells, each of which names a tile of the level's
 * libraries, with the objects, groups and walk paths that stand on them.
 */

import { viewOf } from "../lib/record.ts";
import { type BytesInput, bytesOf, requireRange } from "./input.ts";

export interface Ds1Cell {
  readonly raw: number;
  /** The bytes of the raw value, lowest first. */
  readonly prop1: number;
  readonly prop2: number;
  readonly prop3: number;
  readonly prop4: number;
  /** With the orientation, the tile that is meant. */
  readonly mainIndex: number;
  readonly subIndex: number;
  readonly orientation: number;
}

export interface Ds1Object {
  readonly type: number;
  readonly id: number;
  readonly x: number;
  readonly y: number;
  /**
   * 0 in files before version 6, which do not store it.
   */
  readonly flags: number;
}

export interface Ds1Group {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
  /**
   * Stored from version 13 on; 0 in earlier files.
   */
  readonly unknown: number;
}

export interface Ds1Path {
  readonly x: number;
  readonly y: number;
  /** The object that walks the path. */
  readonly objectIndex: number | null;
  /**
   * `action` is 1 in version 14, which has paths but stores no action.
   */
  readonly nodes: readonly { readonly x: number; readonly y: number; readonly action: number }[];
}

/** Layers hold one raw value a cell, row by row. */
export interface Ds1Map {
  readonly version: number;
  /**
   * One less than `width`, just as the file has it; the same holds for the height.
   */
  readonly storedWidth: number;
  readonly storedHeight: number;
  readonly width: number;
  readonly height: number;
  readonly act: number;
  readonly substitutionMethod: number;
  /** Tile libraries as the map's author had them on his disk. */
  readonly dependencies: readonly string[];
  readonly wallCount: number;
  readonly floorCount: number;
  readonly walls: readonly Uint32Array[];
  /**
   * Runs parallel to `walls`: entry i gives the orientations for the cells of wall layer i.
   */
  readonly orientations: readonly Uint32Array[];
  readonly floors: readonly Uint32Array[];
  readonly shadow: Uint32Array;
  /**
   * Null when the file has no such layer: from version 4 on it needs version 10 and substitution
   * method 1 or 2.
   */
  readonly tags: Uint32Array | null;
  readonly objects: readonly Ds1Object[];
  readonly groups: readonly Ds1Group[];
  readonly paths: readonly Ds1Path[];
  readonly bytesConsumed: number;
  readonly trailingBytes: number;
}

/**
 * The main index straddles two bytes: its low four bits are the top of `prop3`, its high two the
 * bottom of `prop4`. For 0x83f1c501 these are 0xf and 3, which make 0x3f. The orientation is not
 * part of the raw value and has to come from the layer beside the wall; without one it is 0.
 */
export function decodeDs1Cell(raw: number, orientation = 0): Ds1Cell {
  return {
    raw: raw >>> 0,
    prop1: raw & 0xff,
    prop2: (raw >>> 8) & 0xff,
    prop3: (raw >>> 16) & 0xff,
    prop4: raw >>> 24,
    mainIndex: (raw >>> 20) & 0x3f,
    subIndex: (raw >>> 8) & 0xff,
    orientation,
  };
}

const MAX_SIDE = 16384;
/**
 * Needed beside the side limit, since two sides of 16384 would allow 2 ** 28 cells, at four bytes
 * each in every layer.
 */
const MAX_CELLS = 2 ** 24;
const MAX_DEPENDENCIES = 4096;
const MAX_DEPENDENCY_BYTES = 4096;
const MAX_RECORDS = 2 ** 20;

/** Files before version 7 number the orientations differently. */
const LEGACY_ORIENTATION = [0, 1, 2, 1, 2, 3, 3, 5, 5, 6, 6, 7, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 20];

/**
 * Fields are read strictly in file order, and the version decides which exist. There is no index
 * to jump by, so one field too many or too few shifts everything behind it.
 */
export function decodeDs1(input: BytesInput): Ds1Map {
  const file = fieldReader(bytesOf(input, "DS1"));
  const version = file.i32("version");
  if (version < 1 || version > 18) throw new RangeError(`unsupported DS1 version ${version}`);
  const storedWidth = file.u32("width");
  const storedHeight = file.u32("height");
  const width = storedWidth + 1;
  const height = storedHeight + 1;
  // Checked before any layer is read, because the cell count sets the length of each layer.
  if (width > MAX_SIDE || height > MAX_SIDE || width * height > MAX_CELLS) {
    throw new RangeError(`invalid DS1 dimensions ${width}x${height}`);
  }

  const act = version >= 8 ? Math.min(file.u32("act"), 4) : 0;
  const substitutionMethod = version >= 10 ? file.i32("substitution method") : 0;
  const isSubstituted = substitutionMethod === 1 || substitutionMethod === 2;
  const dependencies = file.list(version >= 3, "dependency count", MAX_DEPENDENCIES, (i) => file.dependency(i));
  // These bytes lie between the dependencies and the layer counts; without the skip the wall count
  // would be read from them.
  if (version >= 9 && version <= 13) file.skip(8, "legacy header extension");
  const wallCount = version >= 4 ? file.count("wall layer count", 4) : 1;
  const floorCount = version >= 16 ? file.count("floor layer count", 2) : 1;
  if (wallCount === 0 || floorCount === 0) throw new RangeError("DS1 must contain wall and floor layers");

  const layers = readLayers(file, { version, cells: width * height, wallCount, floorCount, isTagged: isSubstituted });

  const objects = file.list(version >= 2, "object count", MAX_RECORDS, (i) => ({
    type: file.u32(`object ${i} type`),
    id: file.u32(`object ${i} id`),
    x: file.u32(`object ${i} x`),
    y: file.u32(`object ${i} y`),
    flags: version >= 6 ? file.u32(`object ${i} flags`) : 0,
  }));
  if (version >= 18 && isSubstituted) file.skip(4, "group header");
  const groups = file.list(version >= 12 && isSubstituted, "group count", MAX_RECORDS, (i) => ({
    x: file.u32(`group ${i} x`),
    y: file.u32(`group ${i} y`),
    width: file.u32(`group ${i} width`),
    height: file.u32(`group ${i} height`),
    unknown: version >= 13 ? file.u32(`group ${i} unknown`) : 0,
  }));
  // Where several objects share a place, the last one walks.
  const walkers = new Map(objects.map(({ x, y }, i) => [`${x},${y}`, i]));
  const paths = file.list(version >= 14, "path count", MAX_RECORDS, (i) => {
    // The node count stands before the path's own place, so it has to be read first.
    const nodeCount = file.count(`path ${i} node count`, MAX_RECORDS);
    const x = file.u32(`path ${i} x`);
    const y = file.u32(`path ${i} y`);
    const nodes = repeat(nodeCount, (n) => ({
      x: file.u32(`path ${i} node ${n} x`),
      y: file.u32(`path ${i} node ${n} y`),
      action: version >= 15 ? file.u32(`path ${i} node ${n} action`) : 1,
    }));
    return { x, y, objectIndex: walkers.get(`${x},${y}`) ?? null, nodes };
  });

  // Both are getters on the reader's current position, so they are taken only after the last field
  // has been read.
  const { position: bytesConsumed, rest } = file;
  // Up to four zero bytes may follow the last field; a longer rest or any other value is refused.
  if (rest.length > 4 || rest.some((byte) => byte !== 0)) {
    throw new RangeError(`unexpected DS1 trailing data (${rest.length} bytes)`);
  }
  return {
    version,
    storedWidth,
    storedHeight,
    width,
    height,
    act,
    substitutionMethod,
    dependencies,
    wallCount,
    floorCount,
    ...layers,
    objects,
    groups,
    paths,
    bytesConsumed,
    trailingBytes: rest.length,
  };
}

type Layers = Pick<Ds1Map, "walls" | "orientations" | "floors" | "shadow" | "tags">;

interface LayerCounts extends Pick<Ds1Map, "version" | "wallCount" | "floorCount"> {
  readonly cells: number;
  readonly isTagged: boolean;
}

/**
 * Reads the layers in the order of the file, which differs before version 4. The reads advance the
 * shared position, so reordering these statements would hand one layer's values to another.
 */
function readLayers(file: FieldReader, { version, cells, wallCount, floorCount, isTagged }: LayerCounts): Layers {
  const orientation = (layer: number): Uint32Array => {
    const stored = file.cells(cells, `orientation layer ${layer}`);
    if (version >= 7) return stored;
    // Maps old numbers through the table: 24 becomes 20, while 25 lies past its end and is
    // refused. The result is a new array.
    return stored.map((old) => {
      const value = LEGACY_ORIENTATION[old];
      if (value === undefined) throw new RangeError(`invalid DS1 legacy orientation ${old}`);
      return value;
    });
  };
  // These files store no layer counts: one wall, one floor, and the tag layer always present and
  // ahead of the shadow.
  if (version < 4) {
    const walls = [file.cells(cells, "wall layer 0")];
    const floors = [file.cells(cells, "floor layer 0")];
    const orientations = [orientation(0)];
    const tags = file.cells(cells, "tag layer");
    const shadow = file.cells(cells, "shadow layer");
    return { walls, orientations, floors, shadow, tags };
  }
  const walls: Uint32Array[] = [];
  const orientations: Uint32Array[] = [];
  // Each wall layer is followed at once by its orientations, so the two cannot be read in separate
  // loops.
  for (let layer = 0; layer < wallCount; layer++) {
    walls.push(file.cells(cells, `wall layer ${layer}`));
    orientations.push(orientation(layer));
  }
  const floors = repeat(floorCount, (layer) => file.cells(cells, `floor layer ${layer}`));
  const shadow = file.cells(cells, "shadow layer");
  // The tag layer is read while this object is built, which is still after the shadow, as the file
  // has it.
  return {
    walls,
    orientations,
    floors,
    shadow,
    tags: isTagged && version >= 10 ? file.cells(cells, "tag layer") : null,
  };
}

/** One after the other, so that a damaged count ends with the file and not with the memory. */
function repeat<T>(count: number, read: (i: number) => T): T[] {
  const items: T[] = [];
  while (items.length < count) items.push(read(items.length));
  return items;
}

type FieldReader = ReturnType<typeof fieldReader>;

/** Reads field after field; each is named for the message when the file ends before it. */
function fieldReader(bytes: Uint8Array) {
  const view = viewOf(bytes);
  let position = 0;
  // All reads move on through here or through `dependency`. The range is checked before the
  // position changes, and the returned value is where the field began.
  const skip = (length: number, what: string): number => {
    requireRange(bytes, position, length, `DS1 ${what}`);
    position += length;
    return position - length;
  };
  const u32 = (what: string) => view.getUint32(skip(4, what), true);
  // The limit is checked before the value is used, so an absurd count is refused without reading a
  // single item.
  const count = (what: string, most: number): number => {
    const value = u32(what);
    if (value > most) throw new RangeError(`invalid DS1 ${what} ${value}`);
    return value;
  };
  return {
    get position() {
      return position;
    },
    get rest() {
      return bytes.subarray(position);
    },
    skip,
    u32,
    i32: (what: string) => view.getInt32(skip(4, what), true),
    count,
    /** A count and as many items, in the versions that have them. */
    list: <T>(isPresent: boolean, what: string, most: number, read: (i: number) => T): T[] =>
      isPresent ? repeat(count(what, most), read) : [],
    // The bytes are copied first because a `Uint32Array` must start at a multiple of four in its
    // buffer, and dependency texts of any length can leave the position elsewhere. The copy also
    // keeps the layer apart from the input.
    cells(length: number, what: string): Uint32Array {
      const at = skip(length * 4, what);
      return new Uint32Array(new Uint8Array(bytes.subarray(at, position)).buffer);
    },
    dependency(i: number): string {
      // One byte more than the longest text, to leave room for its closing zero. Near the end of
      // the file `subarray` simply gives fewer bytes.
      const text = bytes.subarray(position, position + MAX_DEPENDENCY_BYTES + 1);
      const length = text.indexOf(0);
      if (length < 0) throw new RangeError(`unterminated DS1 dependency ${i}`);
      // Moves past the zero as well: a text of 14 bytes advances the position by 15.
      position += length + 1;
      try {
        // `fatal` makes malformed UTF-8 throw instead of yielding replacement characters, and the
        // `catch` turns that into this decoder's own error. `ignoreBOM` keeps a leading byte order
        // mark in the text.
        return new TextDecoder("utf-8", { fatal: true, ignoreBOM: true }).decode(text.subarray(0, length));
      } catch {
        throw new RangeError(`DS1 dependency ${i} is no valid text`);
      }
    },
  };
}
