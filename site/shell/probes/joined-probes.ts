/** A joined game's commands and records, for the gamepad and for scripts. */
import { selectSkill } from "../hero/skill-buttons.ts";
import { putItemAway } from "../items/item-clicks.ts";
import type { Shell } from "../state/shell.ts";

export const joinedProbes = (shell: Shell) => ({
  read: {
    realmInputEvidence: () => structuredClone(shell.joined.controllers.input?.evidence ?? null),
    realmWorldState() {
      const world = shell.joined.realmWorldView;
      return world && { ...world };
    },
    realmSceneEvidence() {
      const record = shell.joined.realmSceneEvidence;
      return record && { ...record, players: [...record.players], monsters: [...record.monsters] };
    },
  },
  /** Returns 1 when the request went out; the hand changes when the server confirms it. */
  selectSkill: (id: number, side: string) => selectSkill(shell, id, side === "left" ? "left" : "right"),
  putItemAway: () => putItemAway(shell),
});
