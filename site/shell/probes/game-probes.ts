/** The running game for scripts: starting one, its world and its camera. */

import { recordAt } from "../../engine/engine-records.ts";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { SESSION_UNIT_INFO } from "../../engine/records/session-world.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { cameraCentre, projectStatic, viewCX } from "../game/camera.ts";
import { bootstrapSession } from "../game/enter-session.ts";
import { readRunToggle } from "../game/hero-reads.ts";
import { hasGame } from "../game/session-lifecycle.ts";
import { readWorld } from "../game/world-read.ts";
import { refreshRealmView } from "../joined/refresh-view.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";

/** In subtiles. */
const NEARBY = 30;

export const gameProbes = (shell: Shell) => ({
  read: {
    snapshot: () => shell.game.snapshot,
    fromPackets: () => sceneIsShown(shell),
    gameStarted: () => hasGame(shell),
    sessionEntering: () => shell.game.stage === "entering",
    sessionError: () => shell.game.sessionError,
    loadEvidence: () => ({ ...shell.game.lastLoad }),
    chosenCharacter() {
      const { playerClass, name } = shell.game.hero;
      return playerClass === null ? null : { playerClass, name };
    },
    cameraCentreEvidence: () => cameraCentre(shell),
    worldCentreX: () => viewCX(shell),
    runToggle: () => readRunToggle(shell),
    weaponSet() {
      const isKnown = engineIsReady(shell) && engineOf(shell).has("q9_session_weapon_switch");
      return isKnown ? clientView(shell).weaponSet() : -1;
    },
    cursorItem: () => cursorItem(shell),
    lastMoveCommand: () => structuredClone(shell.game.lastMoveCommand),
    lastSkillCommand: () => structuredClone(shell.game.lastSkillCommand),
    lastRunToggle: () => structuredClone(shell.game.lastRunToggle),
    lastBeltCommand: () => structuredClone(shell.game.lastBeltCommand),
    lastBeltToCursor: () => shell.game.lastBeltToCursor,
    lastCorpseRecovery: () => structuredClone(shell.game.lastCorpseRecovery),
    npcEvidence() {
      const npcs = units(shell).filter(({ npc }) => npc);
      return {
        npcs: npcs.length,
        hostile: units(shell).filter(({ hostile }) => hostile).length,
        npcClasses: [...new Set(npcs.map(({ classId }) => classId))].sort((a, b) => a - b),
      };
    },
    npcSpeechAlerts() {
      const pending = units(shell)
        .filter(({ speechPending }) => speechPending)
        .map(({ id, classId, x, y, preciseX, preciseY }) => ({ id, classId, x, y, preciseX, preciseY }));
      return { pending, count: pending.length };
    },
    monsterTypes: () => nearbyMonsterTypes(shell),
  },
  async startLocalGameForScenario() {
    shell.screen = SCREEN.GAME;
    await bootstrapSession(shell);
    shell.links.redraw();
    return { screen: shell.screen, session: shell.game.session !== null, error: shell.game.sessionError };
  },
  refreshView() {
    if (sceneIsShown(shell)) refreshRealmView(shell);
    else if (shell.game.session) readWorld(shell, shell.game.session);
  },
  setEngineCharacterName: (name: string) => engineOf(shell).call("q9_session_set_character_name", name),
  project: (wx: number, wy: number) => projectStatic(shell, wx, wy),
  normalizeSnapshot,
});

const units = ({ game }: Shell) => game.snapshot.entities;

/** A local engine's answer is up to date right after a click. Online it changes only with the server's reply. */
function cursorItem(shell: Shell): number {
  const { spClientView, realmClientView } = shell.links.clientViews();
  if (shell.game.session) return spClientView.cursorItem();
  return realmClientView.live ? realmClientView.cursorItem() : 0;
}

function nearbyMonsterTypes(shell: Shell) {
  const player = shell.game.snapshot.player;
  if (!engineIsReady(shell) || !engineOf(shell).has("q9_session_unit_info")) return [];
  const engine = engineOf(shell);
  return units(shell)
    .filter(({ type, hostile, hp }) => type === UNIT_TYPE.monster && hostile && hp > 0)
    .filter(({ x, y }) => Math.hypot(x - player.x, y - player.y) < NEARBY)
    .flatMap(({ id, classId }) => {
      const info = recordAt(engine, SESSION_UNIT_INFO, engine.address("q9_session_unit_info", UNIT_TYPE.monster, id));
      if (!info) return [];
      const { typeFlag, level, damagePercent, umod } = info;
      return { id, classId, typeFlag, level, damagePercent, umod };
    });
}
