/**
 * Plays every sound effect of a game. A request names a row of the sound table, or an event for which the engine picks
 * a row; its outcome is recorded in the request.
 */
import type { Engine } from "../engine/engine.ts";
import { SOUND_EVENT, type UnitSoundEvent } from "../engine/records/sounds.ts";
import { UNIT_TYPE } from "../engine/values.ts";
import { TICK_MS } from "../lib/game-tick.ts";
import { clamp } from "../lib/numbers.ts";
import { createDialogueVoice } from "./dialogue-voice.ts";
import { createMixerChannels } from "./mixer-channels.ts";
import { createPlayingSounds } from "./playing-sounds.ts";
import { createEffectFiles, createSoundOutput, type Sliders, type SoundSource } from "./sound-output.ts";
import { createSoundLog, newRequest, type SoundPlayEvent, type SoundRequest } from "./sound-requests.ts";
import { readSoundTable, resolveUnitSound } from "./unit-sound-resolver.ts";

/** A unit's sound event as the engine's queue holds it, with what its reader adds. */
export type UnitSoundRequest = UnitSoundEvent &
  SoundPlayEvent & { readonly monsterTaunt?: number; readonly skillStartSoundRow?: number };

export type UnitSoundPlayer = ReturnType<typeof createUnitSoundPlayer>;

export function createUnitSoundPlayer({
  engine,
  ...source
}: SoundSource & { readonly engine: Pick<Engine, "has" | "call"> }) {
  const output = createSoundOutput(source);
  const { context, master } = output;
  const channels = createMixerChannels(output, engine);
  const files = createEffectFiles(output);
  const loops = createEffectFiles({ load: output.loadLoop });
  const events = createSoundLog();
  const starts = createSoundLog();
  let weather: SoundRequest | null = null;
  let closed = false;

  const soundTable = () => readSoundTable(source.read);
  const load = (file: string, looping: boolean) => (looping ? loops : files).load(file);
  const sounds = createPlayingSounds({ context, channels, engine, load, soundTable });
  const dialogue = createDialogueVoice({ context, channels, load: files.load, soundTable, onRequest: events.add });

  return {
    /** Plays a unit's event for the client with this hero; null when another client alone hears it. */
    async play(event: UnitSoundRequest, localId: number): Promise<SoundRequest | null> {
      const { unitType, unitId, soundEvent, nativeSelectedRow: selected } = event;
      if (event.updateUnitType !== -1 && event.updateUnitId !== localId) return null;
      const row = resolveUnitSound(
        {
          ...event,
          isLocalPlayer: unitType === UNIT_TYPE.player && unitId === localId,
          monsterTaunt: event.monsterTaunt ?? (soundEvent === SOUND_EVENT.taunt ? selected : 0),
          skillStartSoundRow: event.skillStartSoundRow ?? (soundEvent === SOUND_EVENT.skillStart ? selected : 0),
        },
        engine,
      );
      const request = newRequest(event, row);
      events.add(request);
      return row === null ? request : sounds.start(request, row);
    },

    async playRow(row: number, event: SoundPlayEvent = {}): Promise<SoundRequest> {
      const request = newRequest({ ...event, kind: "table-row" }, row);
      (event.queueHandle ? starts : events).add(request);
      if (!Number.isInteger(row) || row < 0) {
        request.error = `invalid Sounds.txt row ${row}`;
        sounds.release(request);
        return request;
      }
      if (!event.delay || event.delay < 0) return sounds.start(request, row);
      setTimeout(() => {
        if (!closed) sounds.start(request, row);
      }, event.delay * TICK_MS);
      return request;
    },

    /** Notes a sound that was handed to the engine's list, which will begin it by `playRow`. */
    noteSubmit(row: number, event: SoundPlayEvent = {}): SoundRequest {
      const request = newRequest({ ...event, kind: "submit" }, row);
      events.add(request);
      return request;
    },

    /** Once an update, before its sounds: where everything stands, and the hero. */
    updateSpatialGain: sounds.update,
    /** Ends the loops of a unit that is gone. */
    stopUnitSounds: sounds.stopUnit,
    playDialogue: dialogue.play,
    stopDialogue: dialogue.stop,
    whenDialogueDone: dialogue.whenDone,

    /** Starts, follows and ends the sound of the weather; its request, or null when none is heard. */
    setWeatherLevel(row: number, wanted: number): SoundRequest | null {
      const level = clamp(wanted | 0, 0, 255);
      const request = weather;
      if (request) {
        sounds.setLevel(request, level);
        if (level === 0) weather = null;
        return request;
      }
      if (level === 0 || !Number.isInteger(row)) return null;
      weather = newRequest({ kind: "weather", level, held: true }, row);
      events.add(weather);
      sounds.start(weather, row);
      return weather;
    },

    setVolume(volume: number, sliders?: Sliders): void {
      if (!closed) channels.setVolume(volume, sliders);
    },
    get volume(): number {
      return master.gain.value;
    },
    /** 1 while sounds can be heard, else 0. */
    voices: (): 0 | 1 => (context.state === "running" ? 1 : 0),
    events,
    /** What the engine's list began. */
    starts,
    evidence: () => ({
      started: channels.opened,
      dialogueActive: dialogue.isSpeaking,
      events: events.history(),
      state: context.state,
    }),
    close(): Promise<void> {
      closed = true;
      dialogue.stop();
      sounds.close();
      return output.close();
    },
  };
}
