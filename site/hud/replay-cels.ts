/** Replays the engine's draw records: the engine chooses cel, frame and place, and the page holds the pictures. */
import { recordDc6 } from "../drawing/drawlist.ts";
import { DRAW_CEL, DRAW_CELEX, type EngineDrawRecord } from "../engine/records/hud.ts";
import type { Dc6Frame } from "../formats/dc6.ts";
import { clamp } from "../lib/numbers.ts";
import { FRAME_WIDTH } from "../panel-basics/hud-origin.ts";

export interface Cel {
  readonly image: HTMLCanvasElement;
  readonly dc6: Dc6Frame;
  readonly path: string;
  readonly frame: number;
}

/** The frames of each sheet, by the handle that the engine was given for it. */
export type CelTable = Readonly<Record<number, readonly Cel[]>>;

/** Where a cel was drawn, in frame pixels. */
export interface PlacedCel {
  readonly left: number;
  readonly top: number;
  readonly w: number;
  readonly h: number;
  readonly frame: number;
}

type Context = CanvasRenderingContext2D;

export function drawCel(ctx: Context, { image, dc6, path, frame }: Cel, left: number, top: number): PlacedCel {
  ctx.drawImage(image, left, top);
  recordDc6(path, frame, dc6, left, top);
  return { frame, left, top, w: image.width, h: image.height };
}

function drawLowestRows(ctx: Context, { image, dc6, path, frame }: Cel, left: number, top: number, wanted: number) {
  const { width, height } = image;
  const rows = clamp(wanted, 0, height);
  if (rows > 0) ctx.drawImage(image, 0, height - rows, width, rows, left, top + height - rows, width, rows);
  recordDc6(path, frame, dc6, left, top, { op: "celex", extra: rows });
}

const topOf = ({ image }: Cel, bottom: number) => bottom - image.height + 1;

/** Each orb moves outward by `edge`. A record without a picture is skipped. */
export function replayOrbs(ctx: Context, list: readonly EngineDrawRecord[], cels: CelTable, edge: number): void {
  for (const { rva, cell, frame, x, y, rows } of list) {
    const cel = cels[cell]?.[frame];
    if (!cel) continue;
    const left = x >= FRAME_WIDTH / 2 ? x + edge : x - edge;
    if (rva === DRAW_CELEX) drawLowestRows(ctx, cel, left, topOf(cel, y), rows);
    else if (rva === DRAW_CEL) drawCel(ctx, cel, left, topOf(cel, y));
  }
}

/** Draws the whole cels of the list, and returns their boxes. */
export const replayCels = (ctx: Context, list: readonly EngineDrawRecord[], cels: CelTable): PlacedCel[] =>
  list.flatMap(({ rva, cell, frame, x, y }) => {
    const cel = cels[cell]?.[frame];
    return cel && rva === DRAW_CEL ? [drawCel(ctx, cel, x, topOf(cel, y))] : [];
  });
