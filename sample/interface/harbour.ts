/** Saltmere's shore on the automap: a picture in twenty cells that the game lays around the town's own signs. */
import { createCanvas } from "@napi-rs/canvas";
import { random } from "../art/noise.ts";
import { RAMPS } from "../art/palette.ts";
import { crop, type Picture, paint, picture } from "../art/picture.ts";
import { signCanvas } from "./signs.ts";

const CELL = { width: 160, height: 100, columns: 5, rows: 4 };
const WIDTH = CELL.width * CELL.columns;
const HEIGHT = CELL.height * CELL.rows;
/** The town's middle in the picture, and how far its corners lie from there. */
const TOWN = { x: 453, y: 218, across: 256, down: 128 };
const [SHORE, SHIP] = [RAMPS.stone[20]!, RAMPS.stone[27]!];
const SEA = RAMPS.blue[9]!;

/** A quay leads from the town to a ship; waves run along the shore. */
function drawn(scale: number): Picture {
  const canvas = createCanvas(WIDTH * scale, HEIGHT * scale);
  const context = canvas.getContext("2d");
  context.scale(scale, scale);
  context.lineWidth = 1 / scale;
  const line = (colour: string, ...points: readonly (readonly [number, number])[]) => {
    context.beginPath();
    for (const [x, y] of points) context.lineTo(x, y);
    context.strokeStyle = colour;
    context.stroke();
  };
  // A place by tiles from the middle of the lower right side: along the shore, and out to the sea.
  const place = (along: number, out: number) =>
    [TOWN.x + TOWN.across / 2 + (along + out) * 8, TOWN.y + TOWN.down / 2 + (out - along) * 4] as const;
  const nextRandom = random(71);
  line("red", ...Array.from({ length: 31 }, (_, n) => place(n - 16, 1.5 + nextRandom() * 1.2)));
  line("red", place(-7, 2), place(-7, 5), place(-5, 5), place(-5, 2));
  for (let out = 4; out < 13; out += 1.7) {
    for (let along = -13; along < 14; along += 2.5 + nextRandom() * 3) {
      if (Math.abs(along + 6) < 3.5) continue;
      const [x, y] = place(along, out + nextRandom());
      line("blue", [x - 5, y], [x - 2, y - 2], [x + 1, y], [x + 4, y - 2]);
    }
  }
  const [x, y] = place(-6, 7.5);
  context.drawImage(signCanvas("ship", 22), x - 11, y - 12, 22, 22);
  const { data } = context.getImageData(0, 0, canvas.width, canvas.height);
  return paint(picture(canvas.width, canvas.height), (column, row) => {
    const at = (row * canvas.width + column) * 4;
    if (data[at + 3]! < 110) return undefined;
    if (data[at + 1]! > 110) return SHIP;
    return data[at]! > data[at + 2]! ? SHORE : SEA;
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
