/** Archive paths of character selection's art. */

export const SELECT_ASSETS = Object.freeze({
  background: "data\\global\\ui\\CharSelect\\characterselectscreenEXP.dc6",
  /** Around the selected card: a left and a right frame. */
  box: "data\\global\\ui\\CharSelect\\charselectbox.dc6",
  tall: "data\\global\\ui\\CharSelect\\TallButtonBlank.dc6",
  medium: "data\\global\\ui\\FrontEnd\\MediumButtonBlank.dc6",
  title: "data\\local\\font\\latin\\font42.dc6",
  titleTbl: "data\\local\\font\\latin\\font42.tbl",
  card: "data\\local\\font\\latin\\font16.dc6",
  cardTbl: "data\\local\\font\\latin\\font16.tbl",
  palette: "data\\global\\palette\\Sky\\pal.dat",
  pl2: "data\\global\\palette\\Sky\\pal.pl2",
  popup: "data\\global\\ui\\FrontEnd\\PopUpOKCancel.dc6",
  noticePopup: "data\\global\\ui\\FrontEnd\\PopUpOK.dc6",
  okCancel: "data\\global\\ui\\FrontEnd\\CancelButtonBlank.dc6",
  popupPalette: "data\\global\\palette\\fechar\\pal.dat",
});
