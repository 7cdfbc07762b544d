/** Empties the queues of sounds that wait in the engine, and steps the triggers that find the others, on every update. */
import type { UnitSoundPlayer } from "../../audio/unit-sound-player.ts";
import { unitSoundNativePanCode, unitSoundNativeSpatial } from "../../audio/unit-sound-spatial.ts";
import { type Engine, optionalExport } from "../../engine/engine.ts";
import type { SessionSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { SOUND_EVENT } from "../../engine/records/sounds.ts";
import {
  takeMissileBirths,
  takeMissileSounds,
  takeSaleSounds,
  takeUnitSoundEvents,
} from "../../engine/session/sound-queues.ts";
import { LOCAL_ACTION } from "../../engine/values.ts";
import type { Xy } from "../../lib/scene.ts";
import { updateHeroEffects } from "../game/hero-effects.ts";
import { fromSession, readAdvancement, readSelectedSkills } from "../hero/readers.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import type { SoundTriggers } from "../state/slices/audio-state.ts";
import { drainAmbientSounds } from "./ambience.ts";
import { placeSounds, playSoundRow, warnOf } from "./play.ts";

/** The events that bring their own row, with their labels for the log. */
const SELECTED_ROW_SOURCES: Readonly<Record<number, string>> = {
  [SOUND_EVENT.monsterInit]: "monster-init",
  [SOUND_EVENT.state]: "state-onsound",
  [SOUND_EVENT.skill]: "skill-dosound",
  [SOUND_EVENT.shrineState]: "shrine-state",
  [SOUND_EVENT.footstep]: "neutral-footstep",
};

export function drainUnitSounds(shell: Shell): void {
  const { audio, game, loop } = shell;
  const { session, snapshot } = game;
  const { triggers } = audio;
  const player = audio.unitSounds.object;
  if (!player || !session || shell.screen !== SCREEN.GAME || game.stage === "entering") return;
  const engine = engineOf(shell);
  if (!engine.has("q9_session_take_sounds")) return;
  const isJoined = sceneIsShown(shell);

  placeSounds(shell);
  const due = triggers && triggers.steppedTick !== loop.engineTicks ? triggers : null;
  if (due) due.steppedTick = loop.engineTicks;
  if (due && !isJoined) stepCombat(shell, due, snapshot);
  for (const { soundRow, missileId } of takeMissileSounds(engine)) playSoundRow(shell, soundRow, { missileId });
  if (due && !isJoined) stepMissileSounds(shell, due, snapshot);
  if (due) stepEventSounds(shell, due, snapshot);
  drainAmbientSounds(shell, player);
  const sales = takeSaleSounds(engine);
  if (isJoined) return;
  for (const row of sales) playSoundRow(shell, row, { source: "transaction", unitType: -1 });
  playUnitEvents(shell, player, snapshot, session.playerCoords());
}

/** The skill of the hand that gave the last command; -1 for none. */
export const castSkillOf = (shell: Shell): number => readSelectedSkills(shell)[shell.game.castHand];

/** The engine's count of refused casts, and the skill of the last one. */
export const refusedCasts = (engine: Engine) => ({
  castRefusedSeq: optionalExport(engine, "q9_session_cast_refused_seq")?.(),
  castRefusedSkill: optionalExport(engine, "q9_session_cast_refused_skill")?.(),
});

/** Plays what the hero has just begun to do, and returns it. A remote game hears of it from its packets. */
export function playLocalAction(shell: Shell, triggers: SoundTriggers, snapshot: SessionSnapshot): number {
  const { eventSounds, combatSounds } = triggers;
  const action = fromSession(shell, (engine) => engine.call("q9_client_take_local_action")) ?? 0;
  if (action === LOCAL_ACTION.onGround) eventSounds.localWalk(snapshot.playerClass);
  if (action === LOCAL_ACTION.onUnit) eventSounds.localAttack(combatSounds.weaponHitClass(snapshot));
  return action;
}

function stepEventSounds(shell: Shell, { eventSounds }: SoundTriggers, snapshot: SessionSnapshot): void {
  const engineNeutralSteps = !sceneIsShown(shell);
  const explicitMove = engineOf(shell).call("q9_client_explicit_move") !== 0;
  const player = { ...snapshot.player, mode: snapshot.mode, classId: snapshot.playerClass, explicitMove };
  eventSounds.update({ ...snapshot, player, engineNeutralSteps }, readAdvancement(shell)?.level);
}

function stepCombat(shell: Shell, triggers: SoundTriggers, snapshot: SessionSnapshot): void {
  const engine = engineOf(shell);
  const castSkillId = castSkillOf(shell);
  const player = {
    ...snapshot.player,
    castSkillId,
    localAction: playLocalAction(shell, triggers, snapshot),
    framePrecise: shell.game.motion.framePrecise,
    ...refusedCasts(engine),
  };
  const directHpLoss = optionalExport(engine, "q9_session_shrine_hp_loss")?.() === 1;
  triggers.combatSounds.update(snapshot.entities, { ...snapshot, player, directHpLoss });
  updateHeroEffects(shell, snapshot, castSkillId);
}

function stepMissileSounds(shell: Shell, triggers: SoundTriggers, snapshot: SessionSnapshot): void {
  const engine = engineOf(shell);
  if (!engine.has("q9_client_missile_field")) return;
  triggers.missileSounds.update(snapshot.entities, shell.loop.engineTicks, takeMissileBirths(engine));
}

function playUnitEvents(shell: Shell, player: UnitSoundPlayer, snapshot: SessionSnapshot, listener: Xy | null): void {
  const engine = engineOf(shell);
  for (const event of takeUnitSoundEvents(engine)) {
    const { unitType, unitId, soundEvent, nativeSelectedRow, updateUnitId } = event;
    const source = SELECTED_ROW_SOURCES[soundEvent];
    if (source) {
      playSoundRow(shell, nativeSelectedRow, { source, unitType, unitId });
      continue;
    }
    const spatial = unitSoundNativeSpatial(event, snapshot, listener, engine);
    const nativeSpatialPanCode = spatial?.panCode ?? unitSoundNativePanCode(event, snapshot, listener, engine);
    const request = { ...event, nativeSpatialGainByte: spatial?.gainByte ?? null, nativeSpatialPanCode };
    player.play(request, snapshot.playerId).catch(warnOf("Unit sound"));
    const heroLevelsUp = soundEvent === SOUND_EVENT.levelUp && updateUnitId === snapshot.playerId;
    if (heroLevelsUp) shell.audio.triggers?.eventSounds.noteServerLevelUp();
  }
}
