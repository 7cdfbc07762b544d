/** Builds the player of a joined game's unit effects, and connects it to the sound players. */

import { createRealmUnitFx, type RealmUnitFx } from "../../../joined/realm-unit-fx.ts";
import { playServerSound } from "../../audio/joined-sounds.ts";
import { playSoundRow } from "../../audio/play.ts";
import { ensure } from "../../state/lazy.ts";
import { readerOf, type Shell } from "../../state/shell.ts";

/** Only a joined game has them. */
export function buildUnitFx(shell: Shell, fresh: boolean): void {
  if (!fresh && !ensureUnitFx(shell)) throw new Error(shell.connection.unitFx.error);
}

/** One for each game; null when the overlay table can't be read. */
export const ensureUnitFx = (shell: Shell): RealmUnitFx | null =>
  ensure(shell.connection.unitFx, () =>
    createRealmUnitFx(
      readerOf(shell),
      (row, sound) => playSoundRow(shell, row, sound, "Skill sound"),
      (sound) => playServerSound(shell, sound),
    ),
  );
