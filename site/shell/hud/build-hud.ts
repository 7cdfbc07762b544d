/** Builds the HUD's renderers. A game goes on without the belt's tooltip and without its Help label. */

import { createBeltRenderer } from "../../hud/belt/belt-renderer.ts";
import { createControlPanelRenderer } from "../../hud/control-panel.ts";
import { createHudHelp, type HudHelp } from "../../hud/help/hud-help.ts";
import { createItemTooltip } from "../../items/item-tooltip.ts";
import { orNull } from "../../lib/errors.ts";
import { ensure, lazy } from "../state/lazy.ts";
import { readerOf, type Shell } from "../state/shell.ts";
import { slotFiller } from "../state/slices/chrome-state.ts";

export function buildChromeHud(shell: Shell, fresh: boolean): void {
  const fill = slotFiller(shell.chrome, fresh);
  const read = readerOf(shell);
  const { document } = shell.page;
  fill("beltRenderer", () => createBeltRenderer(read, document));
  fill("controlPanel", () => createControlPanelRenderer(read, document));
  fill("beltTooltip", () => orNull(() => createItemTooltip(read, document)));
  fill("hudHelp", () => {
    const slot = lazy<HudHelp>();
    ensure(slot, () => createHudHelp(read, document));
    shell.hud.hudHelpError = slot.error;
    return slot.object;
  });
}
