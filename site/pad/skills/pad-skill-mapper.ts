/** Reads the pad for the skill buttons: one sample in, one record of actions out. It knows nothing of the game. */
import type { Point } from "../../lib/scene.ts";
import { BUTTON } from "../buttons.ts";
import type { PadInput } from "../pad-input.ts";
import { WHEEL_AIM_DEADZONE } from "./wheel-geometry.ts";

const { A, B, X, Y, LB, RB, LT, RT, BACK, START, R3, DPAD_UP, DPAD_DOWN, DPAD_LEFT, DPAD_RIGHT } = BUTTON;
const SLOT_BUTTONS: readonly number[] = [A, B, X, Y, LB, RB];

/** The longest press of LT that is still a tap. */
const SWAP_TAP_SECONDS = 0.2;
const DPAD_REPEAT_DELAY = 0.35;
const DPAD_REPEAT_EVERY = 0.12;
/** Seven steps of 0.05 s add up to a hair less than 0.35. */
const ROUNDING = 1e-9;

/** What the skill buttons have open: the skill wheel, or the list of panels ("strip"). */
export type SkillUiMode = "none" | "wheel" | "strip";

export interface PadSkillActs {
  /** LT is down: the buttons play their second set. */
  readonly modifierHeld: boolean;
  /** RT went down. */
  readonly main: boolean;
  readonly mainDown: boolean;
  /** The slot whose button went down, or -1. */
  readonly slot: number;
  readonly slotDown: readonly boolean[];
  readonly interact: boolean;
  readonly swapTap: boolean;
  readonly openWheel: boolean;
  readonly openStrip: boolean;
  /** The steps are -1, 0 or 1. */
  readonly wheelStep: number;
  readonly wheelTab: number;
  readonly stripStep: number;
  /** The right stick's direction on the wheel, as a unit vector. */
  readonly aim: Point | null;
  readonly confirm: boolean;
  readonly cancel: boolean;
  /** A skill button is in use. Only scripts read it. */
  readonly busy: boolean;
}

const NO_ACTS: PadSkillActs = Object.freeze({
  modifierHeld: false,
  main: false,
  mainDown: false,
  slot: -1,
  slotDown: SLOT_BUTTONS.map(() => false),
  interact: false,
  swapTap: false,
  openWheel: false,
  openStrip: false,
  wheelStep: 0,
  wheelTab: 0,
  stripStep: 0,
  aim: null,
  confirm: false,
  cancel: false,
  busy: false,
});

const isBusy = (acts: PadSkillActs): boolean =>
  [acts.modifierHeld, acts.mainDown, acts.slot >= 0, acts.interact, acts.openStrip, acts.openWheel, acts.swapTap]
    .concat(acts.slotDown)
    .includes(true);

const repeatCount = (seconds: number): number =>
  Math.max(0, 1 + Math.floor((seconds - DPAD_REPEAT_DELAY + ROUNDING) / DPAD_REPEAT_EVERY));

function wheelAim(stick: Point | null, deadzone: number): Point | null {
  const [x, y] = stick ?? [0, 0];
  const length = Math.hypot(x, y);
  return length > Math.max(WHEEL_AIM_DEADZONE, deadzone) ? [x / length, y / length] : null;
}

type SkillInput = Pick<PadInput, "held" | "presses" | "right">;

interface MapperOptions {
  readonly ui: SkillUiMode;
  /** The world is shown with nothing over it. */
  readonly field: boolean;
  /** The time since the previous sample. */
  readonly seconds: number;
}

/** Only scripts set the stick's `deadzone`: the pad layer hands in a stick that is 0 within its own. */
export function makeSkillMapper({ deadzone = 0 }: { readonly deadzone?: number } = {}) {
  const dpadHeldFor = new Map<number, number>();
  /** The running press of LT, and whether a skill button was used with it. */
  let modifier: { seconds: number; chord: boolean } | null = null;
  /** The wheel or the list has closed, and the buttons have not all been let go since. */
  let handoff = false;

  /** Returns 1 when the direction steps in this sample, else 0. */
  function dpadStep(button: number, { held, presses }: SkillInput, { ui, seconds }: MapperOptions): number {
    const before = dpadHeldFor.get(button) ?? 0;
    const now = ui !== "none" && held.has(button) && !presses.has(button) ? before + seconds : 0;
    dpadHeldFor.set(button, now);
    return Number(presses.has(button) || repeatCount(now) > repeatCount(before));
  }

  /** Returns true in the sample in which a tap of LT ends. One that was down before the world was shown is no tap. */
  function trackModifier({ held, presses }: SkillInput, watching: boolean, seconds: number): boolean {
    const press = modifier ?? { seconds: 0, chord: !presses.has(LT) };
    modifier = watching && held.has(LT) ? press : null;
    press.chord ||= handoff || [RT, ...SLOT_BUTTONS].some((button) => held.has(button));
    if (modifier) press.seconds += seconds;
    return !modifier && !press.chord && press.seconds > 0 && press.seconds <= SWAP_TAP_SECONDS + ROUNDING;
  }

  function actsOf(input: SkillInput, options: MapperOptions): PadSkillActs {
    const { held, presses, right } = input;
    const { ui, field, seconds } = options;
    const vertical = dpadStep(DPAD_DOWN, input, options) - dpadStep(DPAD_UP, input, options);
    const horizontal = dpadStep(DPAD_RIGHT, input, options) - dpadStep(DPAD_LEFT, input, options);
    const swapTap = trackModifier(input, field || ui === "wheel", seconds);
    const suppressed = handoff;
    handoff = ui !== "none" || (handoff && held.size > 0);

    if (ui === "strip") {
      const cancel = presses.has(B) || presses.has(START);
      return { ...NO_ACTS, stripStep: vertical || horizontal, confirm: presses.has(A), cancel };
    }
    const idle = { ...NO_ACTS, modifierHeld: modifier !== null };
    const skillButtons = {
      ...idle,
      main: presses.has(RT),
      mainDown: held.has(RT),
      slot: SLOT_BUTTONS.findLastIndex((button) => presses.has(button)),
      slotDown: SLOT_BUTTONS.map((button) => held.has(button)),
    };
    if (ui === "wheel") {
      const cancel = presses.has(START) || presses.has(BACK);
      return { ...skillButtons, aim: wheelAim(right, deadzone), wheelStep: vertical, wheelTab: horizontal, cancel };
    }
    if (!field || suppressed) return idle;
    return {
      ...skillButtons,
      swapTap,
      interact: presses.has(R3),
      openWheel: presses.has(BACK),
      openStrip: presses.has(START),
    };
  }

  return (input: SkillInput, options: MapperOptions): PadSkillActs => {
    const acts = actsOf(input, options);
    return { ...acts, busy: isBusy(acts) };
  };
}
