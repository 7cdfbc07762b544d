/** Writes COF files, the layouts of a figure's animations. */
import { byteWriter } from "./bytes.ts";

/** Places of a figure's layers, in the order of their numbers. */
export const COMPONENTS = ["HD", "TR", "LG", "RA", "LA", "RH", "LH", "SH", "S1", "S2", "S3"] as const;
export type Component = (typeof COMPONENTS)[number];

export interface LayoutLayer {
  readonly component: Component;
  readonly weaponClass: string;
  /** Drawn through a blend table of this effect; solid without one. */
  readonly effect?: number;
}

export interface Layout {
  readonly frames: number;
  readonly directions: number;
  /** 1/256 frames a tick of 1/25 s. */
  readonly speed: number;
  /** In drawing order, unless `order` says otherwise. */
  readonly layers: readonly LayoutLayer[];
  readonly order?: (direction: number, frame: number) => readonly Component[];
}

/** An animation layout. */
export function writeCof({ frames, directions, speed, layers, order }: Layout): Uint8Array {
  const out = byteWriter().u8(layers.length, frames, directions).zeros(21).u8(speed).zeros(3);
  const usual = layers.map(({ component }) => component);
  layers.forEach(({ component, weaponClass, effect }) => {
    out.u8(COMPONENTS.indexOf(component), 1, 1, effect === undefined ? 0 : 1, effect ?? 0);
    out.text(weaponClass.padEnd(4, "\0"));
  });
  out.zeros(frames);
  for (let direction = 0; direction < directions; direction++) {
    for (let frame = 0; frame < frames; frame++) {
      out.append((order?.(direction, frame) ?? usual).map((component) => COMPONENTS.indexOf(component)));
    }
  }
  return out.done();
}
