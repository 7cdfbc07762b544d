/** The words that the game shows as pictures: its menus, the death lines, the names of levels. */
import { createCanvas } from "@napi-rs/canvas";
import { face, type Weight } from "../../art/letters.ts";
import { texture } from "../../art/noise.ts";
import { indexed, type Painting, reduced } from "../../art/painting.ts";
import type { RampName } from "../../art/palette.ts";
import { crop, type Picture } from "../../art/picture.ts";
import { heights, inside, relief } from "../../art/relief.ts";
import type { SampleFile } from "../../files.ts";
import { sheet } from "../../writers/dc6.ts";

const FINE = 4;
const MARGIN = 3;
const rough = texture(101, 16, 5);

interface Style {
  readonly weight: Weight;
  readonly capitals: number;
  /** Width of the letters as a share of their natural width. */
  readonly narrow: number;
  readonly ramp: RampName;
  readonly light: number;
}

const LARGE: Style = { weight: "black", capitals: 25, narrow: 0.94, ramp: "ember", light: 0.62 };
const SMALL: Style = { weight: "black", capitals: 19, narrow: 0.88, ramp: "ember", light: 0.62 };
/** The game tints these. */
const TINTED: Style = { weight: "bold", capitals: 27, narrow: 1, ramp: "grey", light: 0.86 };

/** How far the text reaches below its baseline. */
const descent = (text: string, capitals: number) => (/[Q,]/.test(text) ? Math.ceil(capitals * 0.3) : 0);

/** Letters with a ridge, cast in metal, hotter at their feet, in a dark line that holds them on any ground. */
function cast(text: string, { weight, capitals, narrow, ramp, light }: Style): Painting {
  const measure = createCanvas(1, 1).getContext("2d");
  measure.font = face(weight, capitals * FINE);
  measure.letterSpacing = `${FINE}px`;
  const width = Math.ceil((measure.measureText(text).width * narrow) / FINE) + 2 * MARGIN;
  const height = capitals + 2 * MARGIN + descent(text, capitals);
  const draw = (outline: number) => {
    const canvas = createCanvas(width * FINE, height * FINE);
    const context = canvas.getContext("2d");
    context.font = measure.font;
    context.letterSpacing = measure.letterSpacing;
    context.translate(MARGIN * FINE, (MARGIN + capitals) * FINE);
    context.scale(narrow, 1);
    context.fillText(text, 0, 0);
    context.lineWidth = outline * 2 * FINE;
    context.lineJoin = "round";
    if (outline > 0) context.strokeText(text, 0, 0);
    return inside(canvas).at;
  };
  const letter = draw(0);
  const line = draw(1.5);
  const across = width * FINE;
  const map = heights(across, height * FINE, (x, y) => {
    const depth = Math.min(letter[y * across + x]!, capitals * 0.1 * FINE);
    return depth * 0.75 + (rough(x / 400, y / 400) - 0.5) * 3;
  });
  const hotter = (y: number) => 0.86 + 0.26 * (y / FINE / height);
  return reduced(
    relief(map, {
      ramp,
      light,
      hollows: 0,
      grain: (x, y) => (letter[y * across + x]! > 0 ? (ramp === "ember" ? hotter(y) : 1.1 - 0.25 * hotter(y)) : 0),
      cover: (x, y) => Math.min(1, line[y * across + x]!),
    }),
    FINE,
  );
}

type Side = "left" | "middle" | "right";

/** A word and the place that the menu keeps for it: its width and the side it leans on. A pair is cut at 256. */
type Word = readonly [name: string, text: string, room: number, side: Side, style: Style, pair?: "pair"];

const WORDS: readonly Word[] = [
  ["options", "OPTIONS", 162, "middle", LARGE],
  ["exit", "SAVE AND EXIT GAME", 436, "middle", LARGE, "pair"],
  ["returntogame", "RETURN TO GAME", 358, "middle", LARGE, "pair"],
  ["soundoptions", "SOUND OPTIONS", 310, "middle", LARGE, "pair"],
  ["videooptions", "VIDEO OPTIONS", 296, "middle", LARGE, "pair"],
  ["automapoptions", "AUTOMAP OPTIONS", 380, "middle", LARGE, "pair"],
  ["cfgoptions", "CONFIGURE CONTROLS", 424, "middle", LARGE, "pair"],
  ["previous", "PREVIOUS MENU", 314, "middle", LARGE, "pair"],
  ["SPrevious", "PREVIOUS MENU", 232, "middle", SMALL],
  ["Full", "FULL SCREEN", 180, "right", SMALL],
  ["Mini", "MINI MAP", 131, "right", SMALL],
  ["SmallYes", "YES", 51, "right", SMALL],
  ["SmallNo", "NO", 40, "right", SMALL],
  ["SmallOn", "ON", 40, "right", SMALL],
  ["SmallOff", "OFF", 51, "right", SMALL],
  ["Everything", "EVERYTHING", 173, "right", SMALL],
  ["AudioText", "AUDIO AND TEXT", 260, "right", SMALL, "pair"],
  ["AudioOnly", "AUDIO ONLY", 184, "right", SMALL],
  ["TextOnly", "TEXT ONLY", 169, "right", SMALL],
  ["800x600", "800X600", 135, "right", SMALL],
  ["High", "HIGH", 57, "right", SMALL],
  ["Low", "LOW", 66, "right", SMALL],
  ["AutoMapMode", "AUTOMAP SIZE", 0, "left", SMALL],
  ["AutoMapFade", "FADE", 0, "left", SMALL],
  ["AutoMapCenter", "CENTER WHEN CLEARED", 0, "left", SMALL, "pair"],
  ["AutoMapParty", "SHOW PARTY", 0, "left", SMALL],
  ["AutoMapPartyNames", "SHOW NAMES", 0, "left", SMALL],
  ["Sound", "SOUND", 0, "left", SMALL],
  ["Music", "MUSIC", 0, "left", SMALL],
  ["3DBias", "3D BIAS", 0, "left", SMALL],
  ["3DSound", "3D SOUND", 0, "left", SMALL],
  ["EAX", "ROOM ECHO", 0, "left", SMALL, "pair"],
  ["NPCSpeech", "NPC SPEECH", 0, "left", SMALL],
  ["Resolution", "RESOLUTION", 0, "left", SMALL],
  ["Perspective", "PERSPECTIVE", 0, "left", SMALL],
  ["Gamma", "GAMMA", 0, "left", SMALL],
  ["Contrast", "CONTRAST", 0, "left", SMALL],
  ["LightQuality", "LIGHTING QUALITY", 0, "left", SMALL, "pair"],
  ["BlendShadow", "BLENDED SHADOWS", 0, "left", SMALL, "pair"],
];

/** Lines that stand alone in the middle of the screen, their frames laid side by side. */
const LINES: readonly (readonly [name: string, text: string, capitals?: number])[] = [
  ["youdiedhardcore", "YOU HAVE DIED"],
  ["youdiedinst", "PRESS ESC, START OR TAP TO CONTINUE", 18],
  ["act1\\field", "ASHEN REACH"],
  ["act1\\crypt", "THE COLD FORGE"],
];

const CUT = 256;
const inTwo = (word: Picture): Picture[] =>
  [0, CUT].map((left) => ({
    ...crop(word, left, 0, left === 0 ? CUT : Math.max(1, word.width - CUT), word.height),
    offsetX: word.offsetX,
    offsetY: word.offsetY,
  }));

function wordFrames([, text, room, side, style, pair]: Word): Picture[] {
  const drawn = cast(text, style);
  const spare = room - drawn.width;
  const offsetX = { left: 0, middle: Math.floor(spare / 2), right: spare }[side];
  const word = indexed(drawn, offsetX, MARGIN + descent(text, style.capitals));
  return pair ? inTwo(word) : [word];
}

export default function words(): SampleFile[] {
  const file = (name: string, frames: readonly Picture[]): SampleFile => ({
    archive: "q9data",
    path: `data\\local\\ui\\eng\\${name}.dc6`,
    bytes: sheet(frames),
  });
  return [
    ...WORDS.map((word) => file(word[0], wordFrames(word))),
    ...LINES.map(([name, text, capitals = TINTED.capitals]) =>
      file(name, inTwo(indexed(cast(text, { ...TINTED, capitals })))),
    ),
  ];
}
