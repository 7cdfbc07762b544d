/**
 * The pointer interface of every front-end screen. A press returns the control under it without acting; the release
 * acts when it lands on the same control. Points are canvas pixels.
 */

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
  controlAt(x: number, y: number, w: number, h: number): ControlToken | null;
  press(x: number, y: number, w: number, h: number): ControlToken | null;
  release(token: ControlToken, x: number, y: number, w: number, h: number): unknown;
  cancel(): void;
  hover?(x: number, y: number, w: number, h: number): unknown;
}
