/** The texts of the character screen: what each says, its colour and where it stands in the 800 × 600 frame. */

import { cellColour, resistCell } from "../../engine/client-rules.ts";
import { type CharacterScreen, SCREEN_SLOT, screenValue } from "../../engine/session/read-character.ts";
import type { Advancement, Attributes } from "../../joined/hero-progress.ts";
import type { GameStrings } from "../../panel-basics/side-panel.ts";
import { attackRow, labelLines } from "./character-skill-rows.ts";

export interface CharacterSheet extends Advancement, GameStrings {
  readonly name: string;
  readonly className: string;
  /** The attributes with what items and states add. */
  readonly totals: Attributes | null;
  /** What raises the limit of each resistance: fire, cold, lightning, poison. */
  readonly resMax: readonly number[] | null;
  readonly screen: CharacterScreen | null;
  /** In whole points; shown when `screen` lacks them. */
  readonly life: number;
  readonly lifeMax: number;
  readonly mana: number;
  readonly manaMax: number;
}

export type Placement =
  /** Centred where the English text has its middle when it starts at `from`. */
  | { readonly from: number; readonly english: string }
  /** In a smaller font when it would be wider than `width`. */
  | { readonly centre: number; readonly width?: number }
  | { readonly left: number }
  /** Centred in the 36 columns from `box`, in a smaller font when it is too wide. */
  | { readonly box: number };

export interface CharacterField {
  readonly key: string;
  /** A field without a text is left out. */
  readonly text: string | undefined;
  readonly size: 6 | 16;
  readonly colour: number;
  readonly place: Placement;
  /** The bottom row. */
  readonly y: number;
}

const LABELS = [
  ["lvlLabel", "strchrlvl", 98, "Level", 104],
  ["expLabel", "strchrexp", 175, "Experience", 104],
  ["nextLabel", "strchrnxtlvl", 303, "Next Level", 104],
  ["strLabel", "strchrstr", 99, "Strength", 157],
  ["dexLabel", "strchrdex", 96, "Dexterity", 220],
  ["defLabel", "strchrdef", 280, "Defense", 267],
  ["vitLabel", "strchrvit", 100, "Vitality", 305],
  ["stmLabel", "strchrstm", 260, "Stamina", 305],
  ["lifLabel", "strchrlif", 271, "Life", 329],
  ["engLabel", "strchreng", 104, "Energy", 367],
  ["manLabel", "strchrman", 267, "Mana", 367],
] as const;

/** In the order of the screen's values. `labelY` is the row of the label's first line. */
const RESISTANCES = [
  { key: "fireRes", label: "fir", from: 299, english: "Fire", labelY: 402, y: 408 },
  { key: "coldRes", label: "col", from: 298, english: "Cold", labelY: 426, y: 432 },
  { key: "lightRes", label: "lit", from: 285, english: "Lightning", labelY: 451, y: 456 },
  { key: "poisonRes", label: "pos", from: 292, english: "Poison", labelY: 475, y: 480 },
] as const;

const ATTRIBUTES = [
  ["strength", 175, 159],
  ["dexterity", 176, 221],
  ["vitality", 175, 307],
  ["energy", 175, 368],
] as const;

const VALUE_SIZE = 16;
const LABEL_PITCH = 8;
const HAND_PITCH = 24;
const MAXIMUM_BOX = { box: 312 };
const CURRENT_BOX = { box: 353 };
const RIGHT_COLUMN = { centre: 370.5 };

function label(key: string, text: string | undefined, from: number, english: string, y: number): CharacterField {
  return { key, text, size: 6, colour: 0, place: { from, english }, y };
}

function value(
  key: string,
  shown: string | number | undefined,
  place: Placement,
  y: number,
  colour = 0,
): CharacterField {
  return { key, text: shown?.toString(), size: VALUE_SIZE, colour, place, y };
}

/** The engine holds experience in a signed word. */
const experienceText = (experience: number) => (experience >>> 0).toLocaleString("en-US");

export const characterFields = (sheet: CharacterSheet): CharacterField[] => [
  ...LABELS.map(([key, stringKey, from, english, y]) => label(key, sheet.string(stringKey), from, english, y)),
  ...attackFields(sheet, 0),
  ...attackFields(sheet, 1),
  ...headFields(sheet),
  ...attributeFields(sheet),
  ...resourceFields(sheet),
  ...resistanceFields(sheet),
];

/** What the fields other than the labels show, figures as numbers. */
export const shownValues = (fields: readonly CharacterField[]) =>
  fields.flatMap(({ key, text, size }) => {
    if (size !== VALUE_SIZE || text === undefined) return [];
    return { key, value: /^-?[\d,]+$/.test(text) ? Number(text.replaceAll(",", "")) : text };
  });

function headFields(sheet: CharacterSheet): CharacterField[] {
  const next = screenValue(sheet.screen, SCREEN_SLOT.nextExperience) ?? sheet.nextExperience;
  return [
    value("className", sheet.className, { from: 294, english: "Barbarian" }, 85),
    value("name", sheet.name, { centre: 167, width: 160 }, 85),
    value("level", sheet.level, { centre: 113.5 }, 119),
    value("experience", experienceText(sheet.experience), { centre: 211 }, 119),
    value("nextExperience", experienceText(next), { centre: 332 }, 119),
  ];
}

function attackFields(sheet: CharacterSheet, hand: 0 | 1): CharacterField[] {
  const { title, damage, rating } = attackRow(sheet.screen ?? [], hand, sheet);
  const row = "AB"[hand];
  const down = hand * HAND_PITCH;
  return [
    label(`dmg${row}1`, title, 271, "ATTACK", 153 + down),
    label(`dmg${row}2`, damage ? sheet.string("strchrskm") : undefined, 270, "Damage", 161 + down),
    value(`dmg${row}`, damage?.text, { left: 348 }, 158 + down, damage?.colour),
    label(`ar${row}1`, rating ? title : undefined, 277, "ATTACK", 216 + down),
    label(`ar${row}2`, rating?.label, 279, "Rating", 224 + down),
    value(`ar${row}`, rating?.text, { centre: 372.5 }, 220 + down),
  ];
}

const attributeFields = (sheet: CharacterSheet): CharacterField[] =>
  ATTRIBUTES.map(([key, centre, y]) => {
    const total = sheet.totals?.[key] ?? sheet[key];
    return value(key, total, { centre }, y, cellColour(total, sheet[key]));
  });

function resourceFields(sheet: CharacterSheet): CharacterField[] {
  const at = (name: keyof typeof SCREEN_SLOT) => screenValue(sheet.screen, SCREEN_SLOT[name]);
  const staminaMax = at("staminaMax") ?? 0;
  const staminaBonus = staminaMax - (at("staminaBase") ?? staminaMax);
  return [
    value("defense", at("defence"), RIGHT_COLUMN, 269),
    value("staminaMax", at("staminaMax"), MAXIMUM_BOX, 306, cellColour(staminaBonus, 0)),
    value("stamina", at("stamina"), CURRENT_BOX, 306),
    value("lifeMax", at("lifeMax") ?? sheet.lifeMax, MAXIMUM_BOX, 330, cellColour(at("lifeBonus") ?? 0, 0)),
    value("life", at("life") ?? sheet.life, CURRENT_BOX, 330),
    value("manaMax", at("manaMax") ?? sheet.manaMax, MAXIMUM_BOX, 368, cellColour(at("manaBonus") ?? 0, 0)),
    value("mana", at("mana") ?? sheet.mana, CURRENT_BOX, 368),
  ];
}

const resistanceFields = ({ screen, resMax, string }: CharacterSheet): CharacterField[] =>
  RESISTANCES.flatMap(({ key, label: name, from, english, labelY, y }, i) => {
    const [first, second] = labelLines(string(`strchr${name}`));
    const resistance = screenValue(screen, SCREEN_SLOT.resistances + i);
    const colour = resMax && resistance !== undefined ? resistCell(resistance, resMax[i] ?? 0).colour : 0;
    return [
      label(`${name}1`, first, from, english, labelY),
      label(`${name}2`, second, 280, "Resistance", labelY + LABEL_PITCH),
      value(key, resistance, RIGHT_COLUMN, y, colour),
    ];
  });
