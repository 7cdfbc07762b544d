/** The sounds that a joined game takes from the engine's client, whether its server is local or remote. */
import { UNIT_TYPE } from "../../engine/values.ts";
import { playRealmUnitSound, type RealmUnitSound } from "../../joined/realm-unit-fx.ts";
import { realmCombatSoundFrame, shrineDirectHpLoss } from "../../joined/view/combat-sound-frame.ts";
import type { EngineProtocol } from "../../online/protocol/engine-protocol.ts";
import { fromSession, readAdvancement } from "../hero/readers.ts";
import type { Shell } from "../state/shell.ts";
import { selectedPlayerSource } from "../world/hero-source.ts";
import { castSkillOf, playLocalAction, refusedCasts } from "./drain.ts";
import { placeSounds, playSoundRow, warnOf } from "./play.ts";

const REFUSAL_PAUSE_MS = 3000;

/** Once a client frame. An object's sound plays at the player who used it. */
export function playObjectUses(shell: Shell, protocol: EngineProtocol): void {
  const { triggers } = shell.audio;
  const uses = protocol.q9gsClientTakeObjectEvents();
  if (triggers && shrineDirectHpLoss(uses)) triggers.realmShrineUse = true;
  for (const { soundRow, playerId } of uses) {
    if (soundRow > 0)
      playSoundRow(shell, soundRow, { source: "object-use", unitType: UNIT_TYPE.player, unitId: playerId });
  }
}

/** Once a client frame: does for a remote game what the drain does for the engine's own. */
export function stepRemoteSounds(shell: Shell): void {
  const { audio, game, joined } = shell;
  if (game.session) return;
  // Once more: a roof that the hero's last step has lifted may have brought new objects.
  placeSounds(shell);
  // The gold of the snapshot: the pile that it came from vanishes in the same one.
  const world = { gold: joined.joinedSnapshot?.gold ?? 0, cursorId: joined.controllers.world?.cursorId ?? 0 };
  audio.triggers?.remoteFeed.tick(game.snapshot, readAdvancement(shell)?.level ?? 0, world);
}

/** After the client frames of an update, when the monsters and the unit effects have been read. */
export function playCombatSounds(shell: Shell, protocol: EngineProtocol): void {
  const { triggers } = shell.audio;
  const { snapshot } = shell.game;
  if (triggers) {
    const localAction = triggers.swing.heardSwing(playLocalAction(shell, triggers, snapshot));
    const { joined, connection } = shell;
    const { entities, frame } = realmCombatSoundFrame(snapshot, joined.realmMonsterViews, selectedPlayerSource(shell), {
      castSkillId: castSkillOf(shell),
      hitClassOf: protocol.q9gsClientUnitHitClass,
      hitOf: connection.unitFx.object?.hitOf,
      directHpLoss: triggers.realmShrineUse,
    });
    const player = { ...frame.player, ...fromSession(shell, refusedCasts), localAction };
    triggers.combatSounds.update(entities, { ...frame, player });
    triggers.realmShrineUse = false;
  }
  for (const { soundRow, missileId, classId } of protocol.q9gsClientTakeMissileSounds()) {
    playSoundRow(shell, soundRow, { missileId, classId }, "Missile impact sound");
  }
}

/** After a pause of a remote game: what was to be heard meanwhile is past. */
export function skipSounds({ audio, connection }: Shell, protocol: EngineProtocol): void {
  protocol.q9gsClientTakeUnitFx();
  connection.unitFx.object?.dropSounds();
  protocol.q9gsClientTakeMissileSounds();
  protocol.q9gsClientTakeObjectEvents();
  audio.triggers?.remoteFeed.reset();
  audio.triggers?.combatSounds.reset();
}

/** A sound event that the server named, for everybody near to hear. */
export function playServerSound({ audio, joined }: Shell, sound: RealmUnitSound): void {
  const levelUp = () => audio.triggers?.eventSounds.noteServerLevelUp();
  playRealmUnitSound(sound, joined.realmPlayerView?.guid ?? -1, audio.unitSounds.object, levelUp)?.catch(
    warnOf("Unit sound"),
  );
}

/** A sound event that only the unit's own player hears. */
export function playPrivateSound(shell: Shell, unitType: number, unitId: number, soundEvent: number): void {
  const classId = classOfUnit(shell, unitType, unitId);
  if (classId === undefined) return;
  const event = {
    unitType,
    unitId,
    classId,
    soundEvent,
    updateUnitType: unitType,
    updateUnitId: unitId,
    nativeSelectedRow: 0,
  };
  shell.audio.unitSounds.object?.play(event, heroIdOf(shell)).catch(warnOf("realm unit sound"));
}

/** The hero says why he can't use a skill, but not at every click. */
export function playRefusalVoice(shell: Shell, soundEvent: number): void {
  const now = shell.page.now();
  if (now - shell.audio.needSkillAt <= REFUSAL_PAUSE_MS) return;
  shell.audio.needSkillAt = now;
  playPrivateSound(shell, UNIT_TYPE.player, heroIdOf(shell), soundEvent);
}

const heroIdOf = ({ joined, game }: Shell) => joined.realmPlayerView?.guid ?? game.snapshot.playerId;

function classOfUnit(shell: Shell, type: number, id: number): number | undefined {
  const { joined, game } = shell;
  const isPlayer = type === UNIT_TYPE.player;
  if (isPlayer && id === heroIdOf(shell)) return joined.realmPlayerView?.classId ?? game.snapshot.playerClass;
  return (isPlayer ? joined.realmRosterView : joined.realmMonsterViews).find(({ guid }) => guid === id)?.classId;
}
