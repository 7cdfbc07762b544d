/** Connects the handling of the hero's death to the panels, the action sender and Save and Exit. */
import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { actOfLevel, TOWN_LEVELS } from "../../engine/towns.ts";
import { bindDeathRules, createRealmDeath, type RealmDeath } from "../../joined/realm-death.ts";
import { levelAhead } from "../files/area-prefetch.ts";
import { closeListed } from "../panels/closing.ts";
import { BUTTON_SLOTS, dropButton } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { runsHere } from "../state/current-game.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { realmInput } from "./action-sender.ts";

/** Then Escape no longer waits for the town, which may be out of reach: a fallen hero has no other way out. */
const MOST_FOR_TOWN_MS = 30_000;

export function realmDeath(shell: Shell): RealmDeath {
  const { controllers } = shell.joined;
  const isHardcore = () => (clientView(shell).clientFlags() & SAVE_FLAG.hardcore) !== 0;
  /** He rises in his act's town, which he may never have seen. */
  const townAhead = (onRead?: () => void) =>
    levelAhead(shell, TOWN_LEVELS[actOfLevel(shell.game.snapshot.level)]!, onRead);
  const rise = () => void clientView(shell).commands.respawn();
  controllers.death ??= createRealmDeath({
    rules: bindDeathRules(engineOf(shell)),
    hardcore: isHardcore,
    respawn() {
      const town = townAhead(rise);
      if (isHardcore() || town.isRead || shell.page.now() - town.since > MOST_FOR_TOWN_MS) rise();
    },
    leave: () => clientView(shell).commands.saveAndExit(),
    markDead() {
      const name = shell.joined.realmPlayerView?.name;
      if (name && !runsHere(shell)) shell.online.realmDeadNames.add(name.toLowerCase());
    },
    close(names) {
      // A menu that its button's release opened now would stop a local game, and with it his fall.
      for (const slot of BUTTON_SLOTS) dropButton(shell, slot);
      closeListed(shell, names);
      realmInput(shell).heroDied();
      townAhead();
    },
  });
  return controllers.death;
}
