/** Whether a canvas point lies on the picture of the control panel, its icon row or the belt, also between their controls. */
import { hitIconRow } from "../../hud/control-hits.ts";
import { onControlPanel } from "../../hud/control-layout.ts";
import { inRect } from "../../panel-basics/grid-cell.ts";
import { toFrame } from "../../panel-basics/hud-origin.ts";
import type { Shell } from "../state/shell.ts";
import { beltOrigin, beltShownBoxes } from "./belt-boxes.ts";

export function isOnBelt(shell: Shell, x: number, y: number): boolean {
  const boxes = beltShownBoxes(shell);
  if (!boxes?.length) return false;
  const [left, top] = [Math.min(...boxes.map((box) => box.left)), Math.min(...boxes.map((box) => box.top))];
  const [right, bottom] = [Math.max(...boxes.map((box) => box.right)), Math.max(...boxes.map((box) => box.bottom))];
  return inRect({ left, top, width: right - left, height: bottom - top }, ...toFrame(beltOrigin(shell), x, y));
}

export function isOnHud(shell: Shell, x: number, y: number): boolean {
  const { controlPanelEvidence: drawn, widemantleArt } = shell.hud;
  const { canvas } = shell.page;
  if (!drawn) return false;
  return onControlPanel(canvas, x, y, widemantleArt !== null) || hitIconRow(drawn, x, y) || isOnBelt(shell, x, y);
}
