/** Tells a screen that has just appeared where the pointer already is. */
import type { Point } from "../lib/scene.ts";

export interface HoverTarget {
  /** The screen itself: one that was built again is told anew. */
  readonly key: object;
  hover(x: number, y: number): void;
}

export function createFrontendHoverSync() {
  let last: Point | null = null;
  let told: object | null = null;
  return {
    move(x: number, y: number, current: HoverTarget | null): void {
      last = [x, y];
      told = current?.key ?? null;
      current?.hover(x, y);
    },
    /** Run at the start of every frame; true when a screen was told. */
    frame(current: HoverTarget | null): boolean {
      if ((current?.key ?? null) === told) return false;
      told = current?.key ?? null;
      if (!current || !last) return false;
      current.hover(last[0], last[1]);
      return true;
    },
    /** The page doesn't read it. */
    get at() {
      return last;
    },
  };
}
