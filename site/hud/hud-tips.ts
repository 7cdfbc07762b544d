/**
 * The one-line texts that name a HUD control under the pointer. The engine decides whether the pointer is on a control
 * and where its text goes; the page words and draws it. A control whose export is missing has no text.
 */
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import { callWithBuffer, type Engine } from "../engine/engine.ts";
import type { LeadingArgumentsOf } from "../engine/exports/exports.ts";
import { HUD_BAR_TIP, type HudBarTip, TIP_POINT } from "../engine/records/hud.ts";
import { TEXT_COLOUR } from "../engine/values.ts";
import { clamp } from "../lib/numbers.ts";
import { text as textField } from "../lib/record.ts";
import { inBox } from "../lib/scene.ts";
import type { BindingsView } from "../panels/controls/control-bindings.ts";
import { type ControlFunction, slotOfFunction } from "../panels/controls/control-slots.ts";
import type { Experience, Stamina } from "./control-bars.ts";
import { type ByMiniIcon, MINI_ICONS } from "./control-layout.ts";
import { groundLabelPlate, labelPlate, shadePlate } from "./hover-lifebar.ts";

export interface HudTip {
  readonly bar?: "experience" | "stamina" | "stats" | "skill" | "belt";
  readonly text: string;
  /** The plate's centre, or with `left` its left edge; and the row two above its bottom. */
  readonly x: number;
  readonly y: number;
  readonly left?: boolean;
  /** The engine's `TEXT_COLOUR` for a bar's text. The plate is drawn in the font's own colours all the same. */
  readonly color?: number;
}

/** Returns a text of the string tables. */
type Lang = (index: number) => string;

export interface TipQuery {
  /** The page always has one. Without it only the two bars have a text. */
  readonly engine: Engine | null;
  readonly lang: Lang;
  /** The size of the view and the pointer in it. */
  readonly at: readonly [w: number, h: number, x: number, y: number];
}

const STRING = { experience: 4163, stamina: 4164, keySuffix: 4178 } as const;
const EXPERIENCE_BAR = 1;
const STAMINA_BAR = 2;
const FORMATTED = textField(0, 512);

/** Returns an empty text when the engine can't word it. */
function formatByEngine(engine: Engine, index: number, a: number, b: number): string {
  if (!engine.has("q9_client_format_string")) return "";
  const { size } = FORMATTED;
  return engine.withScratch(size, (out) =>
    engine.call("q9_client_format_string", index, a, b, BigInt(out), size) > 0
      ? FORMATTED.get(engine.view(out, size), 0)
      : "",
  );
}

/** Puts the first number in the first placeholder, and the second in every later one. */
function formatString({ engine, lang }: TipQuery, index: number, a: number, b: number): string {
  const formatted = engine && formatByEngine(engine, index, a, b);
  let placeholders = 0;
  return formatted || lang(index).replace(/%[ud]/g, () => `${placeholders++ === 0 ? a : b}`);
}

/** The bar under the pointer, and where its text goes. `value` is the stamina to show. */
interface BarHit extends HudBarTip {
  readonly bar: number;
}

interface BarStamina extends Stamina {
  /** The engine's flag for stamina above its maximum. Only scripts set it. */
  readonly staminaOverMax?: boolean;
}

function engineBarHit(engine: Engine, at: TipQuery["at"], stamina: BarStamina): BarHit | null {
  if (!engine.has("q9_client_hud_bar_tip")) return null;
  const { value, maximum, staminaOverMax = false } = stamina;
  return engine.withScratch(HUD_BAR_TIP.size, (out) => ({
    bar: engine.call("q9_client_hud_bar_tip", ...at, value, maximum, Number(staminaOverMax), BigInt(out)),
    ...HUD_BAR_TIP.read(engine.view(out, HUD_BAR_TIP.size)),
  }));
}

function ownBarHit([w, h, px, py]: TipQuery["at"], { value, maximum }: Stamina): BarHit | null {
  const centre = Math.trunc(w / 2);
  if (inBox({ x: centre - 146, y: h - 43, width: 124, height: 10 }, px, py)) {
    return { bar: EXPERIENCE_BAR, x: centre - 146, y: h - 51, colour: TEXT_COLOUR.white, value: 0 };
  }
  if (!inBox({ x: centre - 127, y: h - 27, width: 103, height: 19 }, px, py)) return null;
  const colour = value > maximum ? TEXT_COLOUR.blue : TEXT_COLOUR.white;
  return { bar: STAMINA_BAR, x: centre - 76, y: h - 52, colour, value: Math.min(value, maximum) };
}

export function hudBarTooltip(query: TipQuery, points: Experience, stamina: BarStamina): HudTip | null {
  const { engine, at } = query;
  const hit = engine ? engineBarHit(engine, at, stamina) : ownBarHit(at, stamina);
  if (!hit || hit.bar === 0) return null;
  const { bar, x, y, colour: color, value } = hit;
  if (bar !== EXPERIENCE_BAR) {
    return { bar: "stamina", text: formatString(query, STRING.stamina, value, stamina.maximum), x, y, color };
  }
  const text = formatString(query, STRING.experience, points.experience >>> 0, points.nextExperience >>> 0);
  return { bar: "experience", text, x, y, color };
}

type PointExport = "q9_client_level_btn_tip" | "q9_client_mini_tip" | "q9_client_belt_toggle_tip";

/** Returns the export's result with the point that it wrote; null when it is missing or returns 0. */
function askPoint<Name extends PointExport>(engine: Engine | null, name: Name, ...args: LeadingArgumentsOf<Name>) {
  if (!engine?.has(name)) return null;
  return engine.withScratch(TIP_POINT.size, (out) => {
    const result = callWithBuffer(engine, name, args, BigInt(out));
    return result === 0 ? null : { result, point: TIP_POINT.read(engine.view(out, TIP_POINT.size)) };
  });
}

const LEVEL_TIPS = [
  { bar: "stats", string: 3986 },
  { bar: "skill", string: 3987 },
] as const;

/** `lit`: for each of the two add-point buttons, whether it has points to spend. */
export function levelButtonTooltip({ engine, lang, at }: TipQuery, lit: readonly boolean[]): HudTip | null {
  const hit = askPoint(engine, "q9_client_level_btn_tip", ...at);
  const tip = hit && lit[hit.result - 1] && LEVEL_TIPS[hit.result - 1];
  return tip ? { bar: tip.bar, text: lang(tip.string), ...hit.point } : null;
}

export function beltToggleTip({ engine, lang, at }: TipQuery, open: boolean): HudTip | null {
  const hit = askPoint(engine, "q9_client_belt_toggle_tip", ...at, Number(open));
  return hit && { bar: "belt", text: lang(hit.result), ...hit.point };
}

const numbered = (prefix: string, first: number, last: number, base: number) =>
  Array.from({ length: last - first + 1 }, (_, i) => [`${prefix}${first + i}`, base + first + i] as const);

const KEY_STRINGS: ReadonlyMap<string, number> = new Map([
  ...Object.entries({ Tab: 3791, Enter: 3793, Shift: 3794, Ctrl: 3795, Alt: 3796, Space: 3799 }),
  ...Object.entries({ "Print Screen": 3805, "~": 3856 }),
  ...numbered("Num Pad ", 0, 9, 3809),
  ...numbered("Mouse ", 1, 5, 3763),
  ...numbered("F", 1, 12, 3824),
]);

/** A key's name in the player's language; letters and digits name themselves. */
function keyLabel(name: string, lang: Lang): string {
  const index = KEY_STRINGS.get(name);
  return index === undefined ? name : lang(index);
}

/** By icon: its name, and the function whose keys are listed after it. */
const MINI_TOOLTIPS: ByMiniIcon<readonly [string: number, action?: ControlFunction]> = {
  character: [4169, "Character Screen"],
  inventory: [4170, "Inventory Screen"],
  skills: [4171, "Skill Tree"],
  automap: [4173, "Automap"],
  messageLog: [4174, "Message Log"],
  quest: [4175, "Quest Log"],
  gameMenu: [4176],
};

/** Tells the engine which way an open side panel has moved the icon row. */
export const MINI_SIDE = Object.freeze({ right: 1, none: 2, left: 3 });

/** `iconLefts`: the left edge of each icon that is drawn. */
export function miniPanelTooltip(
  { engine, lang, at }: TipQuery,
  iconLefts: readonly number[],
  side: number,
  bindings: BindingsView,
): HudTip | null {
  for (const [i, icon] of MINI_ICONS.slice(0, iconLefts.length).entries()) {
    const hit = askPoint(engine, "q9_client_mini_tip", ...at, side, Math.trunc(iconLefts[i]!));
    if (!hit) continue;
    const [string, action] = MINI_TOOLTIPS[icon];
    const keys = (action && bindings?.[slotOfFunction(action)]?.toReversed()) ?? [];
    const suffixes = keys.map((key) => (key ? lang(STRING.keySuffix).replace("%s", () => keyLabel(key, lang)) : ""));
    return { text: lang(string) + suffixes.join(""), ...hit.point };
  }
  return null;
}

/** Draws the tip on a dark plate that stays within the view's width. */
export function drawHudTip(ctx: CanvasRenderingContext2D, font: BitmapFont, tip: HudTip, viewWidth: number): void {
  const textWidth = font.measure(tip.text);
  const bottom = tip.y + 2;
  const { x, width } = groundLabelPlate(tip.x, bottom, textWidth).box;
  const left = clamp(tip.left ? tip.x : x, 0, viewWidth - width);
  const { box, textX, anchorY } = labelPlate(left, bottom, textWidth);
  shadePlate(ctx, box);
  font.drawAnchored(ctx, tip.text, textX, anchorY);
}
