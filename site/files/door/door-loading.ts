/** The loading screen that the door becomes when the player enters. It follows the boot and lifts after it. */
import { LOADING_CELL } from "./door-art-build.ts";
import type { DoorPen } from "./door-pen.ts";

export interface Loading {
  readonly startedAt: number;
  frameAt: number;
  /** From 0 to 1. */
  progress: number;
  fullAt: number | null;
  engineReadyAt: number | null;
}

/** The page globals that tell how far the boot has come. */
export type BootSigns = Pick<Window, "__q9" | "__q9Shown"> & { readonly Module?: unknown };

const EASING_MS = 1800;
const LONGEST_FRAME_MS = 100;
const STAY_WHEN_FULL_MS = 700;
const FIRST_SCREEN_TIMEOUT_MS = 60_000;
const BOOT_TIMEOUT_MS = 240_000;
const STAGES = 10;

export const startLoading = (now: number): Loading => ({
  startedAt: now,
  frameAt: now,
  progress: 0.1,
  fullAt: null,
  engineReadyAt: null,
});

/** The progress creeps towards a mark for each stage of the boot. */
function progressTarget(boot: BootSigns): number {
  if (boot.__q9?.ready) return 0.88;
  return boot.Module ? 0.58 : 0.28;
}

/** Advances by one frame, and returns whether the door should close. */
export function stepLoading(loading: Loading, boot: BootSigns, now: number): boolean {
  const elapsed = Math.min(LONGEST_FRAME_MS, now - loading.frameAt);
  loading.frameAt = now;
  if (boot.__q9Shown) {
    loading.progress = 1;
    loading.fullAt ??= now;
  } else {
    loading.progress += (progressTarget(boot) - loading.progress) * (1 - Math.exp(-elapsed / EASING_MS));
  }
  if (boot.__q9?.ready) loading.engineReadyAt ??= now;

  const since = (time: number | null) => now - (time ?? now);
  return (
    Boolean(boot.__q9?.error) ||
    since(loading.fullAt) > STAY_WHEN_FULL_MS ||
    since(loading.engineReadyAt) > FIRST_SCREEN_TIMEOUT_MS ||
    since(loading.startedAt) > BOOT_TIMEOUT_MS
  );
}

export const loadingStage = ({ progress }: Loading): number => Math.min(STAGES - 1, Math.floor(STAGES * progress));

const PLAIN_BAR = { x: 300, y: 296, w: 200, h: 8 };

export function drawLoading({ art, context, fill }: DoorPen, stage: number): void {
  if (!art) {
    fill(PLAIN_BAR, "#1e1812");
    fill({ ...PLAIN_BAR, w: (PLAIN_BAR.w * (stage + 1)) / STAGES }, "#c7b377");
    return;
  }
  const size = LOADING_CELL;
  const cell = Math.min(stage, art.meta.loading - 1);
  context.drawImage(art.img.loading!, cell * size, 0, size, size, (800 - size) / 2, (600 - size) / 2, size, size);
}
