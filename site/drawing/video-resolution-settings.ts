/** The player's choice of the view's size, kept in the browser: one of two fixed sizes, or that of the window. */

export interface VideoResolution {
  readonly name: string;
  readonly width: number;
  readonly height: number;
}

const VIDEO_RESOLUTIONS: readonly [VideoResolution, VideoResolution] = Object.freeze([
  Object.freeze({ name: "640x480", width: 640, height: 480 }),
  Object.freeze({ name: "800x600", width: 800, height: 600 }),
]);

/** The choice after the fixed sizes: the view follows its window. It is the first one, and is never stored. */
export const WINDOW_SIZE = VIDEO_RESOLUTIONS.length;

export const VIDEO_RESOLUTION_STORAGE_KEY = "ashloom.video.resolution";

function stored(storage: Storage | null): number {
  try {
    const index: unknown = JSON.parse(storage?.getItem(VIDEO_RESOLUTION_STORAGE_KEY) ?? "null");
    return index === 0 || index === 1 ? index : WINDOW_SIZE;
  } catch {
    return WINDOW_SIZE;
  }
}

export function createVideoResolutionSettings({ storage }: { readonly storage: Storage | null }) {
  let index = stored(storage);
  return {
    /** Of `VIDEO_RESOLUTIONS`, or `WINDOW_SIZE`. */
    get index() {
      return index;
    },
    /** The fixed size; null while the view follows its window. */
    get mode(): VideoResolution | null {
      return VIDEO_RESOLUTIONS[index] ?? null;
    },
    set(next: number): void {
      if (next !== WINDOW_SIZE && !VIDEO_RESOLUTIONS[next])
        throw new RangeError(`invalid video resolution index ${next}`);
      index = next;
      try {
        if (index === WINDOW_SIZE) storage?.removeItem(VIDEO_RESOLUTION_STORAGE_KEY);
        else storage?.setItem(VIDEO_RESOLUTION_STORAGE_KEY, JSON.stringify(index));
      } catch {
        // A full or locked storage: the choice still holds for this page.
      }
    },
  };
}
