/** Loads the render wire when automation asks for the worker. No other visit fetches it. */
import { renderMode } from "../state/render-wire.ts";
import type { Shell } from "../state/shell.ts";
import { reportStartFailure } from "./wire-globals.ts";

export async function loadRenderWire(shell: Shell): Promise<void> {
  const mode = renderMode(shell.page.entry.search);
  if (mode === "0") return;
  try {
    const { createShellWire } = await import("./shell-wire.ts");
    shell.display.renderWire = createShellWire(shell, mode);
  } catch (error) {
    reportStartFailure(mode, error);
  }
}
