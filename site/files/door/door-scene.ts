/** Draws the front door's texts, buttons and popup, its logo and its pointer, in frame coordinates. */

import { clamp } from "../../lib/numbers.ts";
import type { Xy } from "../../lib/scene.ts";
import type { DoorArt } from "./door-art.ts";
import { type DoorColour, LOGO_HALVES } from "./door-art-build.ts";
import type { ControlBox } from "./door-finger.ts";
import {
  archiveBox,
  buttons,
  CENTRE_X,
  type Control,
  FILES,
  LINE_HEIGHT,
  type ListedArchive,
  LOGO_Y,
  link,
  statusRows,
  visibleWidth,
} from "./door-layout.ts";
import { celRect, type DoorPen } from "./door-pen.ts";
import { type Door, isFound, isReady, missingRoles, popupDots, statusLine } from "./door-state.ts";
import { drawUploadModal } from "./upload-modal-draw.ts";

/** Changes whenever `drawScene` would draw something else. */
export const sceneKey = (door: Door, now: number): string =>
  JSON.stringify([
    door.view,
    door.art !== null,
    door.invite,
    door.hover,
    door.held,
    isReady(door),
    missingRoles(door),
    statusLine(door, now),
    door.linkOffered,
    door.upload.view,
    popupDots(door, now),
  ]);

/** Everything but the popup over it, and the logo and the hand, which move. */
export function drawScene(pen: DoorPen, door: Door, now: number): void {
  const line = (text: string, y: number) => pen.centre("font16", "grey", text, CENTRE_X, y);
  drawShade(pen);
  pen.centre("font30", "gold", "Your Quorvath Files", CENTRE_X, 236);
  if (door.hosted) {
    line("Your files stay on this computer. Nothing is uploaded.", 284);
  } else {
    line("Choose the folder where Quorvath is installed.", 276);
    line("Your files are read here, never uploaded.", 292);
  }
  for (const { role, name, x, y } of FILES) pen.centre("font16", isFound(door, role) ? "white" : "red", name, x, y);

  drawStatus(pen, door, now);
  for (const button of buttons(door)) {
    const locked = button.key === "enter" && !isReady(door);
    drawButton(pen, button, door.held === button.key && !locked);
    if (locked) drawLocked(pen, button);
  }
  const hovered = FILES.find(({ role }) => role === door.hover);
  if (hovered) drawTooltip(pen, door, hovered);
}

function drawStatus(pen: DoorPen, door: Door, now: number): void {
  const { text, colour } = statusLine(door, now);
  const rows = statusRows(door, text).map((row): [DoorColour, string] => [colour, row]);
  const again = link(door, now);
  // Without pickers of its own for the page, a browser asks whether to "upload" the folder.
  if (rows.length === 1 && !again && !door.hosted && !window.showDirectoryPicker) {
    rows.push(["grey", 'The browser says "upload", but your files stay here.']);
  }
  const tops = rows.length === 1 ? [386] : [380, 395];
  for (const [i, row] of rows.entries()) pen.centre("font16", ...row, CENTRE_X, tops[i]!);
  if (again) pen.centre("font16", door.hover === "again" ? "white" : "gold", again.label, CENTRE_X, again.y);
}

export function drawPopup(pen: DoorPen, door: Door, now: number): void {
  drawUploadModal(pen, door.upload.view, { pressed: door.held === "ok", dots: popupDots(door, now) });
}

/** A dark oval that keeps the text readable on the painting. */
function drawShade({ context }: DoorPen): void {
  context.save();
  context.translate(CENTRE_X, 350);
  context.scale(1, 0.6);
  const shade = context.createRadialGradient(0, 0, 40, 0, 0, 300);
  shade.addColorStop(0, "rgba(0, 0, 0, 0.78)");
  shade.addColorStop(1, "rgba(0, 0, 0, 0)");
  context.fillStyle = shade;
  context.fillRect(-300, -300, 600, 600);
  context.restore();
}

function drawButton(pen: DoorPen, button: Control, pressed: boolean): void {
  const { x, y, w, h, label } = button;
  if (pen.art) pen.context.drawImage(pen.art.img.wide!, 0, pressed ? h : 0, w, h, x, y, w, h);
  else pen.plainBox(button, pressed);
  pen.label(label, x + w / 2, y + 9, pressed ? 1 : 0);
}

/** Drains a button's colour and darkens it. */
function drawLocked(pen: DoorPen, button: ControlBox): void {
  pen.context.globalCompositeOperation = "saturation";
  pen.fill(button, "#000");
  pen.context.globalCompositeOperation = "source-over";
  pen.fill(button, "rgba(0, 0, 0, 0.6)");
}

const TOOLTIP = { gap: 6, padX: 5, padY: 2, margin: 2 };

function drawTooltip(pen: DoorPen, door: Door, archive: ListedArchive): void {
  const lines = [
    ["white", archive.name],
    ["grey", archive.description],
    isFound(door, archive.role) ? (["gold", "Found"] as const) : (["red", "Required"] as const),
  ] as const;
  const box = archiveBox(door, archive);
  const w = Math.max(...lines.map(([, text]) => pen.measure("font16", text))) + 2 * TOOLTIP.padX;
  const h = LINE_HEIGHT * lines.length + 2 * TOOLTIP.padY;
  const beside = archive.x < CENTRE_X ? box.x - TOOLTIP.gap - w : box.x + box.w + TOOLTIP.gap;
  const reach = visibleWidth(door) / 2 - TOOLTIP.margin;
  const x = Math.round(clamp(beside, CENTRE_X - reach, CENTRE_X + reach - w));
  const y = Math.round(box.y + (box.h - h) / 2);
  pen.fill({ x, y, w, h }, "rgba(0, 0, 0, 0.85)");
  for (const [i, [colour, text]] of lines.entries()) {
    pen.centre("font16", colour, text, x + w / 2, y + TOOLTIP.padY + LINE_HEIGHT * i);
  }
}

export function drawLogo(pen: DoorPen, part: "black" | "fire", frame: number): void {
  for (const half of LOGO_HALVES.filter((name) => name.includes(part))) {
    // The game never shows a half's last frame.
    const shownFrames = Math.max(1, (pen.art?.meta[half].length ?? 0) - 1);
    pen.cel(half, frame % shownFrames, CENTRE_X, LOGO_Y);
  }
}

/** The box around every frame of the logo. */
export function logoArea({ meta }: DoorArt): ControlBox {
  const cels = LOGO_HALVES.flatMap((half) => meta[half]).map((cel) => celRect(cel, CENTRE_X, LOGO_Y));
  const x = Math.min(...cels.map((cel) => cel.x));
  const y = Math.min(...cels.map((cel) => cel.y));
  return {
    x,
    y,
    w: Math.max(...cels.map((cel) => cel.x + cel.w)) - x,
    h: Math.max(...cels.map((cel) => cel.y + cel.h)) - y,
  };
}

export function handRect({ meta }: DoorArt, pointer: Xy): ControlBox {
  const [w, h, offsetX, offsetY] = meta.cursor;
  return { x: Math.round(pointer.x) + offsetX, y: Math.round(pointer.y) + offsetY - h, w, h };
}
