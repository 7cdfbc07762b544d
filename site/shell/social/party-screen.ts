/** The party screen in a game. Its controls act on the press; a press beside them is left to the owners that follow. */
import type { ControlPlaces } from "../../front-end/front-end-control.ts";
import { createPartyPanelRenderer } from "../../social/party/party-panel.ts";
import {
  clickResult,
  hitTest,
  isOn,
  ownState,
  type PartyControl,
  type PartyView,
  partyControls,
  partyRows,
} from "../../social/party/party-rules.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { langIdx } from "../display/snap-or.ts";
import { panelPoint } from "../items/layouts.ts";
import { dismissPanel, isShown } from "../panels/side-panels.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { type ControlAt, isPrimary, type Press } from "../state/owners.ts";
import { engineOf, readerOf, type Shell } from "../state/shell.ts";
import { sendToGame } from "../state/slices/connection-state.ts";
import { drawSlot } from "../state/slices/items-state.ts";
import { heroInTown } from "./trade.ts";

export function buildPartyPanel(shell: Shell, fresh: boolean): void {
  const slot = shell.social.partyPanel;
  if (fresh || !slot.object) slot.object = createPartyPanelRenderer(readerOf(shell), shell.page.document);
}

export function partyView(shell: Shell): PartyView {
  const [roster, name] = [shell.social.gameRoster, shell.game.hero.name];
  return { rows: partyRows(roster, name), own: ownState(roster, name, heroInTown(shell)) };
}

export function drawPartyScreen(shell: Shell, { ctx, w, h, snapshot }: GameFrame): void {
  drawSlot(shell.social.partyPanel, (renderer) => {
    if (!isShown(shell, "party") || !shell.connection.realmFlow?.q9gs) return null;
    return renderer.draw(ctx, w, h, {
      ...partyView(shell),
      act: snapshot.act || 1,
      string: (index) => langIdx(shell, index),
      host: engineOf(shell),
      pointer: hoverPoint(shell),
    });
  });
}

/** Returns the control of the shown screen at a canvas point. */
const partyControlAt = (shell: Shell, x: number, y: number): PartyControl | null =>
  isShown(shell, "party") && shell.social.partyPanel.drawn
    ? hitTest(...panelPoint(shell, x, y), partyView(shell))
    : null;

function nameOf(control: PartyControl): string {
  if (control.kind === "button") return `${control.row.id} ${control.row.relation}`;
  return control.kind === "box"
    ? `${control.row.id} ${control.box.kind} ${isOn(control.row, control.box)}`
    : control.kind;
}

export const partyControlName: ControlAt = (shell, x, y) => {
  const hit = partyControlAt(shell, x, y);
  return hit && nameOf(hit);
};

export const partyPlaces = (shell: Shell): ControlPlaces =>
  partyControls(partyView(shell)).map((control) => [nameOf(control), `${control.place.x},${control.place.bottom}`]);

export function pressPartyScreen(shell: Shell, press: Press): boolean {
  const { social } = shell;
  const hit = isPrimary(press) && partyControlAt(shell, press.x, press.y);
  if (!hit) return false;
  if (hit.kind === "close") dismissPanel(shell, "party");
  const request = clickResult(hit, partyView(shell).own);
  if (request) sendToGame(shell, request.packet);
  if (request?.patch) social.gameRoster.set(request.patch.id, { flags: request.patch.flags });
  press.record.spent = "party";
  return true;
}
