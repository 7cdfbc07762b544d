/** Writes DS1 maps. */
import { byteWriter } from "./bytes.ts";

export interface Cell {
  readonly main: number;
  readonly sub: number;
}
export interface WallCell extends Cell {
  readonly orientation: number;
}

export interface MapObject {
  /** A unit type: 0 the hero's start, 1 a person or monster, 2 an object, 5 an exit. */
  readonly type: 0 | 1 | 2 | 5;
  /** The class, or the level an exit leads to. */
  readonly id: number;
  /** Subtiles from the map's corner. */
  readonly x: number;
  readonly y: number;
  /** 1: a monster is a champion, a chest is locked. */
  readonly flags?: number;
}

export interface MapPlan {
  readonly width: number;
  readonly height: number;
  readonly act0: number;
  /** Archive paths of the tile libraries, in the order of the level's type. */
  readonly libraries: readonly string[];
  /** Layers of `width × height` cells, row by row. */
  readonly walls: readonly (readonly (WallCell | undefined)[])[];
  readonly floors: readonly (readonly (Cell | undefined)[])[];
  readonly shadows: readonly (Cell | undefined)[];
  readonly objects: readonly MapObject[];
}

/** A map. */
export function writeDs1(plan: MapPlan): Uint8Array {
  const out = byteWriter().u32(18, plan.width - 1, plan.height - 1, plan.act0, 0, plan.libraries.length);
  plan.libraries.forEach((path) => out.text(path).u8(0));
  out.u32(plan.walls.length, plan.floors.length);
  const cell = (at: Cell | undefined) => (at ? 1 | (at.sub << 8) | (at.main << 20) : 0);
  for (const layer of plan.walls) {
    for (const wall of layer) out.u32(cell(wall));
    for (const wall of layer) out.u32(wall?.orientation ?? 0);
  }
  for (const layer of plan.floors) for (const floor of layer) out.u32(cell(floor));
  for (const shadow of plan.shadows) out.u32(cell(shadow));
  out.u32(plan.objects.length);
  for (const { type, id, x, y, flags } of plan.objects) out.u32(type, id, x, y, flags ?? 0);
  return out.u32(0).done();
}
