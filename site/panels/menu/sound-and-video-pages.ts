/** The sound and video pages of the game menu. */
import { actArt } from "../../drawing/act-art.ts";
import { DRAW_MODE, recordPrim } from "../../drawing/drawlist.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { type CanvasPoint, drawInScene, type Point, type TargetMap, toCanvas, toScene } from "../../lib/scene.ts";
import { NPC_SPEECH_CYCLE } from "../../npc/npc-speech-setting.ts";
import { createMenuPainter } from "./menu-art.ts";
import {
  isOnBar,
  knobX,
  type LiveRow,
  OPTIONS_PAGE_LAYOUT,
  OPTIONS_PAGE_ROWS,
  OPTIONS_PAGE_TITLES,
  type OptionRow,
  type OptionsPageName,
  optionRowY,
  optionsPageRowAt,
  type Slider,
} from "./options-rows.ts";

export interface OptionsPagesOptions {
  readonly read: ReadAsset;
  readonly documentObject: CanvasSource;
  readonly initialVolume: { readonly sound: number; readonly music: number };
  readonly initialNpcSpeech: number;
  /** An index of `VIDEO_RESOLUTIONS`, or `WINDOW_SIZE`. */
  readonly initialResolution: number;
  onVolume(key: "sound" | "music", value: number): void;
  onNpcSpeech(mode: number): void;
  onResolution(index: number): void;
}

/** These pages keep the first act's palette everywhere. */
const ACT = 1;
const PENTAGRAM_OFFSET = 15;
const widget = (name: string) => `data\\global\\ui\\widgets\\${name}.dc6`;
/** The draw modes of the shade left and right of the knob, and how far the knob hangs below its row. */
const SLIDER_LOOK = { OptBar: { shades: [2, 0], knobDy: 0 }, OptBarC: { shades: [1, 1], knobDy: 1 } } as const;
const SLIDER = { barX: [340, 596], top: -28, bottom: 2 } as const;
/**
 * No font is as high and heavy as the carved words beside this text: a larger one is shrunk, and its letters are struck
 * three times, each time a little further to the right.
 */
const VALUE_TEXT = {
  ...{ font: "font42", colour: TEXT_COLOUR.orange, shadow: "#701c00" },
  ...{ right: 625, bottom: 6, scale: 0.8, strikes: [-2, -1, 0] },
} as const;
const ROW_MIDDLE = (SLIDER.top + SLIDER.bottom) / 2;
/** The distance between two of the 21 positions of a volume. */
const STEP = 0.05;

export type SliderPoints = Readonly<Record<"now" | "less" | "more", Point>>;

export function createOptionsPages(options: OptionsPagesOptions) {
  const art = actArt(options.read, options.documentObject);
  const painter = createMenuPainter(art);
  /** By row key. Lighting, shadows, gamma and contrast change nothing but their own row. */
  const state: Record<string, number> = {
    ...options.initialVolume,
    npcspeech: options.initialNpcSpeech,
    resolution: options.initialResolution,
  } satisfies Record<LiveRow, number>;
  const listeners: Readonly<Record<string, (value: number) => void>> = {
    sound: (value) => options.onVolume("sound", value),
    music: (value) => options.onVolume("music", value),
    npcspeech: options.onNpcSpeech,
    resolution: options.onResolution,
  } satisfies Record<LiveRow, (value: number) => void>;
  let page: OptionsPageName | null = null;
  let selected = 0;

  const rows = () => (page ? OPTIONS_PAGE_ROWS[page] : []);
  const rowAt = (...point: CanvasPoint) => (page ? optionsPageRowAt(page, ...toScene(...point)) : -1);
  const valueOfRow = ({ key, slider }: OptionRow) => state[key] ?? slider?.initial ?? 0;

  function show(name: OptionsPageName | null): void {
    page = name;
    selected = rows().length - 1;
  }

  function nextValue(row: OptionRow, x: number): number {
    if (row.slider) return row.slider.valueAt(x);
    const cycle = row.key === "npcspeech" ? NPC_SPEECH_CYCLE : [...(row.values ?? []).keys()];
    return cycle[(cycle.indexOf(valueOfRow(row)) + 1) % cycle.length]!;
  }

  function click(...point: CanvasPoint): void {
    const index = rowAt(...point);
    const row = rows()[index];
    if (!row) return;
    selected = index;
    const [x] = toScene(...point);
    if (row.key === "previous") {
      show(null);
    } else if (!row.dim && (!row.slider || isOnBar(x))) {
      const value = nextValue(row, x);
      state[row.key] = value;
      listeners[row.key]?.(value);
    }
  }

  function drawSlider(ctx: CanvasRenderingContext2D, { bar }: Slider, value: number, y: number, dim: boolean): void {
    const { shades, knobDy } = SLIDER_LOOK[bar];
    const knob = knobX(value);
    const { trackX1, trackX2, halfKnob } = OPTIONS_PAGE_LAYOUT;
    const edges = [trackX1, knob + halfKnob, trackX2] as const;
    const [top, bottom] = [y + SLIDER.top, y + SLIDER.bottom];
    for (const side of [0, 1] as const) {
      const [left, right] = [edges[side], edges[side + 1]!];
      ctx.fillStyle = `rgba(0, 0, 0, ${(shades[side] + 1) / 4})`;
      ctx.fillRect(left, top, right - left, bottom - top);
      recordPrim("box", left, top, right, bottom, 0, shades[side]);
    }
    SLIDER.barX.forEach((x, frame) => painter.draw(ctx, ACT, { path: widget(bar), frame, x }, bottom, { dim }));
    painter.draw(ctx, ACT, { path: widget("OptSkull"), frame: 0, x: knob }, y + knobDy, { dim });
  }

  function drawValueText(ctx: CanvasRenderingContext2D, text: string, y: number): void {
    const font = art.font(ACT, VALUE_TEXT.font, VALUE_TEXT.colour);
    const { scale, right: left, bottom, shadow, strikes } = VALUE_TEXT;
    drawInScene(ctx, { scale, left, top: y + bottom }, () => {
      ctx.shadowColor = shadow;
      ctx.shadowOffsetX = ctx.shadowOffsetY = 1;
      for (const shift of strikes) font.drawAnchored(ctx, text, shift - font.measure(text), 0);
    });
  }

  return {
    click,
    get page() {
      return page;
    },
    open: (name: OptionsPageName) => show(name),
    close: () => show(null),
    hover(...point: CanvasPoint): void {
      if (rowAt(...point) >= 0) selected = rowAt(...point);
    },
    keyAt: (...point: CanvasPoint): string | undefined => rows()[rowAt(...point)]?.key,
    isSlider: (...point: CanvasPoint): boolean => rows()[rowAt(...point)]?.slider !== undefined,
    targets: (w: number, h: number): TargetMap =>
      Object.fromEntries(rows().map(({ key }, index) => [key, toCanvas(400, optionRowY(index) + ROW_MIDDLE, w, h)])),
    /** By row: where a press leaves the slider's value as it is, and where it turns it a step down and up. */
    sliders(w: number, h: number): Readonly<Record<string, SliderPoints>> {
      const movable = rows().flatMap((row, index) => {
        const { key, slider, dim } = row;
        if (!slider || dim) return [];
        const pointOf = (value: number) => toCanvas(slider.xOf(value), optionRowY(index) + ROW_MIDDLE, w, h);
        const value = valueOfRow(row);
        return [[key, { now: pointOf(value), less: pointOf(value - STEP), more: pointOf(value + STEP) }] as const];
      });
      return Object.fromEntries(movable);
    },
    /** The context is in the 800 × 600 frame already. */
    draw(ctx: CanvasRenderingContext2D, tick: number): void {
      if (!page) return;
      const title = `${page.toUpperCase()} OPTIONS`;
      painter.drawLine(ctx, ACT, OPTIONS_PAGE_TITLES[page], OPTIONS_PAGE_LAYOUT.titleY, title);
      rows().forEach((row, index) => {
        const { key, cels, values, slider, dim = false } = row;
        const [y, value] = [optionRowY(index), valueOfRow(row)];
        const shown = values?.[value];
        const isPicture = shown && shown.cels.length > 0;
        const words = isPicture ? `${key}: ${shown.words}` : key;
        painter.drawLine(ctx, ACT, [...cels, ...(shown?.cels ?? [])], y, words.toUpperCase(), { dim });
        if (shown && !isPicture) drawValueText(ctx, shown.words, y);
        if (slider) drawSlider(ctx, slider, value, y, dim);
      });
      painter.drawPentagrams(ctx, ACT, optionRowY(selected) + PENTAGRAM_OFFSET, tick);
    },
    get evidence() {
      const shown = rows().map((row, index) => ({
        key: row.key,
        y: optionRowY(index),
        mode: row.dim ? DRAW_MODE.half : DRAW_MODE.opaque,
        knobX: row.slider ? knobX(valueOfRow(row)) : null,
      }));
      return { page, selected: rows()[selected]?.key ?? null, state: { ...state }, rows: shown };
    },
  };
}
