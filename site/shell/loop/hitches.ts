/** Remembers every slow or late frame with what it did, to explain a stutter afterwards. */
import { perfEnabled, perfFrameTop } from "../../lib/frame-perf.ts";
import { MAX_CATCHUP_UPDATES, STEP } from "../../lib/game-clock.ts";

const HITCH_MS = 50;
const LONGEST_GAP_MS = 5000;
const MAX_RECORDS = 200;
const LOG_EVERY_MS = 5000;

interface DrawnFrame {
  readonly began: number;
  /** Time since the frame before it. */
  readonly gap: number;
  readonly updates: number;
  readonly ticks: number;
  readonly updateMs: number;
  readonly drawMs: number;
  readonly hidden: boolean;
  /** The stream cache's counters before the frame. */
  readonly reads: StreamReads | null;
}

interface StreamReads {
  readonly misses: number;
  readonly stallMs: number;
  readonly lastReadUrl: string;
  readonly recent: readonly (readonly [start: number, ms: number, name: string])[];
}

type Hitch = Readonly<Record<string, unknown>>;

const hitches: Hitch[] = [];
window.__q9Hitches = hitches;
let loggedAt = Number.NEGATIVE_INFINITY;
let held = 0;

export const streamReads = (): StreamReads | null =>
  typeof StreamFS === "undefined" ? null : (StreamFS.stats() as StreamReads);

export function noteFrame(frame: DrawnFrame): void {
  const { began, gap, updates, ticks, updateMs, drawMs, hidden, reads } = frame;
  const work = updateMs + drawMs;
  if (work < HITCH_MS && !(gap >= 2 * HITCH_MS && gap < LONGEST_GAP_MS)) return;
  // The browser delivered the frame late while its own work was small: a covered or power-saving page.
  const throttled = gap >= MAX_CATCHUP_UPDATES * STEP && work < gap / 2;
  const after = streamReads();
  const missed = reads && after && after.misses > reads.misses;
  note(
    {
      at: Math.round(began),
      work: Math.round(work),
      gap: Math.round(gap),
      updates,
      ticks,
      ...(throttled && { throttled, hidden }),
      updateMs: Math.round(updateMs),
      drawMs: Math.round(drawMs),
      ...(perfEnabled() && { passes: perfFrameTop() }),
      ...(missed && {
        misses: after.misses - reads.misses,
        stallMs: Math.round(after.stallMs - reads.stallMs),
        lastRead: after.lastReadUrl,
      }),
    },
    throttled || work >= 2 * HITCH_MS,
  );
}

function note(hitch: Hitch, worthLogging: boolean): void {
  hitches.push(hitch);
  if (hitches.length > MAX_RECORDS) hitches.shift();
  if (!worthLogging) return;
  // The console costs time itself.
  const now = performance.now();
  if (now - loggedAt < LOG_EVERY_MS) {
    held++;
    return;
  }
  console.warn("q9 hitch", JSON.stringify(held > 0 ? { ...hitch, held } : hitch));
  loggedAt = now;
  held = 0;
}

interface LongFrame extends PerformanceEntry {
  readonly renderStart?: number;
  readonly styleAndLayoutStart?: number;
  readonly blockingDuration?: number;
  readonly scripts?: readonly {
    readonly duration: number;
    readonly invoker?: string;
    readonly sourceFunctionName?: string;
    readonly sourceURL?: string;
    readonly sourceCharPosition?: number;
  }[];
}

/** Long frames that arise outside the frame loop: an input handler, a message, the collection of garbage. */
export function watchLongFrames(): void {
  try {
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries() as LongFrame[]) if (entry.duration >= 2 * HITCH_MS) noteLongFrame(entry);
    }).observe({ type: "long-animation-frame", buffered: true });
  } catch {
    // A browser without these reports still has the loop's own records.
  }
}

function noteLongFrame(entry: LongFrame): void {
  const end = entry.startTime + entry.duration;
  const scripts = entry.scripts ?? [];
  const reads = (streamReads()?.recent ?? []).filter(([start]) => start >= entry.startTime && start < end);
  note(
    {
      at: Math.round(entry.startTime),
      loaf: Math.round(entry.duration),
      script: Math.round(scripts.reduce((sum, script) => sum + script.duration, 0)),
      ...(entry.renderStart && { render: Math.round(end - entry.renderStart) }),
      ...(entry.styleAndLayoutStart && { layout: Math.round(end - entry.styleAndLayoutStart) }),
      blocking: Math.round(entry.blockingDuration ?? 0),
      scripts: scripts.slice(0, 3).map((script) => {
        const source = `${script.sourceURL?.split("/").at(-1) ?? ""}:${script.sourceCharPosition ?? 0}`;
        return `${script.invoker || "?"} ${Math.round(script.duration)}ms ${script.sourceFunctionName || "?"}@${source}`;
      }),
      ...(reads.length > 0 && {
        misses: reads.length,
        stallMs: reads.reduce((sum, [, ms]) => sum + ms, 0),
        reads: reads.slice(0, 3).map(([, ms, name]) => `${name} ${ms}ms`),
      }),
    },
    true,
  );
}
