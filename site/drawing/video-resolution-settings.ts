/** The player's choice of a fixed resolution, kept in the browser. Until there is one the view follows its box. */

export interface VideoResolution {
  readonly name: string;
  readonly width: number;
  readonly height: number;
}

export const VIDEO_RESOLUTIONS: readonly [VideoResolution, VideoResolution] = Object.freeze([
  Object.freeze({ name: "640x480", width: 640, height: 480 }),
  Object.freeze({ name: "800x600", width: 800, height: 600 }),
]);

export const VIDEO_RESOLUTION_STORAGE_KEY = "ashloom.video.resolution";

export interface VideoResolutionSettings {
  readonly index: number;
  /** A choice was made, now or on an earlier visit. */
  readonly selected: boolean;
  readonly mode: VideoResolution;
  set(index: number): VideoResolution;
}

const isIndex = (value: unknown): value is 0 | 1 => value === 0 || value === 1;

function stored(storage: Storage | null): 0 | 1 | null {
  try {
    const index: unknown = JSON.parse(storage?.getItem(VIDEO_RESOLUTION_STORAGE_KEY) ?? "null");
    return isIndex(index) ? index : null;
  } catch {
    return null;
  }
}

export function createVideoResolutionSettings({
  storage,
}: {
  readonly storage: Storage | null;
}): VideoResolutionSettings {
  const before = stored(storage);
  let index: 0 | 1 = before ?? 1;
  let selected = before !== null;
  return {
    get index() {
      return index;
    },
    get selected() {
      return selected;
    },
    get mode() {
      return VIDEO_RESOLUTIONS[index];
    },
    set(next) {
      if (!isIndex(next)) throw new RangeError(`invalid video resolution index ${next}`);
      index = next;
      selected = true;
      try {
        storage?.setItem(VIDEO_RESOLUTION_STORAGE_KEY, JSON.stringify(index));
      } catch {
        // A full or locked storage: the choice still holds for this page.
      }
      return VIDEO_RESOLUTIONS[index];
    },
  };
}
