/** Draws the CONFIGURE CONTROLS panel. */
import { actArt } from "../../drawing/act-art.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import { onceHere, type ReadAsset } from "../../lib/read-asset.ts";
import { BOX_ART } from "../../panel-basics/box-frame.ts";
import { createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import type { Cell, ControlBindings } from "./control-bindings.ts";
import { CONFIGURE_CONTROLS_SLOTS } from "./control-slots.ts";
import {
  CONFIGURE_CONTROLS_LAYOUT,
  FOOTER_BUTTONS,
  type FooterButton,
  FRAME_PIECES,
  lineY,
  sliderPieces,
} from "./controls-layout.ts";

const FONT = "fontingamechat";
const SHADE = "rgba(0, 0, 0, 0.6)";
const HEADERS = ["Function", "Key/Button One", "Key/Button Two"] as const;
const HOVER_COLOUR = { Cancel: TEXT_COLOUR.red, Default: TEXT_COLOUR.blue, Accept: TEXT_COLOUR.green } as const;

export interface KeyCell {
  readonly slot: number;
  readonly cell: Cell;
}

export interface ControlsView {
  /** The working copy of the table. */
  pending: ControlBindings;
  /** The slot on the first line. */
  scrollIndex: number;
  focus: KeyCell | null;
  /** The focused cell waits for a key. */
  armed: boolean;
  /** Updates since the cell was armed, for its blinking. */
  tick: number;
  buttonHover: FooterButton | null;
}

/** Returns the draw function; the context it gets is in the 800 × 600 frame already. */
export function createControlsPainter(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  const { fill, columns, textInset, headerY, rows, rowPitch, buttons, buttonY } = CONFIGURE_CONTROLS_LAYOUT;
  // Without its font the panel can't be built. One that is on its way comes while it is open.
  onceHere(() => art.font(1, FONT));

  return (ctx: CanvasRenderingContext2D, act: number, view: Readonly<ControlsView>): void => {
    const write = (text: string, x: number, y: number, colour: number) =>
      art.font(act, FONT, colour).drawAnchored(ctx, text, x, y);

    function drawLine(slot: number, y: number): void {
      const [name, keys] = [CONFIGURE_CONTROLS_SLOTS[slot]?.[0], view.pending[slot]];
      if (!name || !keys) return;
      const focused = view.focus?.slot === slot ? view.focus.cell : null;
      const armed = view.armed && focused !== null;
      if (focused !== null) ctx.fillRect(columns[0], y + 1 - rowPitch, columns[3] - columns[0], rowPitch);
      write(name, columns[0] + textInset, y, armed ? TEXT_COLOUR.blue : TEXT_COLOUR.white);
      keys.forEach((key, cell) => {
        if (armed && cell === focused && view.tick & 2) return;
        const unbound = keys.some(Boolean) ? TEXT_COLOUR.grey : TEXT_COLOUR.red;
        const colour = armed || cell === focused ? TEXT_COLOUR.blue : key ? TEXT_COLOUR.gold : unbound;
        write(key ?? "None", columns[cell + 1]! + textInset, y, colour);
      });
    }

    ctx.fillStyle = SHADE;
    ctx.fillRect(fill.x, fill.y, fill.width, fill.height);
    for (const piece of FRAME_PIECES) chrome.cel(ctx, act, BOX_ART.pieces, ...piece);
    HEADERS.forEach((text, column) => write(text, columns[column]!, headerY, TEXT_COLOUR.gold));
    for (let line = 0; line < rows; line++) drawLine(view.scrollIndex + line, lineY(line));
    for (const piece of sliderPieces(view.scrollIndex)) chrome.cel(ctx, act, BOX_ART.slider, ...piece);
    for (const name of FOOTER_BUTTONS) {
      write(name, buttons[name], buttonY, view.buttonHover === name ? HOVER_COLOUR[name] : TEXT_COLOUR.gold);
    }
  };
}
