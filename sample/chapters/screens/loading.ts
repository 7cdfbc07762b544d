/** What is shown while a game loads: a stone door that opens, step by step, onto the forge. */
import { smooth } from "../../art/easing.ts";
import { fireColour, heat } from "../../art/fire.ts";
import { eachSpot, type Fire, firelight, type Ground, groundHeights, setStone } from "../../art/moonlight.ts";
import { texture } from "../../art/noise.ts";
import { indexed, painting, reduced } from "../../art/painting.ts";
import type { Picture } from "../../art/picture.ts";
import type { SampleFile } from "../../files.ts";
import { uiFile } from "../../ui-file.ts";

/**
 * SIZE is in finished pixels. The drawing happens on SIZE * FINE = 512 spots a side and is reduced
 * at the end.
 */
const SIZE = 256;
const FINE = 2;
const FRAMES = 10;
const MIDDLE = SIZE / 2;

const ground: Ground = {
  width: SIZE * FINE,
  height: SIZE * FINE,
  // The half puts each sample in the middle of its spot: column 0 gives -127.75 and column 511
  // gives 127.75, so both leaves mirror exactly around 0.
  across: (column) => (column + 0.5) / FINE - MIDDLE,
  down: (row) => (row + 0.5) / FINE - MIDDLE,
  scale: FINE,
};

const rough = texture(91, 6, 7);
const grain = texture(92, 32, 4);

/** Distance from the edge of the doorway: below 0 inside. */
const fromDoorway = (x: number, y: number) =>
  Math.max(Math.abs(x) - 74, Math.abs(y) - 100, 0.76 * Math.abs(x) + 0.65 * Math.abs(y) - 99);

/** One leaf, its inner edge at x = 0: iron bands, and half of a star with eight points. */
function leaf(x: number, y: number): number {
  let high = 3 * smooth(0, 2.5, x) + (rough(x / 260 + 0.3, y / 260) - 0.5) * 7;
  // Two bands, centred 62 above and below the middle and 7 to each side; rivets sit on them every
  // 17 pixels, the first at x = 4.5.
  const band = 7 - Math.abs(Math.abs(y) - 62);
  if (band > 0) {
    high = 7 + Math.min(1.6, band);
    const rivet = 2.8 - Math.hypot(((x + 4) % 17) - 8.5, Math.abs(y) - 62);
    high += Math.max(0, Math.min(2, rivet * 1.3));
  }
  const far = Math.hypot(x, y);
  // The angle to the nearest of eight spokes, from 0 on a spoke to an eighth of pi between two.
  // Adding 8.5 keeps the value before % positive, as % would keep a minus sign.
  const turn = Math.abs(((Math.atan2(y, x) / (Math.PI / 4) + 8.5) % 1) - 0.5) * (Math.PI / 4);
  // The straight edge from a tip to a notch: turn 0 gives 46, the greatest turn gives 22.
  const reach = (46 * 22 * Math.sin(Math.PI / 8)) / (22 * Math.sin(Math.PI / 8 - turn) + 46 * Math.sin(turn));
  const star = reach - far;
  // The star replaces bands and rivets beneath it, and a groove 3 wide sets it off from them.
  if (star > -3) high = star > 0 ? 5 + Math.min(9, star * 0.55) : -1;
  const ring = 3.4 - Math.abs(far - 52);
  // The larger height wins, so the ring does not cut into a band that it crosses.
  if (ring > 0) high = Math.max(high, 4 + Math.min(2, ring));
  return high;
}

function door(open: number, turn: number): Picture {
  // Half the width of the gap: 0 when shut, about 26 at half open, 62 at the end. The doorway
  // reaches 74 to each side, so a strip of both leaves stays in sight.
  const apart = 62 * open ** 1.25;
  const shut = (x: number) => Math.abs(x) >= apart;
  const map = groundHeights(ground, (x, y) => {
    const away = fromDoorway(x, y);
    const worn = (grain(x / 200, y / 200) - 0.5) * 1.5;
    // Subtracting apart moves the leaf's pattern along with it, instead of wiping it away in
    // place.
    if (away < 0) return shut(x) ? leaf(Math.abs(x) - apart, y) - 16 + worn : -60;
    // Three steps of 7 pixels climb outwards from the doorway, at -9, -3 and 3, each rounded by
    // the sine.
    const step = Math.floor(away / 7);
    if (away < 21) return -9 + step * 6 + Math.sin(((away % 7) / 7) * Math.PI) * 2.2 + worn;
    return 9 - smooth(22, 27, away) * 40 + worn;
  });
  // At open = 0 the strength is 0 too, so the shut door gets no light from the forge.
  const forge: Fire = { u: 0, v: 10, high: 4 + 26 * open, reach: 60 + 60 * open, strength: 3.2 * open ** 0.6 };
  const result = painting(ground.width, ground.height);
  eachSpot(map, ground, 0.9, (spot, x, y, pixel) => {
    const away = fromDoorway(x, y);
    if (away > 27) return;
    if (away < 0 && !shut(x)) {
      // The fire is strongest at the foot of the doorway and weakens towards the top and the
      // sides.
      const body = 0.98 - smooth(100, -100, y) * 0.66 - (x / 80) ** 2 * 0.16;
      const warmth = heat(x / 15 + 9, y / 29 + 9, turn, body, 93);
      // The leaves stand before the fire and shade its edges.
      const edge = smooth(0, 9, apart - Math.abs(x)) * 0.6 + 0.4;
      result.data.set([...fireColour((0.14 + 0.8 * warmth) * edge), 1], pixel * 4);
      return;
    }
    const stone = (0.72 + 0.7 * (rough(x / 240, y / 240) - 0.5)) * spot.open;
    setStone(result, pixel, stone, spot.moon * 1.15 + 0.14, firelight(spot, x, y, forge));
    result.data[pixel * 4 + 3] = smooth(27, 26, away);
  });
  return indexed(reduced(result, FINE));
}

export default function loading(): SampleFile[] {
  // The two divisors differ on purpose of range: open runs from 0 to exactly 1, turn only from 0
  // to 0.9. With FRAMES = 1 the first would divide 0 by 0.
  const frames = Array.from({ length: FRAMES }, (_, i) => door(i / (FRAMES - 1), i / FRAMES));
  return [uiFile("Loading\\loadingscreen.dc6", frames)];
}
