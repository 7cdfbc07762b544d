/** A spoken text: its lines, and how fast they scroll. */

const SPEECH_RATE_FALLBACK = 8;
const SPEECH_LINE_UNITS = 100;
const SPEECH_TICK_DIVISOR = 4;
/** Of a longer time between two draws only this much counts: the tab was hidden, and nobody could read. */
const LONGEST_FRAME_MS = 1000;
/** The clock's offsets are in 1/1024 pixel. */
export const SPEECH_FIXED_ONE = 1024;

export interface SpeechText {
  readonly rate: number;
  readonly spoken: string;
  readonly hasHeader: boolean;
}

/** A text's first line is its scroll rate. */
export function parseSpeechHeader(text: string): SpeechText {
  const end = text.indexOf("\n");
  if (end < 0) return { rate: SPEECH_RATE_FALLBACK, spoken: text, hasHeader: false };
  const header = text.slice(0, end);
  const rate = /\P{ASCII}/u.test(header) ? SPEECH_RATE_FALLBACK : Number.parseInt(header, 10) & 0xffff;
  return { rate, spoken: text.slice(end + 1), hasHeader: true };
}

export function splitSpeechLines(spoken: string): string[] {
  const lines: string[] = [];
  for (let at = 0; at < spoken.length; ) {
    const [line = ""] = spoken.slice(at, at + SPEECH_LINE_UNITS).split("\n", 1);
    lines.push(line || " ");
    at += Math.min(line.length + 1, SPEECH_LINE_UNITS);
  }
  return lines;
}

/** The scroll offset after this many milliseconds, in 32 bits. */
const speechOffsetFixed = (rate: number, elapsedMs: number): number =>
  Math.imul(Math.floor(Math.max(0, Math.floor(elapsedMs)) / SPEECH_TICK_DIVISOR), rate & 0xffff) >>> 0;

/**
 * Returns a function from a draw's time, in whole milliseconds, to the scroll offset. On a coarse clock several draws
 * have the same time; the first such run teaches it a step by which later runs keep moving.
 */
export function createSpeechClock(rate: number): (now: number) => number {
  let start: number | undefined;
  let last = 0;
  let repeats = 0;
  let step = 0;
  let extra = 0;
  return (now) => {
    if (start === undefined) start = now;
    else if (now !== last) {
      const passed = Math.min(now - last, LONGEST_FRAME_MS);
      start += now - last - passed;
      if (step === 0 && repeats > 0) step = Math.floor(passed / repeats);
      extra = 0;
    } else if (step === 0) repeats++;
    else extra += step;
    last = now;
    return extra * rate + speechOffsetFixed(rate, now - start);
  };
}
