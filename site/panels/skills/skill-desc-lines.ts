/** Turns a line of a skill's description, as the engine computes it, into text. */
import type { SkillDescLine } from "../../engine/records/skills.ts";
import { TICKS_PER_SECOND } from "../../lib/game-tick.ts";

/** String indices of the unit words. */
const DESC_KEY = Object.freeze({ seconds: 4268, percent: 4275, yards: 4278, yard: 4288 });
/** The string index that stands for no text, beside 0. */
const NO_TEXT = 0x1506;

export interface DescContext {
  line(index: number): string;
  /** The skill level that is described. */
  readonly level: number;
}

/** A line's two texts and two values. */
interface Parts extends DescContext {
  readonly a: string;
  readonly b: string;
  readonly n: number;
  readonly m: number;
}

/** Returns "" for a line that shows nothing. */
type Format = (parts: Parts) => string;

const signed = (n: number) => (n >= 0 ? `+${n}` : String(n));
const range = (n: number, m: number) => (n === m ? String(n) : `${n}-${m}`);

const seconds = (ticks: number) => String(Math.trunc((ticks * 10) / TICKS_PER_SECOND) / 10);

function yards(tenths: number, line: DescContext["line"]): string {
  const whole = Math.max(1, Math.trunc(tenths / 10));
  const text = tenths % 10 === 0 ? String(whole) : `${whole}.${Math.abs(tenths % 10)}`;
  return text + line(text === "1" ? DESC_KEY.yard : DESC_KEY.yards);
}

/** A value in 1/256 points, with one decimal unless it is whole. */
function fixedPoint(value: number): string {
  const whole = Math.floor(value / 256);
  return value % 256 === 0 ? String(whole) : `${whole}.${Math.trunc(((value & 255) * 10) / 256)}`;
}

const MOST_MANA_WITH_DECIMAL = 25 * 256;
export const formatManaCost = (cost: number): string =>
  cost > MOST_MANA_WITH_DECIMAL ? String(Math.floor(cost / 256)) : fixedPoint(cost);

const unlessZero =
  (format: Format): Format =>
  (parts) =>
    parts.n === 0 ? "" : format(parts);

const duration: Format = ({ a, n, line }) => (seconds(n) === "0" ? "" : a + seconds(n) + line(DESC_KEY.seconds));
const rangeWithUnit: Format = ({ a, b, n, m }) => a + range(n, m) + b;
const plainRange: Format = ({ a, n, m }) => a + range(n, m);
const template: Format = ({ a, n }) => a.replace("%d", String(n)).replaceAll("%%", "%");

/** By the line's type. */
const FORMATS: Readonly<Record<number, Format>> = {
  2: unlessZero(({ a, b, n }) => a + signed(n) + b),
  3: unlessZero(({ a, b, n }) => a + n + b),
  4: unlessZero(({ a, n }) => a + signed(n)),
  5: unlessZero(({ a, n }) => a + n),
  6: unlessZero(({ a, n }) => signed(n) + a),
  7: unlessZero(({ a, n }) => n + a),
  12: duration,
  16: ({ a, n, m, line }) => {
    const span = `${seconds(n)}-${seconds(m)}`;
    return span === "0-0" ? "" : a + span + line(DESC_KEY.seconds);
  },
  17: rangeWithUnit,
  19: unlessZero(({ a, n, line }) => a + yards(Math.trunc((n * 20) / 3), line)),
  31: duration,
  32: unlessZero(({ a, b, n, line }) => a + b + signed(n) + line(DESC_KEY.percent)),
  33: ({ a, b, level }) => (level < 2 ? "" : a + b),
  35: ({ a, n, m }) => `${a}${n}-${m}`,
  36: unlessZero(({ a, b, n }) => n + (n === 1 ? a : b)),
  37: unlessZero(({ a, n, line }) => a + yards(Math.trunc((n * 10) / 3), line)),
  38: rangeWithUnit,
  47: plainRange,
  51: template,
  52: ({ a, b, n, m }) => {
    if (n !== m) return `${a}+${range(n, m)}${b}`;
    return n === 0 ? "" : a + n + b;
  },
  57: (parts) => duration(/^\d+$/.test(seconds(parts.n)) ? { ...parts, a: `${parts.a}+` } : parts),
  59: plainRange,
  61: ({ a, b, n }) => a + fixedPoint(n) + b,
  66: template,
  70: unlessZero(({ a, b, n }) => a + b + signed(n)),
  72: ({ a, n, m }) => `${signed(n)}/${m} ${a}`,
  73: ({ a, n, m }) => `${n}/${m} ${a}`,
};

/** Returns "" for a line that shows nothing, and undefined for a type that has no text here. */
export function formatDescLine({ type, a, b, calcA, calcB }: SkillDescLine, { line, level }: DescContext) {
  const text = (index: number) => (index === 0 || index === NO_TEXT ? "" : line(index));
  return FORMATS[type]?.({ a: text(a), b: text(b), n: calcA, m: calcB, line, level });
}
