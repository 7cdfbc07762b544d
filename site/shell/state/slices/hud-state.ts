/** The HUD's toggles, which last for the page's life, and what its last frame drew. Its renderers are chrome. */

import type { BeltDraw, BeltOp } from "../../../hud/belt/belt-draw-engine.ts";
import { createBeltPopup } from "../../../hud/belt/belt-popup.ts";
import type { ControlPanelDraw } from "../../../hud/control-hits.ts";
import type { DeathLine, DeathScreen } from "../../../hud/death-screen.ts";
import type { HudHelpDraw } from "../../../hud/help/hud-help.ts";
import type { HudTip } from "../../../hud/hud-tips.ts";
import type { OrbPins, OrbReadout } from "../../../hud/orb-readout.ts";
import type { Side, WidePart } from "../../../hud/wide/wide-layout.ts";
import type { WidemantleArt } from "../../../hud/wide/widemantle-art.ts";
import type { DrawnTooltip } from "../../../items/item-tooltip.ts";
import type { BeltReads } from "../../../joined/view/panel-reads.ts";
import type { HudOrigin } from "../../../panel-basics/hud-origin.ts";
import { lazy, none } from "../lazy.ts";

export interface BeltEvidence extends Pick<BeltReads, "beltIndex" | "beltBoxCount"> {
  readonly open: boolean;
  readonly origin: HudOrigin;
  readonly ops: readonly BeltOp[];
  readonly error: string;
}

/** Ends with the game. */
export const newGameHud = () => ({
  /** The boxes of the belt that the hero of the engine's session last wore. */
  sessionBelt: none<BeltReads>(),

  /** The hit tests read these two. Each record is null when the last frame didn't draw its subject. */
  controlPanelEvidence: none<ControlPanelDraw>(),
  hudHelpEvidence: none<HudHelpDraw>(),
  hudTip: none<HudTip>(),
  beltEvidence: none<BeltEvidence>(),
  beltTooltipEvidence: none<DrawnTooltip>(),
  orbReadoutEvidence: [] as readonly OrbReadout[],
  deathScreenEvidence: none<{ readonly lines: readonly DeathLine[] }>(),
  wideFrameEvidence: none<{ readonly sides: Side[]; readonly shift: number; readonly parts: WidePart[] }>(),
});

export const createHudState = () => ({
  ...newGameHud(),
  beltPopup: createBeltPopup(),
  /** The arrow's toggle: whether the row of icons is shown. */
  hudIconRow: true,
  orbPins: { life: false, mana: false } as OrbPins,
  beltDraw: none<BeltDraw>(),
  deathScreen: lazy<DeathScreen>(),
  /** The art of a wide view; null until it has arrived. */
  widemantleArt: none<WidemantleArt>(),
  /** When a frame may request it: at once, never again, or some time after a failure. */
  widemantleDue: 0,
  widemantleError: "",
  hudHelpError: "",
  /** Why the Help screen could not be built. */
  helpError: "",
  groundLabelError: "",
});

export type HudState = ReturnType<typeof createHudState>;
