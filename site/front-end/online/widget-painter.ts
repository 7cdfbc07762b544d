/** Draws the widgets of the online screens into the scene. Text is drawn as it is: it holds no colour codes. */
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { wrapSpaces } from "../../drawing/wrap-text.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import { clamp } from "../../lib/numbers.ts";
import { type Box, type Point, SCENE } from "../../lib/scene.ts";
import { buttonArt, centredPen, drawCelAt, type SceneArt, sceneKit, stateShown } from "../scene-kit.ts";
import { ONLINE_ART, onlineFont } from "./online-art.ts";
import { rowBox, scrollbar } from "./scrolling.ts";
import { stretched } from "./stretched.ts";
import {
  BUTTON,
  type ButtonWidget,
  box,
  type FieldWidget,
  LINE_HEIGHT,
  type ListWidget,
  type TextWidget,
  type Widget,
} from "./widgets.ts";

const FILL = {
  veil: "rgba(0, 0, 0, 0.5)",
  well: "rgba(0, 0, 0, 0.55)",
  edge: "rgba(150, 126, 82, 0.45)",
  selection: "rgba(160, 110, 40, 0.4)",
  disabled: "rgba(0, 0, 0, 0.5)",
  tip: "rgba(0, 0, 0, 0.88)",
  caret: "#c7b377",
} as const;
/** The popup's lower margin holds its buttons. */
const SLAB_MARGINS = { side: 36, top: 36, bottom: 60 } as const;
const CONTROL_MARGINS = { side: 6, top: 6, bottom: 6 } as const;
/** A held button's label moves left and down by this much. */
const HELD_SHIFT = 2;
const LABEL_RISE = 9;
const FIELD_INSET = { x: 8, y: 5 } as const;
const CHECKBOX = { top: 3, labelLeft: 22 } as const;
const TIP = { padding: 6, abovePointer: 12 } as const;
const COLUMN_GAP = 6;
const ELLIPSIS = "...";

function cutToFit(font: BitmapFont, text: string, width: number): string {
  if (font.measure(text) <= width) return text;
  let fits = 0;
  while (font.measure(text.slice(0, fits + 1) + ELLIPSIS) <= width) fits++;
  return text.slice(0, fits) + ELLIPSIS;
}

/** Reads the art at once, and throws when a file is missing or damaged. */
export function createWidgetPainter(art: SceneArt) {
  const kit = sceneKit(art);
  const { context } = kit;
  const control = (cels: Parameters<typeof stretched>[0]) => stretched(cels, CONTROL_MARGINS, art.documentObject);
  const slab = stretched(kit.cels(ONLINE_ART.popup).slice(0, 2), SLAB_MARGINS, art.documentObject);
  const textBox = control(kit.cels(ONLINE_ART.textBox, "fechar").slice(0, 1));
  const mediumStates = buttonArt(kit.cels(ONLINE_ART.button), 1).states.map(control);
  const wideStates = buttonArt(kit.cels(ONLINE_ART.wideButton), 2).states.map(control);
  const checkboxCels = kit.cels(ONLINE_ART.checkbox, "fechar");
  const labelFont = kit.labelFont(FRONTEND.font, "sky");
  const bodyFont = onlineFont(kit, "body");

  function fill(style: string, { x, y, width, height }: Box): void {
    context.fillStyle = style;
    context.fillRect(x, y, width, height);
  }

  function drawWell(place: Box, style: string = FILL.well): void {
    fill(style, place);
    context.strokeStyle = FILL.edge;
    context.lineWidth = 1;
    context.strokeRect(place.x + 0.5, place.y + 0.5, place.width - 1, place.height - 1);
  }

  function drawText({ box: place, text, font: name, colour, centred }: TextWidget): void {
    const font = onlineFont(kit, name, colour);
    const room = Math.floor(place.height / LINE_HEIGHT[name]);
    const lines =
      room > 1 ? wrapSpaces(text, place.width, font.measure).slice(0, room) : [cutToFit(font, text, place.width)];
    lines.forEach((line, i) => {
      const pen = centred ? centredPen(font, line, place.x, place.width) : place.x;
      font.draw(context, line, pen, place.y + i * LINE_HEIGHT[name]);
    });
  }

  function drawButton({ box: place, label, act }: ButtonWidget, held: boolean): void {
    const states = place.width > 1.5 * BUTTON.width ? wideStates : mediumStates;
    stateShown(states, held)(context, place);
    const shift = held ? HELD_SHIFT : 0;
    const pen = centredPen(labelFont, label, place.x, place.width) - shift;
    labelFont.drawAnchored(context, label, pen, place.y + place.height - LABEL_RISE + shift);
    if (!act) fill(FILL.disabled, place);
  }

  function drawCheckbox({ box: { x, y }, label, checked }: ButtonWidget): void {
    const cel = checkboxCels[checked ? 1 : 0];
    if (cel) drawCelAt(context, cel, x, y + CHECKBOX.top);
    bodyFont.draw(context, label, x + CHECKBOX.labelLeft, y + CHECKBOX.top - 1);
  }

  /** A text too long for its box shows its end. */
  function visibleText({ box: place, shown }: FieldWidget): string {
    let start = shown.length;
    let room = place.width - 2 * FIELD_INSET.x;
    while (start > 0 && room >= bodyFont.measure(shown[start - 1]!)) room -= bodyFont.measure(shown[--start]!);
    return shown.slice(start);
  }

  function drawField(widget: FieldWidget): void {
    textBox(context, widget.box);
    bodyFont.draw(context, visibleText(widget), widget.box.x + FIELD_INSET.x, widget.box.y + FIELD_INSET.y);
  }

  function drawList(widget: ListWidget): void {
    const { columns = [0] } = widget;
    drawWell(widget.box);
    widget.rows.forEach(({ cells, colour, selected }, row) => {
      const place = rowBox(widget, row);
      if (selected) fill(FILL.selection, { ...place, x: place.x - 3, y: place.y + 1, width: place.width + 3 });
      const font = onlineFont(kit, "body", colour);
      columns.forEach((left, i) => {
        const next = columns[i + 1];
        const width = (next === undefined ? place.width : next - COLUMN_GAP) - left;
        font.draw(context, cutToFit(font, cells[i] ?? "", width), place.x + left, place.y);
      });
    });
    const bar = scrollbar(widget);
    if (!bar) return;
    fill(FILL.well, bar.track);
    mediumStates[0]!(context, bar.thumb);
  }

  function drawWidget(widget: Widget, held: string | null): void {
    if (widget.kind === "text") drawText(widget);
    else if (widget.kind === "button") drawButton(widget, widget.id === held);
    else if (widget.kind === "checkbox") drawCheckbox(widget);
    else if (widget.kind === "field") drawField(widget);
    else if (widget.kind === "list") drawList(widget);
    else if (widget.kind === "well") drawWell(widget.box);
    else if (widget.kind === "slab") slab(context, widget.box);
  }

  return {
    /** `held` is the id of the button that is drawn pressed. */
    widgets(widgets: readonly Widget[], held: string | null): void {
      for (const widget of widgets) drawWidget(widget, held);
    },

    veil: () => fill(FILL.veil, box(0, 0, SCENE.width, SCENE.height)),

    caret(widget: FieldWidget): void {
      const x = widget.box.x + FIELD_INSET.x + bodyFont.measure(visibleText(widget));
      fill(FILL.caret, box(x + 1, widget.box.y + FIELD_INSET.y + 1, 2, LINE_HEIGHT.body - 2));
    },

    /** Above the pointer, and within the scene. */
    tip(lines: readonly string[], [x, y]: Point): void {
      const width = Math.min(SCENE.width, Math.max(...lines.map((line) => bodyFont.measure(line))) + 2 * TIP.padding);
      const height = lines.length * LINE_HEIGHT.body + 2 * TIP.padding;
      const left = clamp(x - Math.trunc(width / 2), 0, SCENE.width - width);
      const top = y - TIP.abovePointer - height;
      drawWell(box(left, top, width, height), FILL.tip);
      lines.forEach((line, i) => {
        const font = i === 0 ? onlineFont(kit, "body", TEXT_COLOUR.gold) : bodyFont;
        font.draw(context, line, centredPen(font, line, left, width), top + TIP.padding + i * LINE_HEIGHT.body);
      });
    },
  };
}
