/** Rebuilds a joined game's snapshot and frame reads from the engine's client, once per drawn frame. */

import { setQuestLogStates } from "../../engine/client-rules.ts";
import type { UnitMark } from "../../engine/records/joined-units.ts";
import { UNIT_TYPE, unitKey } from "../../engine/values.ts";
import { realmFrameReads } from "../../joined/view/frame-reads.ts";
import { realmGameReads } from "../../joined/view/game-reads.ts";
import { beltReads, panelRows } from "../../joined/view/panel-reads.ts";
import { type RealmViewSnapshot, realmViewSnapshot } from "../../joined/view/realm-client-view.ts";
import { createRealmGameUi } from "../../joined/view/realm-game-ui.ts";
import { TICK_MS } from "../../lib/game-tick.ts";
import { readSkillChoices } from "../hero/readers.ts";
import { closeListed } from "../panels/closing.ts";
import { openWaypointMenu } from "../panels/server-windows.ts";
import { closePanel, isOpen } from "../panels/side-panels.ts";
import { gameTick, heroLevel } from "../state/current-game.ts";
import { gameText, type Shell } from "../state/shell.ts";
import { isOpenedAgain, protocolOf } from "../state/slices/connection-state.ts";
import { npcView } from "../state/slices/npc-state.ts";
import { realmDeath } from "./after-death.ts";
import { realmHud, realmTables, realmUnits, realmWorldData } from "./game-models.ts";
import { realmOtherPlayers } from "./players.ts";

export function refreshRealmView(shell: Shell): void {
  const protocol = protocolOf(shell);
  if (!protocol) return;
  const { joined, connection } = shell;
  const world = realmWorldData(shell);
  const tables = realmTables(shell);
  const resources = protocol.q9gsClientResources();

  const game = realmGameReads({
    protocol,
    world,
    inventory: tables.inventory,
    npcGuid: npcView(shell)?.guid ?? null,
    ownGuid: joined.realmPlayerView?.guid ?? null,
    monsters: joined.realmMonsterViews,
    string: (index) => gameText(shell, index),
  });

  const snapshot = realmViewSnapshot({
    base: protocol.q9gsClientSnapshot(),
    resources,
    monsters: joined.realmMonsterViews,
    missiles: joined.realmMissileViews,
    players: realmOtherPlayers(shell),
    level: heroLevel(shell),
    frame: gameTick(shell),
    world,
    classOf: realmUnits(shell).classOf,
    objects: protocol.q9gsClientObjects(),
    alerts: game.alerts,
    warps: protocol.q9gsClientWarps(),
    rooms: protocol.q9gsClientRooms(),
    quests: protocol.q9gsClientQuests(isOpen(shell, "quest")),
    tick: connection.realmFlow?.local?.gameTick() ?? null,
  });
  joined.joinedSnapshot = snapshot;
  shell.game.snapshot = snapshot;
  applyEffects(shell, snapshot, game.marks);

  const reads = realmFrameReads({
    resources,
    playerClass: snapshot.playerClass,
    hud: realmHud(shell),
    skillChoices: readSkillChoices(shell),
    hotkeys: protocol.q9gsHotkeys(),
    hero: {
      screen: protocol.q9gsClientCharacterScreen(connection.realmFlow?.expansion === true),
      stat: protocol.q9gsClientHeroStat,
    },
    quests: snapshot.quests,
    belt: beltReads(tables.belt, world.beltRecord()),
    panelRows: panelRows(tables.inventory, snapshot.playerClass),
  });
  joined.realmReads = { ...reads, ...game.reads };
  setQuestLogStates(snapshot.quests?.states);

  realmDeath(shell).observe(snapshot.mode);
  joined.controllers.gameUi ??= createRealmGameUi();
  joined.controllers.gameUi.observe(game.ui, (names) => closeListed(shell, names));
  followServerPanels(shell, snapshot.act);
}

function applyEffects(shell: Shell, snapshot: RealmViewSnapshot, marks: readonly UnitMark[]): void {
  const { connection, joined } = shell;
  const overlayClock = Math.floor(shell.page.now() / TICK_MS);
  connection.sessionEvents?.applyOverlays(shell.chrome.unitOverlayFx, overlayClock, snapshot.entities);
  const statesOf = (type: number, id = 0) => connection.stateFx.get(unitKey(type, id));
  for (const entity of snapshot.entities) {
    const effects = statesOf(entity.type, entity.id);
    if (effects) entity.stateOverlays = effects;
  }
  const heroGuid = joined.realmPlayerView?.guid;
  const heroFx = connection.unitFx.object?.apply(snapshot, heroGuid, marks) ?? [];
  shell.frame.heroFx = [...heroFx, ...(statesOf(UNIT_TYPE.player, heroGuid) ?? [])];
}

/** Closes the panels whose data the server has not sent yet, and opens the waypoint menu when it asks for that. */
function followServerPanels(shell: Shell, act: number): void {
  const reads = shell.joined.realmReads;
  if (!reads?.advancement) closePanel(shell, "character");
  if (!reads?.classSkills) closePanel(shell, "skills");
  if (!reads?.questWords) closePanel(shell, "quest");
  const menu = realmHud(shell).takeMenu();
  if (menu && !isOpenedAgain(shell, `waypoint ${menu.id}`)) openWaypointMenu(shell, menu.id, act);
}
