/** The page's own raindrops. They fall under one wind, land each on its own row, and stay put as the camera moves. */
import { createWeatherRandom } from "../../engine/weather-cycle.ts";

/** In canvas pixels, with a palette index. */
export interface RainLine {
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
  readonly colour: number;
}

interface Drop {
  /** A splash that sits still on its landing row. */
  readonly dot: boolean;
  readonly colour: number;
  /** Pixels a tick. */
  readonly vy: number;
  /** The canvas row on which it lands. */
  readonly land: number;
  /** The top end. */
  x: number;
  y: number;
  len: number;
  /** A dot's remaining ticks. */
  ttl: number;
  landed: boolean;
}

const LINE_COLOURS = [115, 115, 115, 27, 27, 22, 25, 185, 188, 192, 198, 200, 206, 231] as const;
/** Drops live this far beyond the left and right edges, so that the wind leaves no dry strip. */
const MARGIN = 100;
const MAX_CATCH_UP_TICKS = 5;

const windAt = (tick: number) => 0.33 * Math.sin(tick / 1500);
const round = (value: number) => Math.floor(value + 0.5);

export function createRainDrops() {
  const random = createWeatherRandom(0x2545f491);
  const drops: Drop[] = [];
  let w = 0;
  let h = 0;
  let last: { readonly tick: number; readonly camX: number; readonly camY: number } | null = null;

  /** A first drop starts anywhere on its way down, a later one above the top edge. */
  function spawn(first: boolean): Drop {
    const dot = random(4) === 0;
    const colour = LINE_COLOURS[random(LINE_COLOURS.length)]!;
    const vy = 15 + random(13);
    const len = dot ? 0 : 3 + random(8);
    const x = random(w + 2 * MARGIN) - MARGIN;
    const land = round(h * 0.2) + random(round(h * 0.75));
    const y = first ? random(land) : -len - random(vy);
    const ttl = 3 + random(4);
    return { dot, colour, vy, land, x, y: dot ? land : y, len, ttl, landed: false };
  }

  /** Moves a drop by one tick, and returns whether it lives on. */
  function step(drop: Drop, wind: number, scrollX: number, scrollY: number): boolean {
    drop.x -= scrollX;
    drop.y -= scrollY;
    if (drop.dot) return --drop.ttl >= 0;
    if (drop.landed) return false;
    drop.x += wind * drop.vy;
    drop.y += drop.vy;
    if (drop.y + drop.len >= drop.land) {
      drop.len = Math.max(0, drop.land - drop.y);
      drop.landed = drop.len === 0;
    }
    return drop.x >= -MARGIN && drop.x <= w + MARGIN;
  }

  return {
    /** Adds or removes drops; the others keep falling. */
    resize(width: number, height: number, count: number): void {
      w = width;
      h = height;
      if (drops.length > count) drops.length = count;
      while (drops.length < count) drops.push(spawn(true));
    },

    /** Brings the drops up to this tick. A lower tick than the last one starts a new clock. */
    advance(tick: number, camX: number, camY: number): void {
      if (tick === last?.tick) return;
      // After a journey they would all be out of the view, and some would fall for a minute before they are back in it.
      const hasJumped = last && (Math.abs(camX - last.camX) > w || Math.abs(camY - last.camY) > h);
      const from = last && !hasJumped ? last : { tick, camX, camY };
      last = { tick, camX, camY };
      const steps = Math.min(MAX_CATCH_UP_TICKS, tick - from.tick);
      const wind = windAt(tick);
      const scrollX = (camX - from.camX) / steps;
      const scrollY = (camY - from.camY) / steps;
      for (let n = 0; n < steps; n++) {
        for (let i = 0; i < drops.length; i++) if (!step(drops[i]!, wind, scrollX, scrollY)) drops[i] = spawn(false);
      }
    },

    lines(tick: number): RainLine[] {
      const wind = windAt(tick);
      return drops.map(({ x, y, len, colour }) => ({
        x0: round(x),
        y0: round(y),
        x1: round(x + wind * len),
        y1: round(y + len),
        colour,
      }));
    },
  };
}
