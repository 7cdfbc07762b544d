/** Draws missiles and overlay effects: each is a single DCC file, often blended with what lies under it. */
import { FIXED_PALETTES } from "../../drawing/act-art.ts";
import { clampAct } from "../../drawing/act-palette.ts";
import { DRAW_MODE } from "../../drawing/drawlist.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { type Dcc, decodeDcc } from "../../formats/dcc.ts";
import { createBoundedCache } from "../../lib/bounded-cache.ts";
import { orNull } from "../../lib/errors.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { dccDirection } from "./directions.ts";
import { createRasterCache, paintLayer } from "./rasters.ts";
import { decodedBytes } from "./sprite-files.ts";
import { spriteMetrics } from "./sprite-metrics.ts";
import { type Act, createActColours } from "./unit-colours.ts";

/** A row of the missile table; for an overlay the name of its file. */
type CelClass = number | string;

export interface MissileLook<Class extends CelClass = number> {
  readonly classId: Class;
  readonly direction?: number;
  /** Without one it follows `tick`. */
  readonly frame?: number | null;
  readonly tick?: number;
  /** The missile table's translucency. */
  readonly trans?: number | null;
  readonly act?: Act;
  readonly hovered?: boolean;
}

function missileTransDrawMode(trans: number | null, hovered = false): number {
  if (hovered) return DRAW_MODE.highlighted;
  if (trans === 1) return DRAW_MODE.add;
  return trans === 2 ? DRAW_MODE.multiply : DRAW_MODE.opaque;
}

/** Units of different types can have the same id. */
export const isHoveredMissile = (
  hovered: { readonly kind: string; readonly id?: number | null | undefined } | null | undefined,
  id: number,
): boolean => hovered?.kind === "missile" && hovered.id === id;

/** The art of a renderer that was given no `celFile`, which only scripts make. */
const MISSILE_CEL: Readonly<Record<CelClass, string>> = { 1: "Javelin" };

/** `celFile` returns the name of a class's file in the folder, or nothing if the class has no art. */
export function createMissileRenderer<Class extends CelClass = number>(
  read: ReadAsset,
  documentObject: CanvasSource,
  celFile: (classId: Class) => string | null | undefined = (classId) => MISSILE_CEL[classId],
  folder: "missiles" | "overlays" = "missiles",
) {
  const coloursOf = createActColours(read, FIXED_PALETTES.units);
  const cels = createBoundedCache<Dcc>({ byteSize: decodedBytes });
  const rasters = createRasterCache(documentObject);

  const loadCel = (name: string) =>
    orNull(() => getOrCreate(cels, name, () => decodeDcc(read(`data\\global\\${folder}\\${name}.dcc`))));

  return {
    /** Draws with the anchor at `x`, `y`. Returns null if there is no usable art. */
    draw(ctx: CanvasRenderingContext2D, x: number, y: number, look: MissileLook<Class>) {
      const {
        classId,
        direction = 0,
        frame: givenFrame = null,
        tick = 0,
        trans = null,
        act = 1,
        hovered = false,
      } = look;
      const name = celFile(classId);
      const cel = name && loadCel(name);
      if (!name || !cel) return null;
      const { directions, framesPerDirection: frames } = cel;
      const directionIndex = dccDirection(direction, directions);
      const position = Math.trunc(givenFrame ?? Math.max(0, tick));
      const frame = ((position % frames) + frames) % frames;
      const plane = cel.directionRecords[directionIndex]?.frames[frame];
      if (!plane) return null;

      const drawMode = missileTransDrawMode(trans, hovered);
      paintLayer({ ctx, x, y, colours: coloursOf(act), highlight: hovered }, plane, drawMode, rasters);
      const { opaque, pixelHash } = spriteMetrics(plane, plane.indexed, plane.opaque);
      return {
        classId,
        celFile: name,
        palette: `ACT${clampAct(act)}`,
        direction,
        directionIndex,
        directions,
        drawMode,
        frame,
        frames,
        framePrecise: givenFrame === null ? null : position,
        trans,
        width: plane.width,
        height: plane.height,
        opaque,
        pixelHash,
      };
    },
    get decoded() {
      return cels.size;
    },
    get rasters() {
      return rasters.size;
    },
  };
}

export type MissileRenderer<Class extends CelClass = number> = ReturnType<typeof createMissileRenderer<Class>>;
