/** Compares two draw logs, such as this page's and one captured from the game's own renderer. */

import { type DrawRecord, drawPath } from "./drawlist.ts";

/** A line of a capture; one of an unknown kind has only its `op` and the whole line. */
export type CapturedDraw = Partial<DrawRecord> & { readonly op: string; readonly raw?: string };

export interface DrawListDiff {
  readonly paired: number;
  /** Pairs without a difference. */
  readonly identical: number;
  /** Records of the reference without a partner. */
  readonly missing: readonly CapturedDraw[];
  /** Records of the candidate without a partner. */
  readonly extra: readonly CapturedDraw[];
  readonly differing: readonly { readonly draw: string; readonly diff: string }[];
  /** Missing, extra and differing together. */
  readonly diffs: number;
}

export interface DiffOptions {
  /** Chooses the records of the reference whose colour shifts count too. */
  readonly colour?: (reference: CapturedDraw) => boolean;
}

const SHAPES: ReadonlySet<string> = new Set(["box", "boxalpha", "line", "rect", "fillrect", "diamond"]);
const CELS: ReadonlySet<string> = new Set(["cel", "celcolor"]);

/**
 * Reads a capture: one draw a line, such as `cel <path> frame=0 x=10 y=20 mode=5 hash=1a2b3c4d`. The page doesn't call
 * it.
 */
export function parseDrawListVector(text: string): CapturedDraw[] {
  return text
    .split("\n")
    .filter((line) => line !== "" && !line.startsWith("#"))
    .map(parseDraw);
}

function parseDraw(line: string): CapturedDraw {
  const [op = "", path = "", ...rest] = line.split(" ");
  const fields = new Map(rest.map((field) => field.split("=") as [name: string, value: string]));
  const number = (name: string) => Number(fields.get(name) ?? 0);
  if (SHAPES.has(op)) {
    const [x1 = 0, y1 = 0, x2 = 0, y2 = 0] = [path, ...rest].map(Number);
    return { op, path: `${x1},${y1},${x2},${y2}`, frame: number("color"), x: x1, y: y1, mode: number("mode"), hash: 0 };
  }
  if (!CELS.has(op)) return { op, raw: line };
  return {
    op,
    path: drawPath(path),
    frame: number("frame"),
    x: number("x"),
    y: number("y"),
    mode: number("mode"),
    extra: number("extra"),
    w: number("w"),
    h: number("h"),
    hash: Number.parseInt(fields.get("hash") ?? "", 16) >>> 0,
  };
}

/** What makes two records the same draw, wherever it landed. */
const identityOf = ({ op, path, frame, hash }: CapturedDraw): string => `${op} ${path} ${frame} ${hash ?? ""}`;

interface Pair {
  readonly reference: CapturedDraw;
  readonly candidate: CapturedDraw;
  readonly outOfOrder: boolean;
}

export function diffDrawLists(
  reference: readonly CapturedDraw[],
  candidate: readonly CapturedDraw[],
  { colour }: DiffOptions = {},
): DrawListDiff {
  const { pairs, unmatched, spare } = pairInOrder(reference, candidate);
  const missing: CapturedDraw[] = [];
  for (const record of unmatched) {
    const nearest = nearestMatch(record, spare);
    if (nearest === undefined) missing.push(record);
    else pairs.push({ reference: record, candidate: spare.splice(nearest, 1)[0]!, outOfOrder: true });
  }
  const differing = pairs
    .map((pair) => ({ draw: identityOf(pair.reference), diff: differences(pair, colour).join(", ") }))
    .filter(({ diff }) => diff !== "");
  return {
    paired: pairs.length,
    identical: pairs.length - differing.length,
    missing,
    extra: spare,
    differing,
    diffs: missing.length + spare.length + differing.length,
  };
}

/** The longest run of draws that both lists make in the same order, and what it leaves on either side. */
function pairInOrder(reference: readonly CapturedDraw[], candidate: readonly CapturedDraw[]) {
  const ours = reference.map(identityOf);
  const theirs = candidate.map(identityOf);
  const width = theirs.length + 1;
  // How many draws can still be paired from each place of the two lists on.
  const longest = new Uint16Array((ours.length + 1) * width);
  for (let i = ours.length - 1; i >= 0; i--) {
    for (let j = theirs.length - 1; j >= 0; j--) {
      const at = i * width + j;
      longest[at] =
        ours[i] === theirs[j] ? longest[at + width + 1]! + 1 : Math.max(longest[at + width]!, longest[at + 1]!);
    }
  }

  const pairs: Pair[] = [];
  const unmatched: CapturedDraw[] = [];
  const spare: CapturedDraw[] = [];
  let i = 0;
  let j = 0;
  while (i < ours.length && j < theirs.length) {
    const at = i * width + j;
    if (ours[i] === theirs[j])
      pairs.push({ reference: reference[i++]!, candidate: candidate[j++]!, outOfOrder: false });
    else if (longest[at + width]! >= longest[at + 1]!) unmatched.push(reference[i++]!);
    else spare.push(candidate[j++]!);
  }
  unmatched.push(...reference.slice(i));
  spare.push(...candidate.slice(j));
  return { pairs, unmatched, spare };
}

function offset({ reference, candidate }: Omit<Pair, "outOfOrder">): readonly [x: number, y: number] {
  return [(candidate.x ?? 0) - (reference.x ?? 0), (candidate.y ?? 0) - (reference.y ?? 0)];
}

/** The place in `spare` of the same draw that landed nearest. */
function nearestMatch(reference: CapturedDraw, spare: readonly CapturedDraw[]): number | undefined {
  const identity = identityOf(reference);
  let nearest: number | undefined;
  let least = Number.POSITIVE_INFINITY;
  spare.forEach((candidate, at) => {
    if (identityOf(candidate) !== identity) return;
    const [x, y] = offset({ reference, candidate });
    const distance = Math.abs(x) + Math.abs(y);
    if (distance < least) {
      least = distance;
      nearest = at;
    }
  });
  return nearest;
}

const signed = (value: number) => (value < 0 ? `${value}` : `+${value}`);

function differences(pair: Pair, colour: DiffOptions["colour"]): string[] {
  const { reference, candidate, outOfOrder } = pair;
  const found: string[] = [];
  if (outOfOrder) found.push("out of call order");
  const [x, y] = offset(pair);
  if (x !== 0 || y !== 0) {
    found.push(`at ${candidate.x},${candidate.y} not ${reference.x},${reference.y} (${signed(x)},${signed(y)})`);
  }
  if (candidate.mode !== reference.mode) found.push(`mode ${candidate.mode} not ${reference.mode}`);
  const shift = candidate.extra ?? 0;
  const wanted = reference.extra ?? 0;
  if (reference.op === "celcolor" && shift !== wanted && colour?.(reference)) {
    found.push(`colour ${shift} not ${wanted}`);
  }
  return found;
}
