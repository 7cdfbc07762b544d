/**
 * A frame's thousands of tiles and its units as blocks of 32-bit words, which move to the worker without being copied.
 * The few small records beside them are copied by the message channel.
 */
import type { ObjectPresentation } from "../../engine/parsers/object-presentations.ts";
import type { SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { kindOfUnit } from "../../engine/parsers/session-world.ts";
import { createLightmap, type LightmapData, type SessionLightmap } from "../../world/terrain/light-map.ts";
import type { LevelTiles, PlacedTile } from "../../world/terrain/terrain-records.ts";

export interface FrameContent extends LevelTiles {
  readonly units: readonly SnapshotEntity[];
  readonly lightmap: SessionLightmap | null;
  readonly objects: readonly ObjectPresentation[];
}

/**
 * Record i starts at word `i * stride`, and `count` alone says how many records there are.
 */
interface Block {
  readonly buf: ArrayBuffer;
  readonly count: number;
  readonly stride: number;
}

/** The fields of a unit that fit no word. `i` is its place in the list, since ids are unique only within a type. */
type SideRecord = { readonly i: number } & Pick<SnapshotEntity, "animation" | "missile" | "overlay" | "stateOverlays">;

/** The tiles alone, which the worker takes in place of a whole frame. Only scripts send it so. */
export type TerrainPack = Block & Pick<LevelTiles, "files">;

export interface FramePack {
  readonly terrain: TerrainPack;
  /** `fbuf` holds each unit's precise position as two 64-bit floats. */
  readonly units: Block & { readonly fbuf: ArrayBuffer };
  /**
   * Holds a record just for the units that have a facing, in the order of the unit list, so it can
   * be shorter than that list.
   */
  readonly facings: Block;
  readonly lightmap: { readonly buf: ArrayBuffer; readonly bytes: ArrayBuffer } | null;
  readonly extra: readonly SideRecord[];
  readonly objects: readonly ObjectPresentation[];
}

/**
 * The fields that are read back as unsigned, whichever record they are in. A word keeps the low 32
 * bits, so 0xffffffff is stored as -1 and `>>> 0` restores it. A field that can exceed 0x7fffffff
 * comes back negative unless its name is here.
 */
const UNSIGNED: ReadonlySet<string> = new Set([
  ...["room", "layer", "ordinal", "flags", "librarySlot", "libraryIndex", "pop"],
  ...["id", "type", "mode", "flagsEx", "roomOrdinal"],
]);

/** Reads and writes a record's fields as consecutive words. An absent field is written as 0. */
const wordFields = <Name extends string>(...names: readonly Name[]) => ({
  write(words: Int32Array, at: number, record: { readonly [N in Name]?: number }): void {
    // Absent and 0 look the same afterwards, so a field for which the difference matters needs a
    // bit of its own.
    for (let i = 0; i < names.length; i++) words[at + i] = record[names[i]!] ?? 0;
  },
  read(words: Int32Array, at: number) {
    const record = {} as Record<Name, number>;
    for (const [i, name] of names.entries()) record[name] = UNSIGNED.has(name) ? words[at + i]! >>> 0 : words[at + i]!;
    return record;
  },
});

function packBlock<T>(
  records: readonly T[],
  stride: number,
  write: (words: Int32Array, at: number, record: T) => void,
) {
  const words = new Int32Array(records.length * stride);
  for (const [i, record] of records.entries()) write(words, i * stride, record);
  return { buf: words.buffer, count: records.length, stride };
}

/**
 * Calls `read` in ascending order, which the facings of units rely on. The view covers the whole
 * buffer, so a block may have a header before its records, as the light list does.
 */
function unpackBlock<T>({ buf, count, stride }: Block, read: (words: Int32Array, at: number, i: number) => T): T[] {
  const words = new Int32Array(buf);
  return Array.from({ length: count }, (_, i) => read(words, i * stride, i));
}

const TERRAIN_STRIDE = 26;
const TILE = wordFields(
  ...(["room", "layer", "ordinal", "orientation", "mainIndex", "subIndex", "frameIndex", "worldX", "worldY"] as const),
  ...(["screenX", "screenY", "width", "height", "flags", "librarySlot", "libraryIndex", "entryHint", "pop"] as const),
);
const COORD = wordFields("nIndex", "x0", "y0", "x1", "y1");
/**
 * The 18 fields of `TILE` fill words 0 to 17, and `coord` takes the five words 19 to 23. Adding a
 * field to `TILE` moves all of these and may need a larger stride.
 */
const TILE_WORD = { entry: 18, coord: 19, bits: 24 } as const;
/** The optional fields of a tile. Absent, null and false mean different things to the renderer. */
const TILE_BIT = { seam: 1, entry: 2, coord: 4, nullCoord: 8, showsPlayer: 16, hidesPlayer: 32 } as const;

const packTerrain = (tiles: readonly PlacedTile[]) =>
  packBlock(tiles, TERRAIN_STRIDE, (words, at, tile) => {
    const { seam, entry, coord, hidesPlayer } = tile;
    TILE.write(words, at, tile);
    words[at + TILE_WORD.entry] = entry ?? 0;
    if (coord) COORD.write(words, at + TILE_WORD.coord, coord);
    // A tile without a seam, with entry 0, a null coord and `hidesPlayer` false gets 2 | 8 | 16 =
    // 26. A seam that is false is not told apart from an absent one.
    let bits = seam ? TILE_BIT.seam : 0;
    if (entry !== undefined) bits |= TILE_BIT.entry;
    if (coord !== undefined) bits |= coord ? TILE_BIT.coord : TILE_BIT.nullCoord;
    if (hidesPlayer !== undefined) bits |= hidesPlayer ? TILE_BIT.hidesPlayer : TILE_BIT.showsPlayer;
    words[at + TILE_WORD.bits] = bits;
  });

const unpackTerrain = (block: Block) =>
  unpackBlock(block, (words, at) => {
    const tile: PlacedTile = TILE.read(words, at);
    const bits = words[at + TILE_WORD.bits]!;
    // Each optional field is assigned only when its bit is set, so a tile that lacked the key
    // lacks it again.
    if (bits & TILE_BIT.seam) tile.seam = true;
    if (bits & TILE_BIT.entry) tile.entry = words[at + TILE_WORD.entry]! >>> 0;
    if (bits & TILE_BIT.coord) tile.coord = COORD.read(words, at + TILE_WORD.coord);
    if (bits & TILE_BIT.nullCoord) tile.coord = null;
    if (bits & TILE_BIT.showsPlayer) tile.hidesPlayer = false;
    if (bits & TILE_BIT.hidesPlayer) tile.hidesPlayer = true;
    return tile;
  });

const UNIT_STRIDE = 12;
const UNIT = wordFields("id", "type", "classId", "mode", "x", "y", "flags", "flagsEx", "hp", "hpMax", "roomOrdinal");
const UNIT_BITS_WORD = 11;
/** A unit with `facing` owns the next record of the facing block. */
const UNIT_BIT = { precise: 1, facing: 2 } as const;
const FACING_STRIDE = 3;

/**
 * Direction 0 still counts as a facing. The unit's bit and the facing block must use this same
 * test, or later units would take the wrong records.
 */
const hasFacing = ({ direction }: SnapshotEntity) => direction !== undefined;

/**
 * The floats have a pair for every unit, zeros included, so unit i finds its own at 2 * i. A word
 * would cut off the fraction of a position such as 1.1.
 */
const packUnits = (units: readonly SnapshotEntity[]) => ({
  ...packBlock(units, UNIT_STRIDE, (words, at, unit) => {
    UNIT.write(words, at, unit);
    // `preciseX` decides for both coordinates: when it is null, both come back as null.
    words[at + UNIT_BITS_WORD] =
      (unit.preciseX === null ? 0 : UNIT_BIT.precise) | (hasFacing(unit) ? UNIT_BIT.facing : 0);
  }),
  fbuf: Float64Array.from(units.flatMap(({ preciseX, preciseY }) => [preciseX ?? 0, preciseY ?? 0])).buffer,
});

const packFacings = (units: readonly SnapshotEntity[]) =>
  packBlock(units.filter(hasFacing), FACING_STRIDE, (words, at, unit) => {
    const { id, direction = 0, lastHitClass = 0, typeFlags = 0, hasDynamicPath = false, superUniqueId = 0 } = unit;
    // Direction 8, hit class 3, type flags 5 and a dynamic path give 0x01050308. The masks keep a
    // value over 255 from spilling into its neighbour.
    const bytes = (direction & 255) | ((lastHitClass & 255) << 8) | ((typeFlags & 255) << 16) | (+hasDynamicPath << 24);
    words.set([id, bytes, superUniqueId], at);
  });

const unpackFacings = (block: Block) =>
  unpackBlock(block, (words, at) => {
    const bytes = words[at + 1]!;
    return {
      direction: bytes & 255,
      lastHitClass: (bytes >> 8) & 255,
      typeFlags: (bytes >> 16) & 255,
      hasDynamicPath: bytes >> 24 === 1,
      superUniqueId: words[at + 2]!,
    };
  });

const sideRecords = (units: readonly SnapshotEntity[]): SideRecord[] =>
  units.flatMap(({ animation, missile, overlay, stateOverlays }, i) => {
    // Most of the saving is here: a unit with none of the four sends no record, and the unpacking
    // side fills in null for its animation and missile.
    if (!animation && !missile && !overlay && !stateOverlays) return [];
    // Animation and missile are kept even when null, but the overlay keys are left out when empty,
    // so that they don't reappear as undefined.
    return { i, animation, missile, ...(overlay && { overlay }), ...(stateOverlays && { stateOverlays }) };
  });

function unpackUnits({ units, facings, extra }: FramePack): SnapshotEntity[] {
  const precise = new Float64Array(units.fbuf);
  // Facings carry no place in the unit list, so one iterator is shared by all units and moves on
  // just for those with the facing bit.
  const nextFacing = unpackFacings(facings).values();
  const sides = new Map(extra.map(({ i, ...side }) => [i, side]));
  return unpackBlock(units, (words, at, i) => {
    const { flagsEx: _, ...unit } = UNIT.read(words, at);
    const bits = words[at + UNIT_BITS_WORD]!;
    return {
      ...unit,
      ...kindOfUnit(unit.type),
      preciseX: bits & UNIT_BIT.precise ? precise[2 * i]! : null,
      preciseY: bits & UNIT_BIT.precise ? precise[2 * i + 1]! : null,
      ...(bits & UNIT_BIT.facing ? nextFacing.next().value : undefined),
      ...(sides.get(i) ?? { animation: null, missile: null }),
    };
  });
}

/**
 * The words before the list: the origin's x and y, the ambient light, the source count and the
 * number of list entries.
 */
const LIGHT_HEADER = 5;
/** Five signed values, then the source's guid. */
const LIGHT_LIST_STRIDE = 6;
const LIGHT_CELLS = 48 * 48;

/** The colours stay behind: the terrain is lit by intensity alone. */
function packLightmap({ origin, ambient, sources, list, cells, blocked }: LightmapData) {
  const words = Int32Array.from([...origin, ambient, sources, list.length, ...list.flat()]);
  // The cells take the first 2304 bytes and the blocked flags the next 2304.
  const bytes = new Uint8Array(2 * LIGHT_CELLS);
  bytes.set(cells);
  bytes.set(blocked, LIGHT_CELLS);
  return { buf: words.buffer, bytes: bytes.buffer };
}

function unpackLightmap({ buf, bytes }: NonNullable<FramePack["lightmap"]>): SessionLightmap {
  // Takes the header in the order in which it was packed. The defaults satisfy the type checker,
  // as a packed header has all five words.
  const [x = 0, y = 0, ambient = 0, sources = 0, count = 0] = new Int32Array(buf);
  const list = unpackBlock({ buf, count, stride: LIGHT_LIST_STRIDE }, (words, at) => {
    // `at` counts from the start of the list, so the header is added: the second entry begins at
    // word 5 + 6 = 11.
    const entry = [...words.subarray(LIGHT_HEADER + at, LIGHT_HEADER + at + LIGHT_LIST_STRIDE)];
    return entry.with(-1, entry.at(-1)! >>> 0);
  });
  // The two byte arrays are views of the halves of one buffer, and the colour fields get empty or
  // zero values because no colours were sent.
  return createLightmap({
    origin: [x, y],
    ambient,
    sources,
    list,
    cells: new Uint8Array(bytes, 0, LIGHT_CELLS),
    blocked: new Uint8Array(bytes, LIGHT_CELLS),
    colours: [],
    ambientColour: [0, 0, 0],
    cellColours: new Uint8Array(3 * LIGHT_CELLS),
  });
}

/**
 * The same unit list goes to three packers, and unpacking joins their results by position, so none
 * of them may see it sorted or filtered differently.
 */
export const packFrame = ({ tiles, files, units, lightmap, objects }: FrameContent): FramePack => ({
  terrain: { ...packTerrain(tiles), files },
  units: packUnits(units),
  facings: packFacings(units),
  lightmap: lightmap && packLightmap(lightmap),
  extra: sideRecords(units),
  objects,
});

export function unpackFrame(pack: FramePack | TerrainPack): FrameContent {
  // A terrain pack is itself the block and has no `terrain` key, which tells the two forms apart.
  // Its other parts come out empty.
  if (!("terrain" in pack)) {
    return { tiles: unpackTerrain(pack), files: pack.files, units: [], lightmap: null, objects: [] };
  }
  return {
    tiles: unpackTerrain(pack.terrain),
    files: pack.terrain.files,
    units: unpackUnits(pack),
    lightmap: pack.lightmap && unpackLightmap(pack.lightmap),
    objects: pack.objects,
  };
}

/** The buffers to move with a pack. The sender can't read them afterwards. */
export const frameTransferList = ({ terrain, units, facings, lightmap }: FramePack): ArrayBuffer[] => [
  terrain.buf,
  units.buf,
  units.fbuf,
  facings.buf,
  ...(lightmap ? [lightmap.buf, lightmap.bytes] : []),
];
