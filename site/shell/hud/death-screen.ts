/** Shows the death overlay while the hero is down. */
import { STAT } from "../../engine/packets/server-packets.ts";
import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { createDeathScreen, type DeathScreen, deathScreenShown } from "../../hud/death-screen.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { langIdx, snapOr } from "../display/snap-or.ts";
import { ensure } from "../state/lazy.ts";
import { readerOf, type Shell } from "../state/shell.ts";

const ensureDeathScreen = (shell: Shell): DeathScreen | null =>
  ensure(shell.hud.deathScreen, () =>
    createDeathScreen(readerOf(shell), shell.page.document, (index) => langIdx(shell, index)),
  );

export function drawDeathScreen(shell: Shell, { ctx, w, h, view, snapshot, live }: GameFrame): void {
  const screen = live && deathScreenShown(snapshot.mode) ? ensureDeathScreen(shell) : null;
  shell.hud.deathScreenEvidence = screen && {
    lines: screen.draw(ctx, w, h, {
      hardcore: (snapOr(shell, "clientFlags", view.clientFlags) & SAVE_FLAG.hardcore) !== 0,
      goldLost: snapOr(shell, "goldLost", () => view.playerStat(STAT.goldLost)),
      difficulty: snapshot.difficulty ?? 0,
      act: snapshot.act,
    }),
  };
}
