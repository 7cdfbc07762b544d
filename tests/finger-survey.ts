/**
 * Whether a finger that hits a control stays on it, and one just beside it still presses, looked at point by point on the
 * smallest phones.
 */
import assert from "node:assert/strict";
import type { Page } from "playwright-core";
import { ask, waitFor } from "./player.ts";

const PHONES = [
  [812, 375],
  [667, 375],
] as const;

/** Looks at the whole canvas, and at the middle of each control that a controller goes to. */
const survey = (page: Page) =>
  ask(page, (shell) => {
    const { aim, canvas } = window.__q9TouchInput!;
    const pointsIn = (value: unknown): (readonly [number, number])[] => {
      if (typeof value !== "object" || value === null) return [];
      const isPoint = Array.isArray(value) && value.length === 2 && typeof value[0] === "number";
      return isPoint ? [value as unknown as [number, number]] : Object.values(value).flatMap(pointsIn);
    };
    const { skillSelect, ...targets } = shell.uiTargets();
    const isDialogUp = shell.coverAt(0, 0) === "modal";
    // The cells that a dialog covers are reported too.
    const isOverCells = isDialogUp && shell.inventoryVisible;
    const middles = isOverCells ? [] : pointsIn(isDialogUp ? targets : { skillSelect, targets });
    const hits: (readonly [number, number])[] = [];
    for (let y = 2; y < canvas.height; y += 5) {
      for (let x = 2; x < canvas.width; x += 5) if (shell.isOnPressTarget(x, y)) hits.push([x, y]);
    }
    const isHit = new Set(hits.map(String));
    const beside = hits.flatMap(([x, y]) => [[x + 5, y] as const, [x, y + 5] as const]);
    // Each takes a whole search, so some must do.
    const nearMisses = beside.filter((at) => !isHit.has(String(at))).filter((_, i) => i % 5 === 0);
    return {
      hits: hits.length,
      missed: nearMisses.filter((at) => shell.coverAt(...at) && !shell.isOnPressTarget(...aim(...at))),
      moved: hits.filter(([x, y]) => aim(x, y).join() !== [x, y].join()),
      unknown: middles.filter(([x, y]) => !shell.isOnPressTarget(x, y)),
    };
  });

/** Leaves the page at its own size. */
export async function assertFingersStay(page: Page, view: string): Promise<void> {
  const phone = await page.context().newCDPSession(page);
  const untilWide = (width: number) =>
    waitFor(page, (_, wide) => window.__q9TouchInput!.canvas.getBoundingClientRect().width === wide, width);
  for (const [width, height] of PHONES) {
    await phone.send("Emulation.setDeviceMetricsOverride", { width, height, deviceScaleFactor: 2, mobile: true });
    await untilWide(width);
    await ask(page, (shell) => shell.renderNow());
    const { hits, ...faults } = await survey(page);
    assert.ok(hits > 0, view);
    assert.deepEqual(faults, { missed: [], moved: [], unknown: [] }, `${view} at ${width} × ${height}`);
  }
  await phone.detach();
  // Full Chromium keeps the phone's size, and one that is no change isn't passed on to it.
  const { width, height } = page.viewportSize()!;
  for (const size of [height - 1, height]) await page.setViewportSize({ width, height: size });
  await untilWide(width);
  await ask(page, (shell) => shell.renderNow());
}
