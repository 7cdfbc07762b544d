/** Paints the dialog of the online regions on the title's scene. */
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import { FRONTEND } from "../drawing/frontend-files.ts";
import type { Box } from "../lib/scene.ts";
import { type ButtonKey, GATEWAY_LAYOUT, type GatewayRow } from "./gateway-dialog.ts";
import { centredPen, drawCelAt, type SceneKit } from "./scene-kit.ts";

type Context = CanvasRenderingContext2D;

export type GatewayPainter = ReturnType<typeof createGatewayPainter>;

/** Each call returns what it painted. */
export function createGatewayPainter(kit: SceneKit, buttonFont: BitmapFont) {
  const { panel, heading, body, rows, buttons } = GATEWAY_LAYOUT;
  const panelCels = kit.cels(FRONTEND.gatewayPanel);
  const button = kit.cels(FRONTEND.gatewayButton)[0];
  const headingFont = kit.font(FRONTEND.gatewayHeadingFont, heading.colour, "units");
  const bodyPen = pen(kit, FRONTEND.gatewayBodyFont, body.colour);
  const regionPen = pen(kit, FRONTEND.gatewayRegionFont, rows.colour);
  const chosenPen = pen(kit, FRONTEND.gatewayRegionFont, 0);

  return {
    drawPanel: (context: Context) =>
      panel.tiles.flatMap(([left, top], i) => {
        const cel = panelCels[i];
        if (!cel) return [];
        const box = { x: panel.x + left, y: panel.y + top, width: cel.frame.width, height: cel.frame.height };
        drawCelAt(context, cel, box.x, box.y);
        return [box];
      }),
    drawHeading(context: Context) {
      const x = centredPen(headingFont, heading.text, panel.x, panel.width);
      headingFont.drawAnchored(context, heading.text, x, heading.anchor);
      return { ...heading, x };
    },
    drawBody: (context: Context) => body.lines.map(({ text, anchor }) => bodyPen(context, text, body.x, anchor)),
    drawSelection(context: Context, { x, y, width, height }: Box): Box {
      context.fillStyle = rows.selectedColour;
      context.fillRect(x, y, width, height);
      return { x, y, width, height };
    },
    drawRegion: (context: Context, row: GatewayRow, selected: boolean) =>
      (selected ? chosenPen : regionPen)(context, row.region, rows.textX, row.anchor),
    drawButton(context: Context, key: ButtonKey, pressed: boolean) {
      const { x, label } = buttons[key];
      if (button) drawCelAt(context, button, x, buttons.top);
      buttonFont.drawAnchored(context, label, centredPen(buttonFont, label, x, buttons.width), buttons.anchor);
      return { x, y: buttons.top, width: buttons.width, height: buttons.height, label, pressed };
    },
  };
}

/** Returns a function that draws texts in one font and text colour. */
function pen(kit: SceneKit, path: string, colour: number) {
  const font = kit.font(path, colour, "units");
  return (context: Context, text: string, x: number, anchor: number) => {
    font.drawAnchored(context, text, x, anchor);
    return { text, x, anchor, colour };
  };
}
