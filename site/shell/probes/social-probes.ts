/** The other players, the party screen and the trade: what is known and drawn, and where the controls are. */

import { storageGrid } from "../../items/storage-layout.ts";
import type { Box, TargetMap } from "../../lib/scene.ts";
import { canvasCentre } from "../../panel-basics/hud-origin.ts";
import { frameBox, type PartyControl, partyControls } from "../../social/party/party-rules.ts";
import { MARK_SIZE, TRADE_BOX, TRADE_LAYOUT, TRADE_ORIGIN } from "../../social/trade/trade-layout.ts";
import { partyView } from "../social/party-screen.ts";
import { tradeGrids } from "../social/trade.ts";
import type { Shell } from "../state/shell.ts";
import { cellRects } from "./item-probes.ts";

export function socialProbes(shell: Shell) {
  const { partyPanel, tradePanel } = shell.social;
  return {
    read: {
      partyEvidence: () => structuredClone({ drawn: partyPanel.drawn, error: partyPanel.error }),
      tradeEvidence: () => structuredClone({ drawn: tradePanel.drawn, error: tradePanel.error }),
    },
    partyView: () => partyView(shell),
  };
}

type NamedBox = readonly [name: string, box: Box];

function controlName(control: PartyControl): string {
  if (control.kind === "box") return `${control.row.name} ${control.box.kind}`;
  return control.kind === "button" ? `${control.row.name} party` : control.kind;
}

const partyBoxes = (shell: Shell): NamedBox[] =>
  partyControls(partyView(shell)).map((control) => [controlName(control), frameBox(control.place)]);

/** The request box, or else the panel's two buttons and the own grid's cells by "column,row". */
function tradeBoxes(shell: Shell): Record<string, NamedBox[]> {
  const box = shell.social.trade?.boxLayout();
  const height = TRADE_BOX.pitch;
  if (box) {
    const answers = box.lines.slice(1);
    return {
      tradeRequest: answers.map((line) => [line.accept ? "yes" : "no", { ...line, y: line.y - height, height }]),
    };
  }
  const buttons = (["accept", "cancel"] as const).map((name): NamedBox => {
    const [left, bottom] = TRADE_LAYOUT.marks[name];
    const [x, y] = [TRADE_ORIGIN.x + left, TRADE_ORIGIN.y + bottom - MARK_SIZE];
    return [name, { x, y, width: MARK_SIZE, height: MARK_SIZE }];
  });
  const grid = tradeGrids(shell)?.own;
  const cells = Object.entries(grid ? cellRects(storageGrid(grid)) : {});
  return { trade: buttons, tradeGrid: cells.map(([name, rect]) => [name, { ...rect, x: rect.left, y: rect.top }]) };
}

export function socialTargets(shell: Shell, w: number, h: number): Record<string, TargetMap> {
  const { partyPanel, tradePanel } = shell.social;
  const groups = {
    ...(partyPanel.drawn && { party: partyBoxes(shell) }),
    ...(tradePanel.drawn && tradeBoxes(shell)),
  };
  const centres = (boxes: NamedBox[]) =>
    Object.fromEntries(boxes.map(([name, box]) => [name, canvasCentre(box, w, h)]));
  return Object.fromEntries(Object.entries(groups).map(([name, boxes]) => [name, centres(boxes)]));
}
