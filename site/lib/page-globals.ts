/** The globals that the page's scripts share through `window`, and which script writes each. */

/** How the page was entered; written once by the entry script, never changed. */
export interface PageEntry {
  readonly retail: boolean;
  readonly player: boolean;
  /** The canvas fills the window; else it is the fixed 800 × 600 view that automation compares. */
  readonly fill: boolean;
  readonly parity: boolean;
  /** The page's query under automation, else "": no switch acts on a public visit. */
  readonly search: string;
  readonly test: boolean;
  readonly versionLabel: "retail" | "release";
  readonly assets: string;
  readonly asPlayer?: true;
}

/** How far the boot has come; each stage of the boot replaces the record. */
export interface BootState {
  /** The boot has ended: engine up, boot failure or capability screen. */
  readonly ready: boolean;
  readonly smoke: string | null;
  readonly error: string | null;
  readonly i32?: number;
  readonly streamfs?: unknown;
  readonly retail?: number;
  readonly byo?: boolean;
}

declare global {
  interface Window {
    __q9Entry: PageEntry;
    __q9?: BootState;
    /** The first frame that shows the game has been drawn. */
    __q9Shown?: boolean;
    /** The scale of the last view fitting. */
    __q9ViewScale?: number;
    /** Slow and late frames, oldest first. */
    __q9Hitches?: readonly unknown[];
  }
}
