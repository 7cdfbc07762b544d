/** The character screen's two attack rows: what the skill in each hand shows of its damage and attack rating. */
import { type CharacterScreen, SCREEN_SLOT, screenValue } from "../../engine/session/read-character.ts";
import type { GameStrings } from "../../panel-basics/side-panel.ts";

export interface AttackRow {
  readonly title: string;
  /** Null when the skill has no such figure. */
  readonly damage: { readonly text: string; readonly colour: number } | null;
  readonly rating: { readonly text: string; readonly label: string } | null;
}

type Range = readonly [first: number, last: number];

/** The damage and rating calculations of the skill description table that give no figure. */
// biome-ignore format: one line
const DAM_NULL: readonly Range[] = [[0, 0], [25, 36], [42, 53], [90, 90], [105, 105], [137, 137], [144, Infinity]];
// biome-ignore format: one line
const ATT_NULL: readonly Range[] = [[0, 0], [6, 14], [72, Infinity]];
const RATING_STRING = Object.freeze({ attack: 4065, skill: 4063 });

const isOutside = (ranges: readonly Range[]) => (value: number) =>
  !ranges.some(([first, last]) => value >= first && value <= last);
const skillRowHasDamage = isOutside(DAM_NULL);
const skillRowHasRating = isOutside(ATT_NULL);

export const labelLines = (text: string): string[] => text.split(/[}\n]/);

export function attackRow(screen: CharacterScreen, hand: 0 | 1, { string, line }: GameStrings): AttackRow {
  const [id = -1, title = -1, descdam = 0, descatt = 0] = [0, 1, 2, 3].map((field) =>
    screenValue(screen, SCREEN_SLOT.skillRows + 4 * hand + field),
  );
  const damage = damageOf(screen, hand);
  const rating = (label: string) => ({
    text: String(screen[SCREEN_SLOT.attackRating] ?? ""),
    label: labelLines(label)[1] ?? "",
  });
  if (id < 0 || title < 0)
    return { title: string("skillname0").toUpperCase(), damage, rating: rating(string("strchrrat")) };
  return {
    title: line(title).toUpperCase(),
    damage: skillRowHasDamage(descdam) ? damage : null,
    rating: skillRowHasRating(descatt) ? rating(line(id === 0 ? RATING_STRING.attack : RATING_STRING.skill)) : null,
  };
}

/** The engine's own text for this hand where it gives one, else the hero's plain damage. */
function damageOf(screen: CharacterScreen, hand: number) {
  const cell = SCREEN_SLOT.damageCells + 4 * hand;
  const text = screen[SCREEN_SLOT.damageTexts + hand];
  if (screen[cell] === 1 && typeof text === "string") return { text, colour: screenValue(screen, cell + 1) ?? 0 };
  const plain = `${screen[SCREEN_SLOT.damageMin]}-${screen[SCREEN_SLOT.damageMax]}`;
  return { text: screen.length > 0 ? plain : "", colour: 0 };
}
