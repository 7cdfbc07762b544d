/** The status line of the developer's bar, which the player's page hides. */
import { setText } from "../state/page.ts";
import type { Shell } from "../state/shell.ts";

export function refreshStatusLine(shell: Shell): void {
  const { status } = shell.page;
  const text = statusText(shell);
  const tooltip = [shell.terrain.terrainError, shell.audio.music.error].filter(Boolean).join("\n");
  setText(status, text);
  if (status.title !== tooltip) status.title = tooltip;
}

function statusText(shell: Shell): string {
  const { game, audio, playMode } = shell;
  if (!game.session) return game.sessionError || `${playMode ? "engine loaded; " : ""}creating simulation…`;
  const music = audio.music.error ? "audio unavailable" : "retail music ready";
  return ["retail-backed simulation connected", terrainStatus(shell), music].join(" · ");
}

function terrainStatus({ terrain }: Shell): string {
  if (terrain.terrainStats?.drawn) return "retail level terrain drawn";
  return terrain.enabled && !terrain.terrainError
    ? "loading retail level terrain…"
    : "terrain unavailable (no mock fallback)";
}
