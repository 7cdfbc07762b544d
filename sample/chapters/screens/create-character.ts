/** The background of the screen where characters are made, and its camp fire. */
import { fireColour, heat } from "../../art/fire.ts";
import { indexed, paintColours, painting } from "../../art/painting.ts";
import type { Picture } from "../../art/picture.ts";
import type { SampleFile } from "../../files.ts";
import { BACKDROPS, backdropFiles, groundOf } from "../../screens/backdrop.ts";
import { paintCamp } from "../../screens/camp.ts";
import { uiFile } from "../../ui-file.ts";

const WIDTH = 84;
const HEIGHT = 104;
const TURN = 16;

/** Tongues of fire over a few crossed logs; the game adds them to the picture. */
function campfire(turn: number): Picture {
  const result = painting(WIDTH, HEIGHT);
  paintColours(result, (x, y) => {
    const side = (x + 0.5 - WIDTH / 2) / (WIDTH / 2);
    const up = (HEIGHT - 8 - y) / (HEIGHT - 8);
    const bed = up < 0.06 ? ((0.06 - up) / 0.14) ** 2 * 2 : 0;
    const body = 1.04 - Math.max(0, up) * 0.78 - (side / (0.78 - Math.max(0, up) * 0.42)) ** 2 * 0.55 - bed;
    const warmth = heat(x / 15, y / 26, turn, body, 71);
    return warmth > 0.03 ? fireColour(warmth * 0.92) : undefined;
  });
  return indexed(result, -WIDTH / 2, 4);
}

export default function createCharacter(): SampleFile[] {
  const backdrop = BACKDROPS.charactercreationscreenexp;
  const path = "FrontEnd\\charactercreationscreenEXP";
  const flames = Array.from({ length: TURN + 1 }, (_, frame) => campfire(frame / TURN));
  return [...backdropFiles(backdrop, path, paintCamp(groundOf(backdrop, 0.75))), uiFile("FrontEnd\\fire.DC6", flames)];
}
