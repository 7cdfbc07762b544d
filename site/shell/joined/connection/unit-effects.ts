/** Builds the player of a joined game's unit effects, and connects it to the sound players. */
import {
  createRealmUnitFx,
  type DueSound,
  type RealmUnitFx,
  type RealmUnitSound,
} from "../../../joined/realm-unit-fx.ts";
import { ensure } from "../../state/lazy.ts";
import { readerOf, type Shell } from "../../state/shell.ts";

/** One for each game; null when the overlay table can't be read. */
export const ensureUnitFx = (shell: Shell): RealmUnitFx | null =>
  ensure(shell.connection.unitFx, () =>
    createRealmUnitFx(
      readerOf(shell),
      (row, sound) => playSkillSound(shell, row, sound),
      (sound) => playServerSound(shell, sound),
    ),
  );

function playSkillSound(_shell: Shell, _row: number, _sound: DueSound): void {
  // TODO(sound): playRow of the unit sound player; a failure is the warning "Skill sound"
}

function playServerSound(_shell: Shell, _sound: RealmUnitSound): void {
  // TODO(sound): playRealmUnitSound with noteServerLevelUp; a failure is the warning "Unit sound"
}
