/** One character as character selection lists it: the header of a stored file, or an entry of the realm's list. */
import { MAX_CHARACTERS } from "../../engine/values.ts";

export interface CharacterCard {
  readonly name: string;
  readonly playerClass: number;
  /** Shown when the class index has no name. */
  readonly className?: string;
  readonly level: number;
  readonly expansion: boolean;
  readonly hardcore: boolean;
  readonly dead: boolean;
  /** Only the realm has a ladder. */
  readonly ladder?: boolean;
  /** The rest is known only of a stored character. */
  readonly difficulty?: number;
  readonly act0?: number;
  /** A byte for each body layer. */
  readonly appearance?: readonly number[] | null;
  readonly appearanceColours?: readonly number[] | null;
}

/** What a hardcore hero is called in lists; nothing for the others. */
export const hardcoreMark = ({ hardcore, dead }: Pick<CharacterCard, "hardcore" | "dead">): string =>
  !hardcore ? "" : dead ? "Hardcore, dead" : "Hardcore";

/** A hero without a card could not be played. */
export const ROSTER_FULL = `only ${MAX_CHARACTERS} characters fit here, so delete one first`;
