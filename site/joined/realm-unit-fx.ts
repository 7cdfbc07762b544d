/**
 * Times the effects that the engine's client queues for units (delayed sounds, one-shot overlays, hits) against its
 * tick and passes them on. It also loops the speech mark over units that have something to say.
 */
import type { OverlayEffect, SnapshotEntity } from "../engine/parsers/session-snapshot.ts";
import { type RealmUnitFxRecord, UNIT_FX_KIND } from "../engine/records/joined-units.ts";
import { SOUND_EVENT, type UnitSoundEvent } from "../engine/records/sounds.ts";
import { UNIT_TYPE, unitKey } from "../engine/values.ts";
import { type OverlayArt, overlayAge, readOverlayTable } from "../formats/overlay-table.ts";

/** In place of a skill: the sound of a monster that appears, and of a state that begins. Neither is ever muted. */
const SKILL_CREATE = 0xfffffffd;
export const SKILL_STATE = 0xfffffffc;
const SOUND_KINDS = new Map([
  [SKILL_CREATE, "monster-init"],
  [SKILL_STATE, "state-onsound"],
]);
/** The speech mark's row in the overlay table. */
export const MARK_ROW = 0x48;
const EVERY_CLIENT = -1;

export interface DueSound {
  readonly unitType: number;
  readonly unitId: number;
  readonly kind: string;
  readonly skill: number;
  readonly baseRow: number;
}

/** A sound event that the server named. */
export interface RealmUnitSound {
  readonly unitType: number;
  readonly unitGuid: number;
  readonly classId: number;
  readonly soundEvent: number;
  readonly selectedRow: number;
}

type Entities = { readonly entities: readonly Pick<SnapshotEntity, "type" | "id" | "stateOverlays">[] };
type Marks = readonly { readonly type: number; readonly guid: number }[];

export type RealmUnitFx = ReturnType<typeof createRealmUnitFx>;

interface RunningOverlay {
  readonly art: OverlayArt;
  readonly start: number;
}

export function createRealmUnitFx(
  read: (path: string) => Uint8Array,
  play: (soundRow: number, sound: DueSound) => void,
  unitSound?: (sound: RealmUnitSound) => void,
) {
  const table = readOverlayTable(read);
  const overlays = new Map<string, readonly RunningOverlay[]>();
  const hits = new Map<string, number>();
  let pendingSounds: RealmUnitFxRecord[] = [];
  let markedAt = new Map<string, number>();
  let now = 0;

  function take(record: RealmUnitFxRecord, mute?: (record: RealmUnitFxRecord) => boolean): void {
    const { kind, unitType, unitGuid, row, delay, skill, tick } = record;
    const key = unitKey(unitType, unitGuid);
    if (kind === UNIT_FX_KIND.hit) hits.set(key, row);
    else if (kind === UNIT_FX_KIND.soundEvent) {
      unitSound?.({ unitType, unitGuid, classId: skill, soundEvent: row, selectedRow: delay });
    } else if (kind === UNIT_FX_KIND.overlay) {
      const art = table.at(row);
      if (art) overlays.set(key, [...(overlays.get(key) ?? []), { art, start: tick }]);
    } else if (SOUND_KINDS.has(skill) || !mute?.(record)) pendingSounds.push(record);
  }

  function playDueSounds(): void {
    const isDue = ({ tick, delay }: RealmUnitFxRecord) => tick + delay <= now;
    const due = pendingSounds.filter(isDue);
    pendingSounds = pendingSounds.filter((sound) => !isDue(sound));
    for (const { unitType, unitGuid, row, skill } of due) {
      play(row, { unitType, unitId: unitGuid, kind: SOUND_KINDS.get(skill) ?? "skillstart", skill, baseRow: row });
    }
  }

  function dropFinishedOverlays(): void {
    for (const [key, running] of overlays) {
      const unfinished = running.filter(({ art, start }) => overlayAge(art, now - start) < art.frames);
      if (unfinished.length > 0) overlays.set(key, unfinished);
      else overlays.delete(key);
    }
  }

  function effectsOn(type: number, guid: number): OverlayEffect[] {
    const key = unitKey(type, guid);
    const effects = (overlays.get(key) ?? [])
      .filter(({ start }) => start <= now)
      .map(({ art, start }) => ({ ...art, age: overlayAge(art, now - start) }));
    const since = markedAt.get(key);
    const mark = table.at(MARK_ROW);
    if (since === undefined || !mark) return effects;
    return [...effects, { ...mark, age: overlayAge(mark, now - since) % mark.frames }];
  }

  return {
    /** Takes the records of a client frame; `mute` drops a skill's start sound. */
    step(events: readonly RealmUnitFxRecord[], tick: number, mute?: (record: RealmUnitFxRecord) => boolean): void {
      now = tick;
      hits.clear();
      for (const record of events) take(record, mute);
      playDueSounds();
      dropFinishedOverlays();
    },
    /** Drops the sounds that aren't due yet: a pause has outlasted them. */
    dropSounds(): void {
      pendingSounds = [];
    },
    /** The hit class of a hit that the unit took in the last step. */
    hitOf: (type: number, guid: number): number | undefined => hits.get(unitKey(type, guid)),
    /** Adds each unit's effects to its entity, and returns those of the hero, who has no entity. */
    apply({ entities }: Entities, heroGuid: number | null | undefined, marks: Marks = []): OverlayEffect[] {
      const marked = marks.map(({ type, guid }) => unitKey(type, guid));
      markedAt = new Map(marked.map((key) => [key, markedAt.get(key) ?? now]));
      for (const entity of entities) {
        if (entity.type !== UNIT_TYPE.player && entity.type !== UNIT_TYPE.monster) continue;
        const effects = effectsOn(entity.type, entity.id);
        if (effects.length > 0) entity.stateOverlays = [...(entity.stateOverlays ?? []), ...effects];
      }
      return heroGuid == null ? [] : effectsOn(UNIT_TYPE.player, heroGuid);
    },
  };
}

/** Plays a sound event that the server named. `levelUp` keeps the page from sounding the hero's level-up twice. */
export function playRealmUnitSound<Result>(
  { unitType, unitGuid, classId, soundEvent, selectedRow }: RealmUnitSound,
  localGuid: number,
  unitSounds: { play(event: UnitSoundEvent, localId: number): Result } | null,
  levelUp: () => void,
): Result | undefined {
  const audience = { updateUnitType: EVERY_CLIENT, updateUnitId: unitGuid };
  const event = { unitType, unitId: unitGuid, classId, soundEvent, nativeSelectedRow: selectedRow, ...audience };
  const result = unitSounds?.play(event, localGuid);
  if (soundEvent === SOUND_EVENT.levelUp && unitType === UNIT_TYPE.player && unitGuid === localGuid) levelUp();
  return result;
}
