/** Connects the action sender to the game connection, the engine's client and the last drawn frame. */

import { type Engine, optionalExport } from "../../engine/engine.ts";
import { labelItemAt } from "../../input/picking/item-pick.ts";
import type { EngineHooks } from "../../joined/actions/hero-actions.ts";
import type { RealmInputScene } from "../../joined/actions/input-scene.ts";
import type { JoinedPick } from "../../joined/actions/pick.ts";
import { createRealmInput, type RealmInput } from "../../joined/actions/realm-input.ts";
import { bindDeathRules, realmCorpseViews } from "../../joined/realm-death.ts";
import type { EngineProtocol } from "../../online/protocol/engine-protocol.ts";
import { playRefusalVoice } from "../audio/joined-sounds.ts";
import { mayEnter } from "../files/area-prefetch.ts";
import { projection } from "../game/camera.ts";
import { readRunToggle } from "../game/hero-reads.ts";
import { readSkillChoices } from "../hero/readers.ts";
import { expectedThings, expectOutcome } from "../items/expected.ts";
import { pointerIsOnWorld } from "../picking/pointer-owners.ts";
import { objectUnderPointer, pointerWorldAt, warpUnderPointer } from "../picking/under-pointer.ts";
import { realmTrade } from "../social/trade.ts";
import { runsHere } from "../state/current-game.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { protocolOf, sendToGame } from "../state/slices/connection-state.ts";
import { isFoe, realmTables, realmWorldData } from "./game-models.ts";
import { drawnHero, realmOtherPlayers } from "./players.ts";

/** The action sender of the current game connection. */
export function realmInput(shell: Shell): RealmInput {
  const { controllers } = shell.joined;
  const protocol = protocolOf(shell);
  // A sender that was made between two games lacks the hooks of the next game's protocol.
  if (controllers.inputProtocol !== protocol) controllers.input = undefined;
  controllers.inputProtocol = protocol;
  controllers.input ??= createRealmInput({
    ...engineHooks(engineOf(shell), protocol),
    rules: bindDeathRules(engineOf(shell)),
    transmit(packet) {
      const isSent = sendToGame(shell, packet);
      if (isSent) expectOutcome(shell, packet);
      return isSent;
    },
    now: shell.page.now,
    selectedSkills: protocol?.q9gsSelectedSkills,
    weaponSet: protocol?.q9gsWeaponSet,
    holdsSkill: (skill) =>
      readSkillChoices(shell).some(({ id, level, passive }) => id === skill && level > 0 && !passive),
    scene: () => inputScene(shell),
    leaveWait: { itemAction: () => mayMoveItem(shell) },
    questFlags: (bytes) => void protocolOf(shell)?.q9gsClientSetQuestFlags(bytes),
    hasLeft: (guid) => shell.npc.realmNpc?.hasLeft(guid) ?? false,
    onTalk: (guid) => shell.npc.realmNpc?.talkSent(guid),
    onRefused: (soundEvent) => playRefusalVoice(shell, soundEvent),
    mayEnter: (level) => mayEnter(shell, level),
  });
  return controllers.input;
}

/** What lies under the pointer; null while no joined scene is up, and when something hides the world there. */
export const pickAtPointer = (shell: Shell): JoinedPick | null =>
  pointerIsOnWorld(shell) ? realmInput(shell).pick(shell.input.pointer.x, shell.input.pointer.y) : null;

/**
 * Whether an item may be moved now. Call it once for each move. Online, items stay where they are while a trade or a
 * leave is being settled.
 */
export const mayMoveItem = (shell: Shell): boolean =>
  runsHere(shell) || (realmTrade(shell).itemAction() && (shell.connection.realmFlow?.q9gsLife?.itemAction() ?? true));

function engineHooks(engine: Engine, protocol: EngineProtocol | null): EngineHooks {
  const move = optionalExport(engine, "q9_realm_client_local_move");
  const moveToUnit = optionalExport(engine, "q9_realm_client_local_move_to_unit");
  const actionDone = optionalExport(engine, "q9_realm_client_local_action_done");
  return {
    move: move && ((x, y, run) => move(x, y, Number(run))),
    approachUnit: moveToUnit && ((type, id, run) => moveToUnit(type, id, Number(run))),
    actionDone: actionDone && (() => actionDone() === 1),
    reach: optionalExport(engine, "q9_realm_client_can_interact"),
    skillPlan: optionalExport(engine, "q9_realm_client_skill_plan"),
    skillAt: optionalExport(engine, "q9_realm_client_local_skill_at"),
    skillOnUnit: optionalExport(engine, "q9_realm_client_local_skill_on_unit"),
    refusalSound: optionalExport(engine, "q9_realm_client_last_refusal_sound"),
    queueUnit: protocol?.q9gsClientLocalActOnUnit,
    clickPlayer: protocol?.q9gsClientLocalClickPlayer,
    fireUnit: protocol?.q9gsClientLocalFire,
    takeSends: protocol?.q9gsClientLocalSends,
  };
}

function inputScene(shell: Shell): RealmInputScene | null {
  const { realmSceneActive, joinedSnapshot: snapshot, realmSceneEvidence: drawn } = shell.joined;
  const hero = drawnHero(shell);
  if (!realmSceneActive || !snapshot || !hero || !shell.connection.realmFlow?.q9gs?.isOpen) return null;
  const { objects, items, warps } = snapshot;
  const tables = realmTables(shell);
  const { cursorId } = realmWorldData(shell);
  const project = projection(shell);
  const corpses = protocolOf(shell)?.q9gsClientCorpses() ?? [];
  return {
    player: { x: hero.x, y: hero.y },
    playerMode: snapshot.mode,
    belongings: () => expectedThings(shell),
    monsters: drawn?.monsters ?? [],
    players: drawn?.players.filter((player) => !player.selected) ?? [],
    corpses:
      corpses.length > 0 ? realmCorpseViews(corpses, realmOtherPlayers(shell), hero.guid, shell.social.gameRoster) : [],
    objects,
    items,
    warps,
    run: readRunToggle(shell),
    labelAt: (px, py) => labelItemAt(shell.input.shownItems, items, px, py)?.id,
    warpAt: (px, py) => warpUnderPointer(shell, px, py),
    objectAt: (px, py) => objectUnderPointer(shell, px, py),
    isFoe: (guid) => isFoe(shell, guid),
    itemRow: tables.items.byClass,
    toScreen(wx, wy) {
      const [x, y] = project(wx, wy);
      return { x, y };
    },
    pointerWorld: (px, py) => pointerWorldAt(shell, px, py),
    cursorCode: () => items.find(({ id }) => id === cursorId)?.code ?? 0,
  };
}
