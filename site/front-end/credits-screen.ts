/** The credits: names and headings that roll upward until the player leaves. */

import type { BitmapFont } from "../drawing/bitmap-font.ts";
import { fnv1a } from "../drawing/drawlist.ts";
import { FRONTEND } from "../drawing/frontend-files.ts";
import { fontFiles } from "../drawing/load-font.ts";
import type { Measure } from "../drawing/wrap-text.ts";
import { textColourPalette } from "../formats/pl2.ts";
import { type Box, type CanvasPoint, inBox, middleOnCanvas, type TargetMap, toScene } from "../lib/scene.ts";
import type { ControlToken, FrontEndControl } from "./front-end-control.ts";
import { type ButtonArt, buttonArt, centredPen, drawButton, type SceneArt, sceneKit, stateShown } from "./scene-kit.ts";

const ASSETS = {
  background: "data\\global\\ui\\CharSelect\\creditsbckgexpand.dc6",
  text: "data\\local\\ui\\eng\\ExpansionCredits.txt",
  font: "data\\local\\font\\latin\\fontformal10.dc6",
  exitButton: "data\\global\\ui\\FrontEnd\\MediumButtonBlank.dc6",
} as const;

/** What the title doesn't have. */
export const CREDITS_FILES: readonly string[] = [
  ASSETS.background,
  ASSETS.text,
  ASSETS.exitButton,
  ...fontFiles(ASSETS.font),
];

const EXIT = { x: 33, y: 543, labelRise: 9 } as const;
const COLOURS = { red: 1, gold: 4 } as const;
/** 50 pixels a second at 60 updates. */
const TICKS_PER_PIXEL = 60 / 50;
/** Where the first line starts: just under the frame. */
const START = 605;

export interface CreditLabel {
  readonly sourceLine: number;
  readonly text: string;
  readonly x: number;
  readonly mode: keyof typeof COLOURS;
}

/** One or two labels that share a row. */
export interface CreditEvent {
  /** Pixels of scroll from the roll's beginning. */
  readonly start: number;
  readonly labels: readonly CreditLabel[];
}

export const decodeCredits = (bytes: Uint8Array): string[] =>
  new TextDecoder("utf-16le")
    .decode(bytes)
    .split(/\r?\n/)
    .map((line) => line.trim());

const isHeading = (line = "") => line.startsWith("*");

/** The labels of the row that begins with a line: none for an empty one, two for names that stand side by side. */
function rowLabels(lines: readonly string[], i: number, measure: Measure): readonly CreditLabel[] {
  const [line = "", next = ""] = [lines[i], lines[i + 1]];
  if (line === "") return [];
  if (!isHeading(line) && !isHeading(next) && next !== "") {
    return [
      { sourceLine: i, text: line, x: 400 - measure(line), mode: "gold" },
      { sourceLine: i + 1, text: next, x: 410, mode: "gold" },
    ];
  }
  const text = isHeading(line) ? line.slice(1) : line;
  const mode = isHeading(line) ? "red" : "gold";
  return [{ sourceLine: i, text, x: 405 - Math.trunc(measure(text) / 2), mode }];
}

export function scheduleCredits(lines: readonly string[], measure: Measure): CreditEvent[] {
  const events: CreditEvent[] = [];
  let start = 0;
  for (let i = 0; i < lines.length; ) {
    const labels = rowLabels(lines, i, measure);
    if (labels.length > 0) events.push({ start, labels });
    const wasHeading = isHeading(lines[i]);
    i += Math.max(labels.length, 1);
    if (wasHeading) start += 38;
    else if (isHeading(lines[i])) start += labels.length === 1 ? 57 : 38;
    else start += 19;
  }
  return events;
}

const creditsExitFrameIndex = (frames: ButtonArt["states"], pressed: boolean): number | undefined =>
  stateShown(frames, pressed)[0]?.index;

export interface CreditsOptions extends SceneArt {
  onExit(): void;
  /** A text of the game's string tables, by key; "" when there is none. */
  string(key: string): string;
}

export type CreditsScreen = ReturnType<typeof createCreditsScreen>;

export function createCreditsScreen(options: CreditsOptions) {
  const kit = sceneKit(options);
  const background = kit.background(ASSETS.background);
  const textBytes = options.read(ASSETS.text);
  const lines = decodeCredits(textBytes);
  const fonts: Readonly<Record<keyof typeof COLOURS, BitmapFont>> = {
    red: kit.font(ASSETS.font, COLOURS.red),
    gold: kit.font(ASSETS.font, COLOURS.gold),
  };
  const events = scheduleCredits(lines, (text) => fonts.gold.measure(text));
  const exitArt = buttonArt(kit.cels(ASSETS.exitButton), 1);
  const exitFont = kit.labelFont(FRONTEND.font, "sky");
  const exitLabel = options.string("strExit") || "EXIT";
  const exit: Box = { x: EXIT.x, y: EXIT.y, width: exitArt.width, height: exitArt.height };
  let pressed = false;
  /** What the last frame showed. */
  let lastTick = 0;
  let blitted: { readonly labels: readonly CreditLabel[]; readonly glyphs: number } = { labels: [], glyphs: 0 };
  const scrollAt = (tick: number) => Math.floor(tick / TICKS_PER_PIXEL);
  const paletteHash = (colour: number) =>
    fnv1a(textColourPalette(kit.tables("sky"), kit.palette("sky"), colour))
      .toString(16)
      .padStart(8, "0");

  const onExitButton = (...at: CanvasPoint) => inBox(exit, ...toScene(...at));

  function drawRoll(scroll: number): void {
    const margin = fonts.gold.cellHeight;
    const shown: CreditLabel[] = [];
    let glyphs = 0;
    for (const { start, labels } of events) {
      const anchor = START + start - scroll;
      if (anchor < -margin) continue;
      if (anchor > 600 + margin) break;
      for (const { text, x, mode } of labels) fonts[mode].drawAnchored(kit.context, text, x, anchor, () => glyphs++);
      shown.push(...labels);
    }
    blitted = { labels: shown, glyphs };
  }

  const screen = {
    page: () => null,
    controlAt: (...at: CanvasPoint) => (onExitButton(...at) ? "exit" : null),
    press(...at: CanvasPoint): ControlToken | null {
      pressed = onExitButton(...at);
      return pressed ? "exit" : null;
    },
    release(token: ControlToken, ...at: CanvasPoint): boolean {
      const armed = token === "exit" && pressed;
      pressed = false;
      return armed && screen.click(...at);
    },
    click(...at: CanvasPoint): boolean {
      if (!onExitButton(...at)) return false;
      options.onExit();
      return true;
    },
    cancel(): void {
      pressed = false;
    },
    targets: (w: number, h: number): TargetMap => ({ EXIT: middleOnCanvas(exit, w, h) }),
    draw(out: CanvasRenderingContext2D, w: number, h: number, tick: number): void {
      kit.drawBackground(background);
      lastTick = tick;
      drawRoll(scrollAt(tick));
      drawButton(kit.context, exitArt, pressed, exit.x, exit.y);
      const pen = centredPen(exitFont, exitLabel, exit.x, exit.width);
      exitFont.drawAnchored(kit.context, exitLabel, pen, exit.y + exit.height - EXIT.labelRise);
      kit.present(out, w, h, background.path);
    },
    get evidence() {
      const { canvas, placements } = background.tiled;
      return {
        background: { path: ASSETS.background, size: [canvas.width, canvas.height], frames: placements.length },
        text: { path: ASSETS.text, encoding: "utf-16le", bytes: textBytes.length, lines: lines.length },
        font: { path: ASSETS.font, width: fonts.gold.measure("Quorvath"), lineHeight: fonts.gold.lineHeight },
        paletteHashes: { red: paletteHash(COLOURS.red), gold: paletteHash(COLOURS.gold) },
        events: events.length,
        exit: {
          path: ASSETS.exitButton,
          label: exitLabel,
          box: exit,
          pressed,
          frame: creditsExitFrameIndex(exitArt.states, pressed),
        },
        tick: lastTick,
        scroll: scrollAt(lastTick),
        ...blitted,
      };
    },
  };
  return screen satisfies FrontEndControl;
}
