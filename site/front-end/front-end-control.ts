/**
 * The pointer interface of every front-end screen. A press returns the control under it without acting; the release
 * acts when it lands on the same control. Points are canvas pixels.
 */
import type { CanvasPoint } from "../lib/scene.ts";

/** Names a control; only its identity counts. */
export type ControlToken = string | number;

/** The names of controls that may take each other's places. A row that is scrolled keeps its place. */
export type ControlPlaces = readonly (readonly [control: ControlToken, place: string])[];

export interface FrontEndControl {
  /** Another value whenever the controls come to mean something else by themselves, such as under a popup. */
  page(): unknown;
  /** The rows that come, go and move while the rest stays. */
  places?(): ControlPlaces;
  /** Names the control at the point without pressing it, by what it would do now; null beside all controls. */
  controlAt(...at: CanvasPoint): ControlToken | null;
  press(...at: CanvasPoint): ControlToken | null;
  release(token: ControlToken, ...at: CanvasPoint): unknown;
  cancel(): void;
  hover?(...at: CanvasPoint): unknown;
}
