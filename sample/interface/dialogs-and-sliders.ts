/** Mouldings and small parts of the boxes that open over the game: frames, sliders, the gold dialog, Help. */
import { smooth } from "../art/easing.ts";
import { indexed, paintColours, painting } from "../art/painting.ts";
import { crop, type Picture, picture } from "../art/picture.ts";
import { studs } from "./frame.ts";
import { buttonSeats } from "./panel.ts";
import { band, box, octagon } from "./shapes.ts";
import { type Box, carve, cast, inset, lit, rise, type Slab, slab, straps, work } from "./slab.ts";
import { face } from "./small-buttons.ts";

const PITCH = 12;
/** Light from the forge on boxes that may be drawn anywhere. */
const FORGE = 0.4;
const loose = (box: Box): Slab => slab(box, { across: PITCH, down: PITCH, forge: FORGE });
const blank = (): Picture => picture(1, 1);

const LINE = 5;

/** A ridge of iron between two dark edges; `across` counts from one edge to the other. */
function ridge(stone: Slab, across: (x: number, y: number) => number): void {
  work(stone, stone.box, (x, y, i) => {
    const d = Math.min(across(x, y), LINE - across(x, y));
    if (d <= 0) return;
    stone.cover[i] = 1;
    stone.high[i] = 2.4 * smooth(0.4, 2, d);
    stone.rough[i] = 0;
    stone.iron[i] = 1;
    stone.tone[i] = d < 0.8 ? 0.18 : 1.05;
  });
}

/** From the outer edge of a corner to the ends of its arms, which reach the first piece of each run. */
const ARM = 19;
const STUD = 11;

/**
 * The moulding around boxes. The game lays each piece by its left column and bottom row, some pixels off the
 * line of the box, and lets the runs of a side overlap; so the offsets bring all of them onto that line.
 */
export function boxPieces(): Picture[] {
  const run = (upright: boolean, offsetX: number, offsetY: number): Picture => {
    const stone = loose(upright ? [0, 0, LINE, PITCH + 2] : [0, 0, PITCH + 2, LINE]);
    ridge(stone, upright ? (x) => x : (_x, y) => y);
    return indexed(lit(stone), offsetX, offsetY);
  };
  const corner = (right: boolean, bottom: boolean): Picture => {
    const stone = loose([0, 0, ARM, ARM]);
    stone.cover.fill(0);
    const u = (x: number) => (right ? ARM - x : x) - (STUD - LINE) / 2;
    const v = (y: number) => (bottom ? ARM - y : y) - (STUD - LINE) / 2;
    ridge(stone, (_x, y) => v(y));
    ridge(stone, (x) => u(x));
    const [left, top] = [right ? ARM - STUD : 0, bottom ? ARM - STUD : 0];
    carve(stone, [box(left, top, STUD, STUD, 4)], (d, i) => {
      stone.cover[i] = 1;
      stone.high[i] = 2.8 * smooth(0.6, 2, d);
      stone.iron[i] = 1;
      stone.rough[i] = 0;
      stone.tone[i] = d < 0.9 ? 0.18 : 0.95;
    });
    studs(stone, [[left + STUD / 2, top + STUD / 2]], 2.6);
    return indexed(lit(stone), right ? -2 : -5, bottom ? 3 : 1);
  };
  const [top, bottom] = [run(false, 0, -10), run(false, 0, -9)];
  const [left, right] = [run(true, 2, 0), run(true, 4, 0)];
  const times = (count: number, piece: Picture) => Array.from({ length: count }, () => piece);
  return [
    corner(false, false),
    corner(true, false),
    ...times(6, top),
    corner(false, true),
    corner(true, true),
    ...times(3, left),
    ...times(3, right),
    ...times(6, bottom),
  ];
}

/** Arrows, track and thumb of a list's slider. */
export function slider(): Picture[] {
  const arrow = (way: "up" | "down", held: boolean): Picture => {
    const stone = loose([0, 0, PITCH, PITCH]);
    face(stone, { shape: box(0, 0, PITCH, PITCH, 2), held });
    cast(stone, way, [2.5, 2.5 + (held ? 1 : 0), 7], { high: -1, tone: 0.2, heat: held ? 0.6 : 0 });
    return indexed(lit(stone));
  };
  const track = loose([0, 0, PITCH, PITCH]);
  work(track, track.box, (x, _y, i) => {
    const d = Math.min(x, PITCH - x);
    track.high[i] = 1.4 * smooth(0, 1, d) - 3 * smooth(1.4, 2.6, d);
    track.rough[i] = 0;
    track.tone[i] = d < 1.6 ? 0.8 : 0.24;
  });
  const thumb = (from: number, to: number): Picture => {
    const stone = loose([0, 0, PITCH + 2, PITCH]);
    const middle = box(2, from, 10, to - from, 3);
    face(stone, { shape: middle, tone: 1.3 });
    work(stone, [4, 0, 6, PITCH], (_x, y, i) => {
      if (stone.cover[i]) stone.high[i] = stone.high[i]! - 0.9 * Math.max(0, 1 - Math.abs((y % 4) - 2) / 0.8);
    });
    return indexed(lit(stone));
  };
  const far = PITCH * 2;
  return [
    ...Array.from({ length: 8 }, blank),
    arrow("down", false),
    arrow("up", false),
    arrow("down", true),
    arrow("up", true),
    blank(),
    indexed(lit(track)),
    thumb(-far, far),
    thumb(-far, PITCH),
    thumb(0, far),
  ];
}

/** The dialog that asks for an amount of gold. */
export function goldDialog(): Picture[] {
  const stone = slab([215, 139, 213, 160]);
  stone.cover.fill(0);
  rise(stone, [box(215, 139, 213, 160, 10)], {});
  carve(stone, [box(222, 146, 199, 146, 8)], (_d, i) => {
    stone.rough[i] = 1;
  });
  const fields = [box(226, 149, 191, 45, 5), box(253, 211, 139, 22, 4)];
  straps(stone, [box(222, 145, 199, 53, 9), box(220, 204, 176, 33, 9)], { high: 1.2, line: 0 });
  inset(stone, fields, { floor: 1.6, dark: 0.36 });
  inset(stone, [box(223, 207, 22, 27, 3)], { floor: 1.6 });
  buttonSeats(stone, [
    [250, 287],
    [355, 287],
  ]);
  straps(stone, [band(288, 271, 350, 271, 6)]);
  studs(stone, [[319, 271]], 3.4);
  return [indexed(lit(stone))];
}

/** Small arrows that count up and down. */
export function spinner(): Picture[] {
  return [false, true].flatMap((held) =>
    (["up", "down"] as const).map((way) => {
      const stone = loose([0, 0, 20, 12]);
      face(stone, { shape: box(0, 0, 20, 12, 3), held });
      cast(stone, way, [6.5, 2.5 + (held ? 1 : 0), 7], { high: -1, tone: 0.2, heat: held ? 0.6 : 0 });
      return indexed(lit(stone));
    }),
  );
}

/** A round hole for a gem, with its ring. */
export function gemSocket(): Picture[] {
  const stone = loose([0, 0, 28, 28]);
  work(stone, stone.box, (x, y, i) => {
    const far = Math.hypot(x - 14, y - 14);
    stone.cover[i] = far < 11.5 ? 1 : 0;
    stone.high[i] = 2 * smooth(11.5, 9.8, far) - 5 * smooth(9, 6.5, far);
    stone.iron[i] = 1;
    stone.rough[i] = 0;
    stone.tone[i] = far > 8.4 ? 1.2 : 0.22;
  });
  return [indexed(lit(stone))];
}

/** The sheet of Help: a narrow frame around the game, open below, with a seat for the button that closes it. */
export function helpBorder(): Picture[] {
  const stone = slab([0, 1, 800, 512]);
  stone.cover.fill(0);
  rise(stone, [box(0, 1, 800, 20), box(0, 1, 20, 512), box(780, 1, 20, 512)], {});
  inset(stone, [box(300, 4, 200, 14, 5)], { floor: 1.4, dark: 0.4 });
  rise(stone, [octagon(0, 1, 62), octagon(800, 1, 62), box(664, 1, 74, 78, 14)], { high: 4.4 });
  buttonSeats(stone, [[685, 56]]);
  inset(stone, [box(670, 61, 62, 13, 3)], { floor: 3, dark: 0.4 });
  for (const x of [6, 772]) cast(stone, "flame", [x, 8, 22], { high: -1.6, tone: 0.5, heat: 0.45 });
  const whole = indexed(lit(stone));
  const piece = (left: number, bottom: number, width: number, height: number) =>
    crop(whole, left, bottom - height, width, height);
  return [
    piece(0, 256, 66, 256),
    piece(0, 512, 20, 256),
    piece(66, 20, 256, 20),
    piece(322, 20, 213, 20),
    piece(535, 256, 245, 256),
    piece(780, 256, 20, 256),
    piece(780, 512, 20, 256),
  ];
}

/** A dot of light: an ember, or a pale one at the end of a line. */
export function bullet(colour: readonly [number, number, number]): Picture[] {
  const dot = paintColours(painting(8, 8), (x, y) => {
    const far = Math.hypot(x - 3.5, y - 3.5);
    if (far > 4) return undefined;
    const light = far > 3.2 ? 0.2 : 1.1 - 0.12 * Math.hypot(x - 2.5, y - 2.5);
    return [colour[0] * light, colour[1] * light, colour[2] * light];
  });
  return [indexed(dot)];
}
