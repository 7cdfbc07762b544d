/**
 * The engine's rules for the HUD and the panels: how full an orb or a bar is, which cel a button shows, which colour a
 * cell takes. The shell binds the engine once; a rule that is asked before that throws, unless it can return null.
 */

import type { Engine } from "./engine.ts";
import { recordsAt, writtenRecord } from "./engine-records.ts";
import { ENGINE_DRAW_RECORD, type EngineDrawRecord, PALETTE_RGBA } from "./records/hud.ts";
import { QUEST_MODE_INPUT } from "./records/items-people-quests.ts";
import { MOST_RECORDS } from "./records/limits.ts";
import { HUD_ORB_VALUES, type HudOrbValues } from "./records/session-hero.ts";

let bound: Engine | null = null;

export function bindClientRules(engine: Engine | null): void {
  bound = engine;
}

export const rulesBound = (): boolean => bound !== null;

function rules(): Engine {
  if (!bound) throw new Error("client rules are not bound to the engine");
  return bound;
}

/** The text colour of a total against its base value: blue above, red below, else `colour`. */
export const cellColour = (value: number, base: number, colour = 0): number =>
  rules().call("q9_client_cell_colour", value, base, colour);

/** The text colour of a row of the party screen. */
export const partyRowMode = (share: number, party: number, mine: number, hostile: boolean): number =>
  rules().call("q9_client_party_row_mode", share, party, mine, Number(hostile));

/** Returns a resistance as it is shown, with the difficulty's `adjustment` and within its caps. */
export function resistCell(value: number, maxStat: number, adjustment = 0, baseColour = 0) {
  const engine = rules();
  return engine.withScratch(4, (out) => {
    const colour = engine.call("q9_client_resist_cell", value, maxStat, baseColour, adjustment, BigInt(out));
    return { value: engine.view(out, 4).getInt32(0, true), colour };
  });
}

const ACTS = [1, 2, 3, 4, 5];

/** Returns the acts that have a tab in the quest log. `done[i]`: act i + 1 is completed. */
export function questTabActs(selectedAct: number, expansion: boolean, done: readonly (boolean | number)[]): number[] {
  const doneMask = done.slice(0, ACTS.length - 1).reduce<number>((mask, on, i) => (on ? mask | (2 << i) : mask), 0);
  const tabs = rules().call("q9_client_quest_tabs", selectedAct - 1, Number(expansion), doneMask);
  return ACTS.filter((act) => tabs & (1 << (act - 1)));
}

/** `done`: the frame is one of the sheet of finished quests, not of the quest's own. */
export function questIcon(mode: number, pressed: boolean, animation: number, iconIndex: number) {
  const packed = rules().call("q9_client_quest_icon", mode, Number(pressed), animation, iconIndex);
  return { done: packed >>> 16 === 1, frame: packed & 0xffff };
}

const { record: QUEST_WORDS, states: QUEST_STATES } = QUEST_MODE_INPUT.fields;
let questLogStates: Uint8Array | null = null;

/** Keeps the body of the server's last quest log packet for `questRecordMode`. */
export function setQuestLogStates(bytes: Uint8Array | null | undefined): void {
  questLogStates = bytes && bytes.length >= QUEST_STATES.size ? bytes : null;
}

/** Returns 0 completing, 1 done, 2 locked or 3 in progress; null when the engine can't tell. */
export function questRecordMode(words: ArrayLike<number>, questId: number): number | null {
  const engine = bound;
  const record = new Uint8Array(Uint16Array.from(words).buffer);
  if (!engine?.has("q9_client_quest_mode") || !questLogStates || record.length < QUEST_WORDS.size) return null;
  const input = new Uint8Array(QUEST_MODE_INPUT.size);
  input.set(record.subarray(0, QUEST_WORDS.size));
  input.set(questLogStates.subarray(0, QUEST_STATES.size), QUEST_STATES.offset);
  return engine.withBytes(input, (at) =>
    engine.call("q9_client_quest_mode", BigInt(at), BigInt(at + QUEST_STATES.offset), questId),
  );
}

export const expBarPixels = (have: number, total: number): number =>
  rules().call("q9_client_exp_bar_pixels", have >>> 0, total >>> 0) >>> 0;

/** Returns the filled rows of 80. `kind` is 0 for life and 1 for mana. */
export const orbFill = (current: number, max: number, kind: number, alive = true): number =>
  rules().call("q9_client_orb_fill", current, max, kind, Number(alive));

/** `slot` picks one of the `staminaColours`. */
export function staminaBar(current: number, max: number, over = false) {
  const packed = rules().call("q9_client_stamina_bar", current, max, Number(over));
  return { width: packed & 0xffff, slot: packed >>> 16 };
}

/** Returns the palette indices of the stamina bar when it is low, normal and over its maximum. */
export function staminaColours(palette: Uint8Array): readonly number[] | null {
  const engine = bound;
  if (!engine?.has("q9_client_stamina_colours") || palette.length < PALETTE_RGBA.size) return null;
  const packed = engine.withBytes(palette.subarray(0, PALETTE_RGBA.size), (at) =>
    engine.call("q9_client_stamina_colours", BigInt(at)),
  );
  return [0, 8, 16].map((shift) => (packed >>> shift) & 0xff);
}

/** The handles by which the engine's draw records name the page's sheets. */
export const CELL_FLUID = 1;
export const CELL_OVERLAP = 2;
export const CELL_RUN = 3;
export const CELL_MENU = 4;

function readDrawList(
  name: "q9_client_draw_orbs" | "q9_client_draw_hud_buttons",
  write: (engine: Engine, out: bigint) => number,
): EngineDrawRecord[] {
  const engine = rules();
  const capacity = MOST_RECORDS[name];
  return engine.withScratch(capacity * ENGINE_DRAW_RECORD.size, (out) =>
    recordsAt(engine, ENGINE_DRAW_RECORD, out, Math.min(write(engine, BigInt(out)), capacity)),
  );
}

export type OrbLevels = Pick<HudOrbValues, "life" | "lifeMax" | "mana" | "manaMax">;

export const orbDrawList = ({ life, lifeMax, mana, manaMax }: OrbLevels, alive: boolean): EngineDrawRecord[] =>
  readDrawList("q9_client_draw_orbs", (engine, out) =>
    engine.call("q9_client_draw_orbs", life, lifeMax, mana, manaMax, Number(alive), CELL_FLUID, CELL_OVERLAP, out),
  );

export interface HudButtonsState {
  /** The pointer in the 800 × 600 frame; −1 for none. */
  readonly x: number;
  readonly y: number;
  readonly running: boolean;
  readonly runHot: boolean;
  readonly arrowOpen: boolean;
  readonly arrowHot: boolean;
}

/** The run button and the arrow. A "hot" one is held, and is drawn down while the pointer is over it. */
export const hudButtonsDrawList = ({ x, y, running, runHot, arrowOpen, arrowHot }: HudButtonsState) =>
  readDrawList("q9_client_draw_hud_buttons", (engine, out) =>
    engine.call("q9_client_draw_hud_buttons", x, y, +running, +runHot, +arrowOpen, +arrowHot, CELL_RUN, CELL_MENU, out),
  );

/** The smoothed values of a local game's hero, in 1/256 points; null without a hero. */
export const readHudOrbValues = (engine: Engine): HudOrbValues | null =>
  writtenRecord(engine, HUD_ORB_VALUES, (out) => engine.call("q9_session_hud_orbs", out));
