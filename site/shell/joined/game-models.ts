/** The data tables and the packet-fed models of a joined game, each built on first use. Only the tables outlive it. */

import { RELATION_FLAG } from "../../engine/packets/server-packets.ts";
import { readItemSockets } from "../../engine/session/read-snapshot.ts";
import { hoverLife, monsterNameColour } from "../../hud/hover-lifebar.ts";
import { createRealmHud, type RealmHud } from "../../joined/hero-progress.ts";
import { createExperienceTable, createSkillTable, createWaypointTable } from "../../joined/hero-progress-tables.ts";
import { createItemText } from "../../joined/realm-item-text.ts";
import { createRealmWorld, type RealmWorld } from "../../joined/realm-items.ts";
import { createRealmTables, type RealmTables } from "../../joined/realm-tables.ts";
import { createRealmUnits, type RealmUnits } from "../../joined/view/unit-kinds.ts";
import { FileOnItsWay, oncePerReader, type ReadAsset } from "../../lib/read-asset.ts";
import { engineOf, gameText, readerOf, type Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";

/** A table that can't be read counts as empty: that costs the names and pictures that it gives, and not the game. */
const readOrEmpty = oncePerReader((read) => (path: string) => {
  try {
    return read(path);
  } catch (error) {
    if (!(error instanceof FileOnItsWay)) console.warn(`the table ${path} can't be read`, error);
    return new Uint8Array();
  }
});

const tableReader = (shell: Shell): ReadAsset => readOrEmpty(readerOf(shell));

export function realmTables(shell: Shell): RealmTables {
  shell.joined.tables ??= createRealmTables(tableReader(shell));
  return shell.joined.tables;
}

/** The hero's stats, skills and waypoints. */
export function realmHud(shell: Shell): RealmHud {
  const { controllers } = shell.joined;
  controllers.hud ??= createRealmHud(
    {
      experience: createExperienceTable(tableReader(shell)),
      waypoints: createWaypointTable(tableReader(shell)),
      skills: createSkillTable(tableReader(shell), (key) => engineOf(shell).call("q9_lang_index", key)),
    },
    { levelName: (key) => gameText(shell, key) || key },
  );
  return controllers.hud;
}

/** The items and the gold. */
export function realmWorldData(shell: Shell): RealmWorld {
  const { controllers } = shell.joined;
  controllers.world ??= createRealmWorld({
    items: realmTables(shell).items,
    heldItems: (owner) => protocolOf(shell)?.q9gsClientItems(owner) ?? null,
    groundItems: () => protocolOf(shell)?.q9gsClientGroundItems() ?? null,
    heroStat: (stat) => protocolOf(shell)?.q9gsClientHeroStat(stat) ?? 0,
    // Only the engine's own game tells.
    sockets: () => (shell.game.session ? readItemSockets(engineOf(shell)) : null),
    useItemState() {
      const session = protocolOf(shell)?.q9gsClientGameSession();
      return session?.useItemGuid ? { id: session.useItemGuid, kind: session.useItemKind } : null;
    },
  });
  return controllers.world;
}

/** Outside towns, two players are foes if either has declared hostility, and so are their hirelings and pets. */
export function isFoe({ joined, social }: Shell, guid: number): boolean {
  const { gameRoster: roster } = social;
  const relations = roster.relation(roster.myId, guid) | roster.relation(guid, roster.myId);
  return !joined.joinedSnapshot?.town && (relations & RELATION_FLAG.hostile) !== 0;
}

/** Tells enemies from townspeople and pets. */
export function realmUnits(shell: Shell): RealmUnits {
  const { controllers } = shell.joined;
  controllers.units ??= createRealmUnits({
    rowOf: realmTables(shell).monsters.row,
    unitInfo: (type, guid) => protocolOf(shell)?.q9gsClientUnitInfo(type, guid) ?? null,
    hostilePlayer: (guid) => isFoe(shell, guid),
    hoverLife,
    monsterNameColour,
  });
  return controllers.units;
}

export function realmItemTextFor(shell: Shell) {
  const { controllers } = shell.joined;
  controllers.itemText ??= createItemText({
    tables: realmTables(shell),
    lang: { key: (key) => gameText(shell, key), index: (index) => gameText(shell, index) },
    heroStat: (stat) => realmHud(shell).stat(stat),
  });
  return controllers.itemText;
}
