/** Archive paths of the art and the fonts that the title screen and the screens after it share. */
export const FRONTEND = Object.freeze({
  palette: "data\\global\\palette\\Units\\pal.dat",
  backgroundPalette: "data\\global\\palette\\Sky\\pal.dat",
  backgroundBlends: "data\\global\\palette\\Sky\\pal.pl2",
  background: "data\\global\\ui\\FrontEnd\\gameselectscreenEXP.dc6",
  /** The picture before the menu. */
  trademark: "data\\global\\ui\\FrontEnd\\trademarkscreenEXP.dc6",
  trademarkFont: "data\\local\\font\\latin\\fontformal12.dc6",
  trademarkFontTbl: "data\\local\\font\\latin\\fontformal12.tbl",
  /** Left and right halves. */
  logoFire: Object.freeze([
    "data\\global\\ui\\FrontEnd\\Q9logoFireLeft.DC6",
    "data\\global\\ui\\FrontEnd\\Q9logoFireRight.DC6",
  ] as const),
  logoBlack: Object.freeze([
    "data\\global\\ui\\FrontEnd\\Q9logoBlackLeft.DC6",
    "data\\global\\ui\\FrontEnd\\Q9logoBlackRight.DC6",
  ] as const),
  button: "data\\global\\ui\\FrontEnd\\WideButtonBlank.dc6",
  /** The online service's button. */
  button02: "data\\global\\ui\\FrontEnd\\WideButtonBlank02.dc6",
  shortButton: "data\\global\\ui\\CharSelect\\ShortButtonBlank.dc6",
  narrowButton: "data\\global\\ui\\FrontEnd\\NarrowButtonBlank.dc6",
  /** Button labels. */
  font: "data\\local\\font\\latin\\fontexocet10.dc6",
  fontTbl: "data\\local\\font\\latin\\fontexocet10.tbl",
  /** Headings of character selection and creation. */
  headingFont: "data\\local\\font\\latin\\font30.dc6",
  headingFontTbl: "data\\local\\font\\latin\\font30.tbl",
  smallFont: "data\\local\\font\\latin\\fontridiculous.dc6",
  smallFontTbl: "data\\local\\font\\latin\\fontridiculous.tbl",
  gatewayPanel: "data\\global\\ui\\FrontEnd\\GWListBox.dc6",
  gatewayButton: "data\\global\\ui\\FrontEnd\\CancelButtonBlank.dc6",
  gatewayHeadingFont: "data\\local\\font\\latin\\font24.dc6",
  gatewayHeadingFontTbl: "data\\local\\font\\latin\\font24.tbl",
  gatewayBodyFont: "data\\local\\font\\latin\\font8.dc6",
  gatewayBodyFontTbl: "data\\local\\font\\latin\\font8.tbl",
  gatewayRegionFont: "data\\local\\font\\latin\\fontformal12.dc6",
  gatewayRegionFontTbl: "data\\local\\font\\latin\\fontformal12.tbl",
  /** The version label, and the labels of the game itself. */
  versionFont: "data\\local\\font\\latin\\font16.dc6",
  versionFontTbl: "data\\local\\font\\latin\\font16.tbl",
  /** The menu pointer. */
  cursor: "data\\global\\ui\\CURSOR\\ohand.DC6",
} as const);
