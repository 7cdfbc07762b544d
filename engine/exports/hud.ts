/**
 * Exports for the control panel and the panels' cells: how full the orbs and bars are, which cels show and in which
 * colour. All compute in wrapping 32-bit words and divide toward zero.
 */

import { PARTY_NONE } from "../../site/engine/packets/server-packets.ts";
import {
  DRAW_CEL,
  DRAW_CELEX,
  ENGINE_DRAW_RECORD,
  type EngineDrawRecord,
  HUD_BAR_TIP,
  TIP_POINT,
} from "../../site/engine/records/hud.ts";
import { QUEST_RECORD } from "../../site/engine/records/items-people-quests.ts";
import { TEXT_COLOUR } from "../../site/engine/values.ts";
import { isWithin } from "../../site/lib/numbers.ts";
import { writeRecords } from "../memory.ts";
import { QUEST } from "../rules/house-rules.ts";
import { stageOf } from "../server/quest-record.ts";
import type { EngineContext, Exports } from "./exports.ts";

const LIFE = 0;
const MANA = 1;

/** Palette indices. */
const STAMINA_COLOURS = { low: 98, normal: 109, over: 151 };

const QUEST_DONE_SHEET = 1 << 16;
const QUEST_MODE = { done: 1, new: 2, accepted: 3, slain: 3 };

const divide = (dividend: number, divisor: number) => Math.trunc(dividend / divisor) | 0;

/** Rows of 80. */
function orbFill(current: number, max: number, kind: number, alive: number): number {
  if (max === 0) return 0;
  const shown = kind === MANA ? Math.min(current, max) : current;
  const rows = divide(Math.imul(shown, 80), max);
  return kind === LIFE && alive && (rows === 1 || rows === 2) ? 2 : rows;
}

/** The highest experience whose product with the bar's width still fits a word. */
const MAX_UNSCALED_EXPERIENCE = 0x226b902;
const EXPERIENCE_BAR = 119;

function experiencePixels(have: number, total: number): number {
  const shift = have >>> 0 >= MAX_UNSCALED_EXPERIENCE ? 7 : 0;
  const range = total >>> shift;
  if (range === 0) return 0;
  const pixels = Math.trunc((Math.imul(have >>> shift, EXPERIENCE_BAR) >>> 0) / range);
  return pixels > EXPERIENCE_BAR ? 0 : pixels;
}

const STAMINA_SLOT = { red: 0, normal: 1 << 16, blue: 2 << 16 };

function staminaBar(current: number, max: number, over: number): number {
  const isOver = current > max + 5 || over !== 0;
  const full = isOver ? current : max;
  if (full <= 0) return 0;
  const width = divide(Math.imul(current, 102), full);
  if (width < 25) return STAMINA_SLOT.red | width;
  return (isOver ? STAMINA_SLOT.blue : STAMINA_SLOT.normal) | width;
}

const wholeCel = (cell: number, frame: number, x: number, y: number): EngineDrawRecord => {
  return { rva: DRAW_CEL, cell, frame, x, y, a: -1, rows: 5, mode: 0 };
};
const lowestRows = (cell: number, frame: number, x: number, y: number, rows: number): EngineDrawRecord => {
  return { rva: DRAW_CELEX, cell, frame, x, y, a: 0, rows, mode: 5 };
};

export const hudExports = ({ memory }: EngineContext): Exports => ({
  q9_client_cell_colour(value, base, colour) {
    if (value === base) return colour;
    return value > base ? TEXT_COLOUR.blue : TEXT_COLOUR.red;
  },

  q9_client_party_row_mode(share, party, mine, hostile) {
    if (hostile) return TEXT_COLOUR.red;
    if (share <= 1 || party === PARTY_NONE) return TEXT_COLOUR.white;
    return mine === party ? TEXT_COLOUR.green : TEXT_COLOUR.orange;
  },

  q9_client_quest_tabs(selectedAct, expansion, done) {
    const acts = expansion ? 0b11111 : 0b01111;
    return (1 | (1 << selectedAct) | done) & acts;
  },

  /** Of the act's words only one stands for a quest; the others open the road. */
  q9_client_quest_mode(record, _states, word) {
    if (word !== QUEST.word) return QUEST_MODE.new;
    return QUEST_MODE[stageOf(QUEST_RECORD.read(memory.view, record).words)];
  },

  q9_client_quest_icon(mode, pressed, animation, icon) {
    if (mode === 0) return Math.min(animation, 24);
    if (mode === 1) return pressed ? QUEST_DONE_SHEET | icon : 24;
    if (mode === 2) return 26;
    return pressed ? 25 : 0;
  },

  q9_client_resist_cell(value, maxStat, colour, adjustment, out) {
    const cap = Math.min(95, maxStat + 75);
    const resistance = Math.min(cap, Math.max(-100, value + adjustment));
    memory.view.setInt32(out, resistance, true);
    if (resistance === cap && colour !== TEXT_COLOUR.blue) return TEXT_COLOUR.gold;
    return resistance < 0 ? TEXT_COLOUR.red : colour;
  },

  q9_client_exp_bar_pixels: experiencePixels,
  q9_client_orb_fill: orbFill,
  q9_client_stamina_bar: staminaBar,
  q9_client_stamina_colours: () => STAMINA_COLOURS.low | (STAMINA_COLOURS.normal << 8) | (STAMINA_COLOURS.over << 16),

  q9_client_draw_orbs(life, lifeMax, mana, manaMax, alive, fluid, overlap, out) {
    const records: EngineDrawRecord[] = [];
    if (lifeMax !== 0) {
      const rows = orbFill(life, lifeMax, LIFE, alive);
      if (rows !== 0) records.push(lowestRows(fluid, LIFE, 29, 587, rows));
      records.push(wholeCel(overlap, LIFE, 28, 595));
    }
    if (manaMax !== 0) {
      const rows = orbFill(mana, manaMax, MANA, alive);
      records.push(lowestRows(fluid, MANA, 689, 587, rows), wholeCel(overlap, MANA, 690, 591));
    }
    return writeRecords(memory, out, ENGINE_DRAW_RECORD, records);
  },

  q9_client_draw_hud_buttons(x, y, running, runHeld, arrowOpen, arrowHeld, run, menu, out) {
    const overRun = isWithin(x, 255, 272) && isWithin(y, 572, 592);
    const overArrow = isWithin(x, 392, 405) && isWithin(y, 561, 587);
    return writeRecords(memory, out, ENGINE_DRAW_RECORD, [
      wholeCel(run, (running ? 2 : 0) + (runHeld && overRun ? 1 : 0), 255, 590),
      wholeCel(menu, (arrowOpen ? 2 : 0) + (arrowHeld && overArrow ? 1 : 0), 392, 584),
    ]);
  },

  /** 1 for the experience bar, 2 for the stamina bar. */
  q9_client_hud_bar_tip(width, height, x, y, stamina, staminaMax, _over, out) {
    const centre = width >> 1;
    if (isWithin(x, centre - 146, centre - 23) && isWithin(y, height - 43, height - 34)) {
      writeRecords(memory, out, HUD_BAR_TIP, [
        { x: centre - 146, y: height - 51, colour: TEXT_COLOUR.white, value: 0 },
      ]);
      return 1;
    }
    if (isWithin(x, centre - 127, centre - 25) && isWithin(y, height - 27, height - 9)) {
      const colour = stamina > staminaMax ? TEXT_COLOUR.blue : TEXT_COLOUR.white;
      const value = Math.min(stamina, staminaMax);
      writeRecords(memory, out, HUD_BAR_TIP, [{ x: centre - 76, y: height - 52, colour, value }]);
      return 2;
    }
    return 0;
  },

  /** 1 for the left button, 2 for the right one. */
  q9_client_level_btn_tip(width, height, x, y, out) {
    const centre = width >> 1;
    const top = height - 37;
    const buttons = [
      { left: centre - 194, tip: centre - 179 },
      { left: centre + 163, tip: centre + 178 },
    ];
    const side = buttons.findIndex(({ left }) => isWithin(x, left, left + 29) && isWithin(y, top, top + 29));
    const button = buttons[side];
    if (button) writeRecords(memory, out, TIP_POINT, [{ x: button.tip, y: height - 50 }]);
    return side + 1;
  },

  q9_client_mini_tip(_width, height, x, y, _side, left, out) {
    if (x <= left || x >= left + 20 || y <= height - 69 || y >= height - 47) return 0;
    return writeRecords(memory, out, TIP_POINT, [{ x: left - 3, y: height - 76 }]);
  },
});
