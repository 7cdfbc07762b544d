/** Shows an area's banner after the hero has arrived in it. The game's update records the arrival. */
import { actOfLevel } from "../../engine/towns.ts";
import { createEntryBanner, ENTRY_BANNER } from "../../hud/entry-banner.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { gameTick } from "../state/current-game.ts";
import type { FrameSnapshot } from "../state/frame-snapshot.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";
import { slotFiller } from "../state/slices/chrome-state.ts";
import { attemptDraw } from "../state/slices/frame-state.ts";

export function buildEntryBanner(shell: Shell, fresh: boolean): void {
  slotFiller(shell.chrome, fresh)("entryBanner", () => createEntryBanner(readerOf(shell), shell.page.document));
}

/** The level whose banner is due, or 0. */
function bannerLevel(shell: Shell): number {
  const { entryBannerLevel: level, entryBannerAt } = shell.game;
  return level > 0 && gameTick(shell) - entryBannerAt < ENTRY_BANNER.frames ? level : 0;
}

const entryFileOf = (shell: Shell, level: number) => engineOf(shell).text("q9_level_entry_file", level);

export function readEntryFile(shell: Shell): FrameSnapshot | undefined {
  const level = bannerLevel(shell);
  if (level > 0 && shell.chrome.entryBanner) return { entryFileLevel: level, entryFile: entryFileOf(shell, level) };
}

export function drawEntryBanner(shell: Shell, { ctx, w, h, snapshot, live }: GameFrame): void {
  if (!live) shell.game.entryBannerLevel = -1;
  const banner = shell.chrome.entryBanner;
  const levelId = bannerLevel(shell);
  // The art is looked for once, in the folder of the snapshot's act, so the snapshot must have arrived too.
  if (!banner || levelId === 0 || actOfLevel(levelId) + 1 !== snapshot.act) return;
  const read = shell.frame.frameSnap;
  shell.frame.entryBannerEvidence = attemptDraw(() => {
    const entryFile = read?.entryFileLevel === levelId ? (read.entryFile ?? "") : entryFileOf(shell, levelId);
    return banner.draw(ctx, w, h, { levelId, entryFile, act: snapshot.act });
  });
}
