/** The left board of the lobby's waiting room: the player's character, with name, figure and kind. */
import { CLASS_NAMES, TEXT_COLOUR } from "../../../engine/values.ts";
import { hardcoreMark } from "../../characters/character-card.ts";
import { heading, LINE_HEIGHT, text, type Widget } from "../widgets.ts";
import { HERO } from "./lobby-layout.ts";
import type { LobbyOptions } from "./lobby-options.ts";

export function heroWidgets({ character, charTitle }: LobbyOptions): Widget[] {
  const { name, charClass, level, progression, hardcore, expansion, ladder } = character;
  const lines: (readonly [words: string, colour: number])[] = [
    [`Level ${level} ${CLASS_NAMES[charClass] ?? ""}`, TEXT_COLOUR.white],
  ];
  if (expansion) lines.push(["Expansion character", TEXT_COLOUR.green]);
  if (ladder) lines.push(["Ladder character", TEXT_COLOUR.gold]);
  if (hardcore) lines.push([hardcoreMark(character), TEXT_COLOUR.red]);
  const row = (place: typeof HERO.lines, index: number) => ({ ...place, y: place.y + index * LINE_HEIGHT.body });
  return [
    heading(HERO.name, name),
    text(row(HERO.name, 1.5), charTitle(charClass, progression, hardcore, expansion), { centred: true }),
    ...lines.map(([words, colour], i) => text(row(HERO.lines, i), words, { colour, centred: true })),
  ];
}

export function drawHero({ figure, character }: LobbyOptions, context: CanvasRenderingContext2D, ms: number): void {
  if (!CLASS_NAMES[character.charClass]) return;
  context.save();
  context.imageSmoothingEnabled = false;
  context.translate(HERO.feet.x, HERO.feet.y);
  context.scale(HERO.scale, HERO.scale);
  figure.draw(context, { classId: character.charClass, equipment: [], colors: [] }, ms);
  context.restore();
}
