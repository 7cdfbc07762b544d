/** What the login screen and the lobby both offer to the shell and to their input layer. */
import type { CanvasPoint, TargetMap } from "../../lib/scene.ts";
import type { FrontEndControl } from "../front-end-control.ts";

/** Returns a text of the string tables; "" when there is none. */
export type StringTable = (index: number) => string;

/** Points are canvas pixels, followed by the canvas's size. */
export interface OnlineScreen extends Required<FrontEndControl> {
  draw(out: CanvasRenderingContext2D, w: number, h: number): void;
  /** Does nothing: these screens move by the wall clock. */
  step(): void;
  /** Holds the clock at a time; null lets it run again. */
  pinClock(ms: number | null): void;
  targets(w: number, h: number): TargetMap;
  /** Returns true when the key was taken. */
  typeKey(code: string, key: string): boolean;
  escape(): void;
  /** The text of the box that has the focus; null when no box takes text. */
  editedText(): string | null;
  /** Lends the box a text that isn't typed to its end; null gives it back its own. */
  preview(text: string | null): void;
  /** Whether that box holds a password. */
  isSecret(): boolean;
  isTextBoxAt(...at: CanvasPoint): boolean;
  /** Begins to drag the scrollbar at the point, and returns the function that moves its thumb to a new y. */
  grabScrollbar(...at: CanvasPoint): ((y: number) => void) | null;
  /** Scrolls the list at the point; returns true when it moved. */
  scrollAt(rows: number, ...at: CanvasPoint): boolean;
}
