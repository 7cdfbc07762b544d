/** The harbour's sign on Saltmere's automap: a ship off the quay, in the twenty cells that the game lays over a town. */
import { RAMPS } from "../art/palette.ts";
import { crop, type Picture, paint, picture } from "../art/picture.ts";
import { signCanvas } from "./signs.ts";

const CELL = { width: 160, height: 100, columns: 5, rows: 4 };
/** The middle of the ship, 8 tiles across and 4 down from the middle of the map. */
const SHIP = { x: 485, y: 266, size: 22 };

function drawn(scale: number): Picture {
  const size = SHIP.size * scale;
  const [left, top] = [SHIP.x * scale - size / 2, SHIP.y * scale - size / 2].map(Math.round) as [number, number];
  const { data } = signCanvas("ship", size).getContext("2d").getImageData(0, 0, size, size);
  return paint(picture(CELL.width * CELL.columns * scale, CELL.height * CELL.rows * scale), (x, y) => {
    const [column, row] = [x - left, y - top];
    const isOff = column < 0 || row < 0 || column >= size || row >= size;
    return isOff || data[(row * size + column) * 4 + 3]! < 110 ? undefined : RAMPS.stone[27];
  });
}

/** Two towns of twenty cells; the game chooses one of them by the map that was built. Ours is the same in both. */
export function harbour(scale: number): Picture[] {
  const whole = drawn(scale);
  const [width, height] = [CELL.width * scale, CELL.height * scale];
  const cells = Array.from({ length: CELL.columns * CELL.rows }, (_, n) =>
    crop(whole, (n % CELL.columns) * width, Math.floor(n / CELL.columns) * height, width, height),
  );
  return [...cells, ...cells];
}
