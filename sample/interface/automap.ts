/** The signs of the automap, as if scratched into glass: thin pale lines, a tile of the world to a sign. */
import { RAMPS } from "../art/palette.ts";
import { type Picture, picture } from "../art/picture.ts";

/** `#` is a line, `~` water, `*` a light, `o` gold, `"` leaves. */
const INK: Readonly<Record<string, number | undefined>> = {
  "#": RAMPS.stone[27],
  "~": RAMPS.blue[10],
  "*": RAMPS.ember[18],
  o: RAMPS.gold[12],
  '"': RAMPS.moss[19],
};

const WIDTH = 16;
const HEIGHT = 32;
/** Row of a tile's upper corner, which stands at column 8. */
const CORNER = 22;

type Drawing = readonly string[];

/** Rows from the tile's upper corner; the large map shows a tile 16 wide and 8 high. */
const LARGE: readonly Drawing[] = [
  [],
  ["      ##", "    ##", "  ##", "##"],
  ["        ##", "          ##", "            ##", "              ##"],
  ["      ####", "    ##    ##", "  ##        ##", "##            ##"],
  ["       ##", "      #  #", "       ##"],
  [],
  ["", "       ##", "      #  #", "     ######"],
  ["", "     #####", "    #o###o#", "    #######", "    #     #", "    #######"],
  ["       **", "     ******", "   **  **  **", "     ******", "       **"],
  ["", "    #######", "    #  o  #", "    #######"],
  ["     ######", "     #    #", "     # ** #", "     # ** #", "     #    #"],
  ["", "   ~~    ~~", " ~~  ~~~~  ~~"],
  ["", "       ##", "", "   ##      ##", "", "       ##"],
  ["", '     ""  ""', '   "" """" ""', '     ""  ""'],
];

const SMALL: readonly Drawing[] = [
  [],
  ["      ##", "    ##"],
  ["        ##", "          ##"],
  ["      ####", "    ##    ##"],
  ["       ##"],
  [],
  ["", "      ###"],
  ["      ####", "      #oo#", "      ####"],
  ["       **", "     ******", "       **"],
  ["      ####", "      #oo#"],
  ["      ####", "      #**#", "      #  #"],
  ["", "    ~~  ~~", "      ~~"],
  ["", "       ##"],
  ["", '     "" ""', '      """'],
];

function drawn(rows: Drawing): Picture {
  const result = picture(WIDTH, HEIGHT);
  rows.forEach((row, y) => {
    [...row].forEach((sign, x) => {
      const ink = INK[sign];
      if (ink === undefined) return;
      const at = (CORNER + y) * WIDTH + x;
      result.pixels[at] = ink;
      result.opaque[at] = 1;
    });
  });
  return result;
}

export const largeSigns = (): Picture[] => LARGE.map(drawn);
export const smallSigns = (): Picture[] => SMALL.map(drawn);
