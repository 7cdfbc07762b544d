/** The client view over a joined game, local or online. */

import { STAT } from "../../engine/packets/server-packets.ts";
import { areaEntranceLabel } from "../../hud/area-hover-label.ts";
import type { HoverTarget, PointerContext } from "../../hud/hover-target.ts";
import type { JoinedPick } from "../../joined/actions/pick.ts";
import { realmHeroFlags } from "../../joined/realm-death.ts";
import { engineLevelName } from "../game/hero-reads.ts";
import { targetingCursor } from "../items/held-item.ts";
import { isTalkCovered } from "../panels/side-panels.ts";
import { groundItemHover, objectHoverTarget } from "../picking/hover-names.ts";
import { type ClientCommands, type ClientView, type ClientViews, REALM_LIVE } from "../state/client-view.ts";
import { heroLevel, sceneIsShown } from "../state/current-game.ts";
import { engineOf, gameText, type Shell } from "../state/shell.ts";
import { protocolOf } from "../state/slices/connection-state.ts";
import { npcView, realmShopView } from "../state/slices/npc-state.ts";
import { shownSharedGold } from "../state/slices/stash-pages-state.ts";
import { pickAtPointer } from "./action-sender.ts";
import { createClientCommands } from "./client-commands.ts";
import { realmHud, realmTables, realmUnits, realmWorldData } from "./game-models.ts";
import { createSessionView } from "./session-view.ts";

/** Neither view has state of its own, so they are made once for the page. */
export function createClientViews(shell: Shell): ClientViews {
  const commands = createClientCommands(shell);
  return { spClientView: createSessionView(shell, commands), realmClientView: createJoinedView(shell, commands) };
}

function monsterName(shell: Shell, classId: number) {
  const stringIndex = engineOf(shell).call("q9_monster_name_str", classId);
  return { stringIndex, label: stringIndex < 0 ? "" : gameText(shell, stringIndex) };
}

function hoverTarget(shell: Shell, hit: JoinedPick | null): HoverTarget | null {
  if (hit?.kind === "item") return groundItemHover(shell, hit.unit);
  if (hit?.kind === "object") return objectHoverTarget(shell, hit.unit);
  if (hit?.kind === "warp") return areaEntranceLabel(hit.unit, engineLevelName(shell, hit.unit.destinationLevel));
  return realmUnits(shell).hoverTarget(hit, shell.joined.realmMonsterViews, (classId) => monsterName(shell, classId));
}

function shopCursor(shell: Shell): PointerContext | null {
  const shop = isTalkCovered(shell) ? null : realmShopView(shell);
  if (shop?.repairMode) return { kind: "repair" };
  return shop?.sellMode ? { kind: "sell" } : null;
}

/** Takes the most complete source that this engine has. */
function playerStat(shell: Shell, stat: number): number {
  const engine = engineOf(shell);
  const protocol = protocolOf(shell);
  const hero = shell.joined.realmPlayerView;
  if (protocol && engine.has("q9_realm_client_hero_stat")) return protocol.q9gsClientHeroStat(stat);
  if (hero && engine.has("q9_realm_client_player_stat")) {
    return engine.call("q9_realm_client_player_stat", hero.guid, stat);
  }
  return realmHud(shell).stat(stat);
}

function createJoinedView(shell: Shell, commands: ClientCommands): ClientView {
  const { joined } = shell;
  const world = () => realmWorldData(shell);
  const hotkey = (slot: number) => protocolOf(shell)?.q9gsHotkeys()[slot];
  return {
    get live() {
      return sceneIsShown(shell) ? REALM_LIVE : null;
    },
    commands,
    hoverTarget: () => hoverTarget(shell, pickAtPointer(shell)),
    pointerContext: () =>
      targetingCursor(shell) ?? shopCursor(shell) ?? realmUnits(shell).cursorContext(pickAtPointer(shell)),
    pointerItem: () => world().cursorId,
    cursorItem: () => world().cursorId,
    skillMana: (id, level) => realmTables(shell).skills.manaCost(id, level),
    playerStat: (stat) => playerStat(shell, stat),
    playerGold: () => world().gold,
    goldStat: (which) => (which === STAT.stashGold ? world().stashGold : world().gold),
    stashBalance: () => shownSharedGold(shell.stashPages) ?? world().stashGold,
    npcOpen: () => npcView(shell) !== null,
    hasClientFlags: true,
    clientFlags: () =>
      joined.realmReads?.clientFlags ?? realmHeroFlags(shell.online.realmCharacters, joined.realmPlayerView?.name),
    levelRain: () => realmTables(shell).levels.rain(heroLevel(shell)),
    itemBoxState: (id) => protocolOf(shell)?.q9gsClientItemBoxState(id) ?? 0,
    weaponSet: () => protocolOf(shell)?.q9gsWeaponSet() ?? 0,
    weaponHands: () => protocolOf(shell)?.q9gsClientWeaponHands() ?? -1,
    hotkeySkill: (slot) => hotkey(slot)?.skill ?? -1,
    hotkeyHand: (slot) => (hotkey(slot)?.left ? 1 : 0),
  };
}
