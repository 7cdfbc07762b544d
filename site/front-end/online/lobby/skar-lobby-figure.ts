/** The animated figures of the lobby: the player's own character, and those of the channel's users. */
import { TICKS_PER_SECOND } from "../../../lib/game-tick.ts";
import { getOrCreate } from "../../../lib/memo.ts";
import { tnFrame } from "../../characters/charselect-anim.ts";
import { type CharacterPortrait, createPortraits, type PortraitSource } from "../../characters/portrait.ts";

/** A busy channel shows ever new outfits; the cache starts again when it holds this many. */
const MAX_PORTRAITS = 64;
const UNUSED_CARD_FIELDS = { name: "", level: 0, expansion: false, hardcore: false, dead: false } as const;

export interface FigureLook {
  readonly classId: number;
  /** A byte for each body layer; empty for a bare figure. */
  readonly equipment: readonly number[];
  readonly colors: readonly number[];
}

export interface LobbyFigure {
  /** Draws the figure with its feet on the origin. Art that is missing is left out. */
  draw(context: CanvasRenderingContext2D, look: FigureLook, ms: number): void;
}

export function createLobbyFigure(source: PortraitSource): LobbyFigure {
  const portraitOf = createPortraits(source);
  const portraits = new Map<string, CharacterPortrait>();
  return {
    draw(context, { classId, equipment, colors }, ms) {
      if (portraits.size > MAX_PORTRAITS) portraits.clear();
      const { anim, layers } = getOrCreate(portraits, `${classId}|${equipment}|${colors}`, () =>
        portraitOf({ ...UNUSED_CARD_FIELDS, playerClass: classId, appearance: equipment, appearanceColours: colors }),
      );
      if (!anim) return;
      const frame = tnFrame(Math.floor((ms * TICKS_PER_SECOND) / 1000), anim.speed, anim.framesPerDirection);
      for (const { canvas, left, top } of layers(frame)) context.drawImage(canvas, left, top);
    },
  };
}
