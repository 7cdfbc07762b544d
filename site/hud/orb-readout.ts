/** The numbers over the life and the mana orb, shown while the orb is hovered or pinned. */
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import type { DrawTarget } from "../drawing/frame-canvas.ts";
import type { SessionSnapshot } from "../engine/parsers/session-snapshot.ts";
import { PLAYER_MODE } from "../engine/values.ts";
import type { Xy } from "../lib/scene.ts";
import { distanceTo, type Rect } from "../panel-basics/grid-cell.ts";
import { drawInFrame, viewScale } from "../panel-basics/hud-origin.ts";

const ORBS = ["life", "mana"] as const;
export type Orb = (typeof ORBS)[number];
export type OrbPins = Record<Orb, boolean>;

export interface OrbReadout {
  readonly orb: Orb;
  readonly text: string;
  readonly x: number;
  readonly y: number;
}

const FORMAT_STRING = { life: 4165, mana: 4166 } as const;
/** The text's centre from the nearer side of the canvas, and its bottom row from the bottom. */
const TEXT = { life: 65, mana: 80, bottom: 95 } as const;

/** In canvas pixels. */
function ring(orb: Orb, width: number, height: number): Rect {
  const scale = viewScale(width, height);
  const left = orb === "life" ? 30 * scale : width - 111 * scale;
  return { left, top: height - 75 * scale, width: 80 * scale, height: 60 * scale };
}

export const orbAt = (width: number, height: number, x: number, y: number): Orb | null =>
  ORBS.find((orb) => distanceTo(ring(orb, width, height), x, y) === 0) ?? null;

type Hero = Pick<SessionSnapshot, "player" | "mode">;

/** In whole points. A living hero never reads 0 life. */
function orbNumbers(orb: Orb, { player, mode }: Hero): [current: number, maximum: number] {
  if (orb === "mana") return [player.mana >> 8, player.manaMax >> 8];
  return [Math.max(player.hp >> 8, mode === PLAYER_MODE.DD ? 0 : 1), player.hpMax >> 8];
}

interface OrbReadoutOptions {
  readonly font: BitmapFont;
  readonly pointer: Xy;
  readonly pins: Readonly<OrbPins>;
  /** A text of the string tables. */
  line(index: number): string;
}

export function drawOrbReadouts({ ctx, w, h }: DrawTarget, hero: Hero, options: OrbReadoutOptions): OrbReadout[] {
  const { font, pointer, pins, line } = options;
  const hovered = orbAt(w, h, pointer.x, pointer.y);
  const scale = viewScale(w, h);
  return ORBS.filter((orb) => pins[orb] || orb === hovered).map((orb) => {
    const [current, maximum] = orbNumbers(orb, hero);
    const text = line(FORMAT_STRING[orb]).replace("%d", `${current}`).replace("%d", `${maximum}`);
    const centre = orb === "life" ? TEXT.life : w / scale - TEXT.mana;
    const [x, y] = [centre - (font.measure(text) >> 1), h / scale - TEXT.bottom];
    drawInFrame(ctx, { scale, x: 0, y: 0 }, () => font.drawAnchored(ctx, text, x, y));
    return { orb, text, x, y };
  });
}
