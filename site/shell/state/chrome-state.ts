/**
 * The fonts and renderers that every game on screen is drawn with, local or joined. The builders in
 * `site/shell/display/chrome-builders.ts` fill the slots; an empty slot costs its own layer, never the frame.
 */
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import type { DatPalette } from "../../formats/palette.ts";
import type { GameCursor } from "../../hud/game-cursor.ts";
import type { PlateShade } from "../../hud/object-plate-shade.ts";
import type { PointerLayer } from "../../hud/pointer-layer.ts";

export interface ChromeState {
  /** The palette that the colours of name plates are indices of. */
  hoverPlatePalette: DatPalette | null;
  /** Font6: the automap's labels and a monster's type line. */
  automapFont: BitmapFont | null;
  /** The label font in a text colour of the current act. */
  groundLabelFont: ((colour: number) => BitmapFont) | null;
  plateShade: PlateShade | null;
  /** A script can switch the letters off to look at the plates alone. */
  hoverGlyphPainting: boolean;

  gameCursor: GameCursor | null;
  pointerLayer: PointerLayer | null;
}

export const createChromeState = (): ChromeState => ({
  hoverPlatePalette: null,
  automapFont: null,
  groundLabelFont: null,
  plateShade: null,
  hoverGlyphPainting: true,
  gameCursor: null,
  pointerLayer: null,
});
