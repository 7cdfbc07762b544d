/** Paints the dialog of the online regions on the title's scene. */
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import { FRONTEND } from "../drawing/frontend-files.ts";
import { GATEWAY_LAYOUT, type GatewayPainter } from "../online/skar-servers.ts";
import { centredPen, drawCelAt, type SceneKit } from "./scene-kit.ts";

export function createGatewayPainter(kit: SceneKit, buttonFont: BitmapFont): GatewayPainter {
  const { panel, heading, body, rows, buttons } = GATEWAY_LAYOUT;
  const panelCels = kit.cels(FRONTEND.gatewayPanel);
  const button = kit.cels(FRONTEND.gatewayButton)[0];
  const font = (path: string, table: string, colour?: number) => kit.font(path, table, colour, "units");
  const headingFont = font(FRONTEND.gatewayHeadingFont, FRONTEND.gatewayHeadingFontTbl, heading.colour);
  const bodyFont = font(FRONTEND.gatewayBodyFont, FRONTEND.gatewayBodyFontTbl, body.colour);
  const regionFont = font(FRONTEND.gatewayRegionFont, FRONTEND.gatewayRegionFontTbl, rows.colour);
  const chosenFont = font(FRONTEND.gatewayRegionFont, FRONTEND.gatewayRegionFontTbl);

  return {
    drawPanel(context) {
      panel.tiles.forEach(([x, y], i) => {
        const cel = panelCels[i];
        if (cel) drawCelAt(context, cel, panel.x + x, panel.y + y);
      });
    },
    drawHeading: (context) => headingFont.drawAnchored(context, heading.text, heading.x, heading.anchor),
    drawBody(context) {
      for (const { text, anchor } of body.lines) bodyFont.drawAnchored(context, text, body.x, anchor);
    },
    drawSelection(context, row) {
      context.fillStyle = rows.selectedColour;
      context.fillRect(row.x, row.y, row.width, row.height);
    },
    drawRegion(context, row, selected) {
      (selected ? chosenFont : regionFont).drawAnchored(context, row.region, rows.textX, row.anchor);
    },
    drawButton(context, key) {
      const { x, label } = buttons[key];
      if (button) drawCelAt(context, button, x, buttons.top);
      buttonFont.drawAnchored(context, label, centredPen(buttonFont, label, x, buttons.width), buttons.anchor);
    },
  };
}
