/** What happens to each delivery of the game server's packets, in order: engine, page models, answers, and the screen. */

import { CLIENT_PACKETS } from "../../../engine/packets/client-packets.ts";
import { SERVER_PACKETS } from "../../../engine/packets/server-packets.ts";
import { UNIT_TYPE } from "../../../engine/values.ts";
import { type RouteHandlers, routeRealmPackets } from "../../../joined/delivery/realm-packet-routes.ts";
import { createRealmResync } from "../../../joined/delivery/realm-resync.ts";
import { createLoadCompleteOrder, worldDownScreen } from "../../../joined/delivery/realm-world-order.ts";
import type { EngineProtocol } from "../../../online/protocol/engine-protocol.ts";
import { realmNpc } from "../../npc/conversation.ts";
import { closePanel } from "../../panels/side-panels.ts";
import { feedRealmSocial } from "../../social/social-feed.ts";
import { isConnected } from "../../state/current-game.ts";
import { SCREEN } from "../../state/screens.ts";
import type { Shell } from "../../state/shell.ts";
import { sendToGame } from "../../state/slices/connection-state.ts";
import { dropWorldHolds } from "../../state/slices/input-state.ts";
import { shownGameMenu } from "../../state/slices/menus-state.ts";
import { realmInput } from "../action-sender.ts";
import { realmHud, realmWorldData } from "../game-models.ts";
import { dropJoinedScene, showLoadingScreen, syncRealmScene } from "../scene-sync.ts";
import { walkThroughPause } from "./client-frame.ts";

/** What the hero has on his keys and in his hands. Some servers tell it during the join. */
export const equipmentRoutes = (protocol: EngineProtocol, expansion: boolean) =>
  ({
    applyHotkey: (packet) => protocol.q9gsApplyHotkey(packet),
    applyWeaponSwitch: (packet) => protocol.q9gsApplyWeaponSwitch(packet, expansion),
  }) satisfies Partial<RouteHandlers>;

/** Call it once for each game. The returned function throws when the engine refuses a delivery. */
export function createDeliveryPipeline(shell: Shell, protocol: EngineProtocol, expansion: boolean) {
  const { joined, connection, page } = shell;
  const send = (packet: Uint8Array) => sendToGame(shell, packet);
  const loadOrder = createLoadCompleteOrder(protocol.q9gsPacketSize);
  const resync = createRealmResync({ take: protocol.q9gsTakeResync, send, now: page.now });
  const routes: RouteHandlers = {
    loadSuccess: () => send(CLIENT_PACKETS.enterGame.compose({})),
    npcInteraction: (packet) => realmInput(shell).npcInteraction(packet),
    ...equipmentRoutes(protocol, expansion),
    reassignUnit(packet) {
      const { type, guid, value } = SERVER_PACKETS.reassignUnit.read(packet);
      const isJourney = type === UNIT_TYPE.player && guid === joined.realmPlayerView?.guid && value !== 0;
      if (!isJourney) return;
      // The hero would walk back to the person that he was to speak to, or to a point of the ground that he has left.
      realmInput(shell).cancel();
      dropWorldHolds(shell);
      shell.input.commands.cancelPointerMoves();
      shell.input.commands.cancelHeldSecondary();
      // The menu of the old place's waypoint leads nowhere from here, whether it is up or was just asked for.
      realmHud(shell).takeMenu();
      closePanel(shell, "waypoint");
    },
  };

  return function feedRealmPlayerFrame(delivery: Uint8Array): void {
    const bytes = loadOrder.filter(delivery, joined.realmPlayerView?.active === true);
    if (bytes.length === 0) return;
    walkThroughPause(shell);
    const { state, players, monsters } = connection.frameFeed.feed(protocol, bytes, {
      // An open menu stops the client's frames, which would read the hero's new place.
      live: joined.realmSceneActive && !shownGameMenu(shell),
      current: { state: joined.realmPlayerView, players: joined.realmRosterView, monsters: joined.realmMonsterViews },
    });

    feedRealmWorld(shell, protocol, bytes, state?.guid);
    resync.drain();
    routeRealmPackets(bytes, protocol.q9gsPacketSize, routes);
    feedRealmSocial(shell, protocol, bytes, state?.guid);

    joined.realmPlayerView = state;
    connection.sessionEvents?.present(protocol.q9gsClientTakeSessionEvents());
    joined.realmRosterView = players;
    connection.reassignFade.observe(players, state, page.now());
    joined.realmMonsterViews = monsters;
    joined.realmWorldView = protocol.q9gsClientWorldState();
    showWorld(shell);
  };
}

/** Feeds the page's own models. They are told the hero first, because his first stat packets name him by guid. */
export function feedRealmWorld(shell: Shell, protocol: EngineProtocol, bytes: Uint8Array, heroGuid?: number): void {
  realmNpc(shell).feed(bytes, protocol.q9gsPacketSize);
  for (const model of [realmWorldData(shell), realmHud(shell)]) {
    if (heroGuid !== undefined) model.setOwner(heroGuid);
    model.feed(bytes, protocol.q9gsPacketSize);
  }
}

function showWorld(shell: Shell): void {
  const { realmWorldView: world, realmSceneActive, realmSceneRevision } = shell.joined;
  const isLoading = realmSceneActive && !(world?.hasMapReveal && world.loadCompleteEvent);
  if (!world?.hasLoadAct || world.unloadCompleteEvent || isLoading) takeWorldDown(shell);
  else if (realmSceneActive && world.mapRevision === realmSceneRevision) shell.links.redraw();
  else syncRealmScene(shell);
}

function takeWorldDown(shell: Shell): void {
  const { joined } = shell;
  shell.chrome.monsterRenderer?.resetSession();
  shell.connection.unitFx.object?.dropSounds();
  joined.realmReloading ||= joined.realmSceneActive;
  dropJoinedScene(shell);
  const hasLoadAct = joined.realmWorldView?.hasLoadAct === true;
  const isLoading = worldDownScreen({ sessionOpen: isConnected(shell), hasLoadAct }) === "loading";
  if (isLoading) showLoadingScreen(shell);
  else shell.screen = SCREEN.TITLE;
  shell.links.redraw();
}
