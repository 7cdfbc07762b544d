/** Names the HUD control under the pointer. */
import { isLit } from "../../hud/add-point-buttons.ts";
import { type ControlPanelDraw, miniButtonScreenLeft } from "../../hud/control-hits.ts";
import {
  beltToggleTip,
  drawHudTip,
  type HudTip,
  hudBarTooltip,
  levelButtonTooltip,
  MINI_SIDE,
  miniPanelTooltip,
  type TipQuery,
} from "../../hud/hud-tips.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { hoverFont } from "../display/label-fonts.ts";
import { langIdx } from "../display/snap-or.ts";
import { isShown } from "../panels/side-panels.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { iconRowSide } from "./control-panel.ts";
import { isOnBelt } from "./hud-cover.ts";
import { heroAdvancement, heroStamina } from "./hud-reads.ts";

type TipSource = (shell: Shell, query: TipQuery, panel: ControlPanelDraw) => HudTip | null;

/** The first one that has a text wins. */
const TIP_SOURCES: readonly TipSource[] = [
  barTip,
  (_, query, { hud }) => levelButtonTooltip(query, hud.levelButtons.map(isLit)),
  iconTip,
  ({ hud }, query) => beltToggleTip(query, hud.beltPopup.open),
  (shell, { at: [w, h, x, y] }) => (isShown(shell, "trade") && shell.social.trade?.tip([x, y, w, h])) || null,
];

function barTip(shell: Shell, query: TipQuery): HudTip | null {
  const advancement = heroAdvancement(shell);
  const stamina = heroStamina(shell);
  return advancement && stamina && hudBarTooltip(query, advancement, stamina);
}

function iconTip(shell: Shell, query: TipQuery, panel: ControlPanelDraw): HudTip | null {
  const { pointer } = shell.input;
  // The open belt lies over the icons.
  if (isOnBelt(shell, pointer.x, pointer.y)) return null;
  const side = iconRowSide(shell);
  const lefts = panel.hud.miniPanel?.buttons.map((_, icon) => miniButtonScreenLeft(panel, icon)! / panel.scale) ?? [];
  return miniPanelTooltip(query, lefts, MINI_SIDE[side ?? "none"], shell.input.controlBindings);
}

export function drawHudHoverText(shell: Shell, { ctx, w, h }: GameFrame): void {
  const { hud } = shell;
  const pointer = hoverPoint(shell);
  const panel = hud.controlPanelEvidence;
  const font = panel && hoverFont(shell);
  hud.hudTip = null;
  if (!panel || !font) return;
  // The engine knows the panel only at full size, so on a small canvas it is asked about a larger one.
  const { scale } = panel;
  const query: TipQuery = {
    engine: engineOf(shell),
    lang: (index) => langIdx(shell, index),
    at: [Math.round(w / scale), Math.round(h / scale), Math.trunc(pointer.x / scale), Math.trunc(pointer.y / scale)],
  };
  for (const source of TIP_SOURCES) hud.hudTip ??= source(shell, query, panel);
  const tip = hud.hudTip;
  if (tip) drawHudTip(ctx, font, { ...tip, x: Math.round(tip.x * scale), y: Math.round(tip.y * scale) }, w);
}
