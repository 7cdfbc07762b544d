/** What a terrain draw reports about itself, for the status line and for automation. */
import { SUBTILES_PER_TILE } from "./projection.ts";
import { type PlacedTile, TILE_LAYER } from "./terrain-records.ts";
import { identityOf, type TileResolution } from "./tile-art.ts";
import { isHidden, isPopped, type TerrainDrawEntry } from "./tile-placement.ts";

const MISSING_SAMPLES = 8;
const DRAWN_SAMPLES = 6;

const missingRecord = (tile: PlacedTile, { lib }: TileResolution) => ({
  slot: tile.librarySlot,
  orientation: tile.orientation,
  mainIndex: tile.mainIndex,
  subIndex: tile.subIndex,
  libraryIndex: tile.libraryIndex,
  inLibrary: lib.byIndex.length,
  variants: 0,
  reason: "identity not in this library",
});

/** Counts over the whole list, in view or not. */
function countTiles(tiles: readonly PlacedTile[], resolutions: readonly TileResolution[]) {
  const counts = {
    requested: 0,
    resolved: 0,
    noEntry: 0,
    empty: 0,
    hidden: 0,
    popHidden: 0,
    searched: 0,
    entryExact: 0,
    entryDiffers: 0,
    rarityAmbiguous: 0,
    missingSample: [] as ReturnType<typeof missingRecord>[],
  };
  tiles.forEach((tile, index) => {
    if (isHidden(tile) || isPopped(tile)) {
      counts[isHidden(tile) ? "hidden" : "popHidden"]++;
      return;
    }
    const resolution = resolutions[index]!;
    counts.requested++;
    if (resolution.dt1Tile) counts.resolved++;
    else if (++counts.noEntry <= MISSING_SAMPLES) counts.missingSample.push(missingRecord(tile, resolution));
    if (resolution.dt1Tile?.blockCount === 0) counts.empty++;
    if (resolution.searched) counts.searched++;
    if (resolution.entryExact) counts.entryExact++;
    if (resolution.entryDiffers) counts.entryDiffers++;
    if (resolution.rarityAmbiguous) counts.rarityAmbiguous++;
  });
  // Art is looked up by identity, so a tile has none exactly when no library holds it, and never a wrong one.
  return { missing: counts.noEntry, entryTiles: counts.resolved, wrongIdentity: 0, ...counts };
}

const drawnRecord = ({ tile, dt1Tile, x, y }: TerrainDrawEntry) => ({
  x,
  y,
  w: dt1Tile.box.width,
  h: dt1Tile.box.height,
  want: identityOf(tile),
  got: identityOf(dt1Tile),
});

function blitRecord(entry: TerrainDrawEntry) {
  const { tile, dt1Tile, file } = entry;
  return {
    ...drawnRecord(entry),
    file,
    variant: tile.libraryIndex,
    rarity: dt1Tile.rarity,
    a: tile.worldX * SUBTILES_PER_TILE,
    b: tile.worldY * SUBTILES_PER_TILE,
    wall: tile.layer !== TILE_LAYER.floors,
    seam: tile.seam === true,
    flag8000: (tile.flags & 0x8000) !== 0,
    tflags: tile.flags,
    o: tile.orientation,
    room: tile.room,
    layer: tile.layer,
  };
}

interface Drawn {
  readonly floors: readonly TerrainDrawEntry[];
  /** Every entry that is no floor. */
  readonly walls: readonly TerrainDrawEntry[];
  /** Tiles painted. */
  readonly drawn: number;
  readonly sprites: number;
}

export type TerrainDrawStats = Readonly<ReturnType<typeof terrainStats>>;

export function terrainStats(
  tiles: readonly PlacedTile[],
  resolutions: readonly TileResolution[],
  { floors, walls, drawn, sprites }: Drawn,
) {
  const entries = floors.concat(walls);
  return {
    drawn,
    floors: floors.length,
    walls: walls.length,
    sprites,
    seam: entries.filter(({ tile }) => tile.seam).length,
    // Built only when automation reads them.
    get drawnSample() {
      return floors.slice(0, DRAWN_SAMPLES).map(drawnRecord);
    },
    get blits() {
      return entries.map(blitRecord);
    },
    get ambiguous() {
      return tiles.filter((tile, i) => !isHidden(tile) && !isPopped(tile) && resolutions[i]!.otherMatches() > 1).length;
    },
    ...countTiles(tiles, resolutions),
  };
}
