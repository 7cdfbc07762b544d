/** Archive paths of the online screens' art, and their fonts. */
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { SceneKit } from "../scene-kit.ts";
import type { FontName } from "./widgets.ts";

export const ONLINE_ART = Object.freeze({
  popup: "data\\global\\ui\\FrontEnd\\PopUp_340x224.dc6",
  button: "data\\global\\ui\\FrontEnd\\MediumButtonBlank.dc6",
  wideButton: FRONTEND.button,
  textBox: "data\\global\\ui\\FrontEnd\\textbox.dc6",
  checkbox: "data\\global\\ui\\FrontEnd\\clickbox.dc6",
  chatRoom: "data\\global\\ui\\BIGMENU\\skar.dc6",
  waitingRoom: "data\\global\\ui\\BIGMENU\\waitingroombkgd.dc6",
} as const);

const FONTS: Readonly<Record<FontName, string>> = {
  small: FRONTEND.gatewayBodyFont,
  body: FRONTEND.versionFont,
  heading: FRONTEND.gatewayHeadingFont,
  title: FRONTEND.headingFont,
};

/** All fonts of the online screens, and of their buttons. */
export const ONLINE_FONTS: readonly string[] = [...Object.values(FONTS), FRONTEND.font, FRONTEND.trademarkFont];

export const onlineFont = (kit: SceneKit, name: FontName, colour: number = TEXT_COLOUR.white): BitmapFont =>
  kit.font(FONTS[name], colour);
