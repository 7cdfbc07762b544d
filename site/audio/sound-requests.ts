/** What is asked of the game's sound player, and the log of the requests that scripts read. */
import type { Xy } from "../lib/scene.ts";

/** All fields are optional; a sound without any plays at the hero's position. */
export interface SoundPlayEvent {
  /** Attaches the sound to a unit: it is heard from there. */
  readonly unitType?: number;
  readonly unitId?: number;
  /** A place of its own, in subtiles, which it keeps. */
  readonly position?: Xy;
  /** Game ticks to wait before the start. */
  readonly delay?: number;
  /** The entry of the engine's list of sounds that began this one; it is told when the sound has ended. */
  readonly queueHandle?: number;
  /** The variant of its group that the list picked. */
  readonly variantRow?: number;
  /** Loops without a unit that could end it: the caller must stop it. */
  readonly held?: boolean;
  /** 0 to 255. */
  readonly level?: number;
  /** Used where the sound can't be placed. */
  readonly nativeSpatialGainByte?: number | null;
  readonly nativeSpatialPanCode?: number | null;

  // For the log alone.
  readonly kind?: string;
  readonly source?: string;
  readonly id?: number;
  readonly classId?: number;
  readonly missileId?: number;
  readonly baseRow?: number;
}

export type StopReason = "stop-inst" | "out-of-range" | "unit-freed" | "weather-ended";

type Writable<T> = { -readonly [K in keyof T]: T[K] };

/** The event and what became of it. Later changes show here too, also in the log. */
export interface SoundRequest extends Writable<SoundPlayEvent> {
  row: number | null;
  /** The name of the row that plays. */
  handle: string | null;
  path: string | null;
  started: boolean;
  error: string;
  /** Its row has no volume. */
  silent?: boolean;
  outOfRange?: boolean;
  /** Its file came too late for it to be heard. */
  late?: boolean;
  /** A loop that waits for the hero to come near. */
  parked?: boolean;
  /** Another of its group was playing. */
  deferred?: boolean;
  stopped?: StopReason;
  /** The engine's list has been told of the end. */
  released?: boolean;
  looping?: boolean;
  /** A looping row that plays once, since nothing would end it. */
  loopHeld?: boolean;
  clientOffset?: Xy | null;
  appliedSpatialGainByte?: number;
  appliedSpatialPanCode?: number;
  appliedSpatialPanLevel?: number;
  fadeInSeconds?: number;
  fadeOutSeconds?: number;
  durationSeconds?: number;
  /** Where a loop went on, in seconds. */
  resumedAt?: number;
}

export const newRequest = (event: SoundPlayEvent, row: number | null): SoundRequest => ({
  ...event,
  row,
  handle: null,
  path: null,
  started: false,
  error: "",
});

/** A row that is played elsewhere or not at all, recorded only for the log. */
export interface SoundNote {
  readonly row: number;
  readonly kind: string;
  readonly source: string;
  readonly rejected?: true;
  readonly held?: true;
}

type Entry = Readonly<SoundRequest> | SoundNote;

const DROPPED = Object.freeze({ dropped: true });
const MOST_ENTRIES = 512;

export function createSoundLog() {
  const entries: Entry[] = [];
  let dropped = 0;
  return {
    /** The latest ones, oldest first. */
    entries,
    add(entry: Entry): void {
      entries.push(entry);
      if (entries.length <= MOST_ENTRIES) return;
      entries.shift();
      dropped++;
    },
    /** A copy of every entry there ever was; of the oldest only their mark is left. */
    history: (): readonly (Entry | typeof DROPPED)[] => [
      ...new Array(dropped).fill(DROPPED),
      ...entries.map((entry) => ({ ...entry })),
    ],
  };
}
