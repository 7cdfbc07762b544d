/** Connects the handling of the hero's death to the panels, the action sender and Save and Exit. */
import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { actOfLevel, TOWN_LEVELS } from "../../engine/towns.ts";
import { bindDeathRules, createRealmDeath, type RealmDeath } from "../../joined/realm-death.ts";
import { levelAhead } from "../files/area-prefetch.ts";
import { closeListed } from "../panels/closing.ts";
import { clientView } from "../state/client-view.ts";
import { runsHere } from "../state/current-game.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { realmInput } from "./action-sender.ts";

export function realmDeath(shell: Shell): RealmDeath {
  const { controllers } = shell.joined;
  controllers.death ??= createRealmDeath({
    rules: bindDeathRules(engineOf(shell)),
    hardcore: () => (clientView(shell).clientFlags() & SAVE_FLAG.hardcore) !== 0,
    respawn: () => realmInput(shell).respawn(),
    leave: () => clientView(shell).commands.saveAndExit(),
    markDead() {
      const name = shell.joined.realmPlayerView?.name;
      if (name && !runsHere(shell)) shell.online.realmDeadNames.add(name.toLowerCase());
    },
    close(names) {
      closeListed(shell, names);
      realmInput(shell).heroDied();
      // He rises in his act's town, which he may never have seen.
      levelAhead(shell, TOWN_LEVELS[actOfLevel(shell.game.snapshot?.level ?? 0)]!);
    },
  });
  return controllers.death;
}
