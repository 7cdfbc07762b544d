/** Light on film: soft glows, sparks, and iron that cools. */
import type { SKRSContext2D } from "@napi-rs/canvas";
import { clamped } from "../art/easing.ts";
import { random } from "../art/noise.ts";
import { along, type Rgb } from "../art/palette.ts";

const HEATS: readonly Rgb[] = [
  [0, 0, 0],
  [84, 10, 2],
  [196, 44, 6],
  [255, 128, 28],
  [255, 214, 120],
  [255, 250, 226],
];

/** The colour of iron from cold (0) to white-hot (1). */
export function hot(heat: number, strength = 1): string {
  const [r, g, b] = along(HEATS, heat).map(Math.round);
  return `rgba(${r}, ${g}, ${b}, ${clamped(strength)})`;
}

/**
 * Adds a round light to what is there. A radius below 0 would make the gradient throw, so callers
 * may pass sizes that shrink to nothing.
 */
export function glow(context: SKRSContext2D, x: number, y: number, radius: number, heat: number, strength = 1): void {
  if (strength <= 0.01 || radius <= 0) return;
  const light = context.createRadialGradient(x, y, 0, x, y, radius);
  light.addColorStop(0, hot(heat, strength));
  light.addColorStop(0.25, hot(heat * 0.75, strength * 0.45));
  // Fully transparent at the rim, so the square that is filled doesn't show.
  light.addColorStop(1, hot(heat * 0.4, 0));
  context.save();
  context.globalCompositeOperation = "lighter";
  context.fillStyle = light;
  context.fillRect(x - radius, y - radius, 2 * radius, 2 * radius);
  context.restore();
}

interface Burst {
  readonly at: number;
  readonly count: number;
  readonly seed: number;
  readonly speed: number;
  /** Where the sparks may start. */
  readonly from: (next: () => number) => readonly [number, number];
}

/** Sparks that fly up and fall, each a short line along its way. */
export function sparks(context: SKRSContext2D, time: number, { at, count, seed, speed, from }: Burst): void {
  const age = time - at;
  // The longest life is 1.25 seconds, so nothing is cut short here.
  if (age < 0 || age > 1.6) return;
  // The same seed for each picture gives every spark the same start, angle and force; only its age
  // changes. Nothing has to be kept between pictures.
  const next = random(seed);
  context.save();
  context.globalCompositeOperation = "lighter";
  context.lineCap = "round";
  for (let i = 0; i < count; i++) {
    const [x, y] = from(next);
    // Straight up, give or take 1.3 radians; y grows downwards.
    const angle = -Math.PI / 2 + (next() - 0.5) * 2.6;
    const force = speed * (0.3 + next() ** 2);
    const life = 0.35 + next() * 0.9;
    const size = 1 + next() * 1.6;
    // Only after all its numbers are drawn: leaving earlier would hand them to the next spark, and
    // the rest would jump.
    if (age > life) continue;
    const [vx, vy] = [Math.cos(angle) * force, Math.sin(angle) * force];
    // The sideways way slows down, while the 260 pulls the spark back to the ground.
    const place = (t: number) => [x + vx * t * (1 - 0.25 * t), y + vy * t + 260 * t * t] as const;
    context.strokeStyle = hot(1 - age / life, 1 - (age / life) ** 2);
    context.lineWidth = size;
    context.beginPath();
    // The tail is where the spark was 0.03 seconds ago.
    context.moveTo(...place(Math.max(0, age - 0.03)));
    context.lineTo(...place(age));
    context.stroke();
  }
  context.restore();
}
