/**
 * Positional audio: a unit's position, and the attenuation and stereo balance that follow from it. The engine's rules
 * are used where it has them; those here are the fall-back.
 */
import type { Engine } from "../engine/engine.ts";
import { SOUND_EVENT } from "../engine/records/sounds.ts";
import { UNIT_TYPE } from "../engine/values.ts";
import { clamp } from "../lib/numbers.ts";
import type { Xy } from "../lib/scene.ts";
import { soundClientOffset } from "./sound-mixer-rules.ts";

type SpatialEngine = Pick<Engine, "has" | "call">;

export interface SoundSpatial {
  /** From the listener, in units of 320 client pixels; the height is always the same. */
  readonly dx: number;
  readonly dy: number;
  readonly dz: number;
  readonly radius: number;
  /** 0 to 255, which leaves the sound as it is. */
  readonly gainByte: number;
  /** 0 to 255: left, middle at 128, right. */
  readonly panCode: number;
}

interface PlacedUnit extends Xy {
  readonly type: number;
  readonly id: number;
  /** A moving unit's point between the subtiles. */
  readonly preciseX?: number | null | undefined;
  readonly preciseY?: number | null | undefined;
}

interface PlacedObject extends Xy {
  readonly id: number;
  readonly inClientRoom?: boolean | undefined;
}

/** What the sounds read of the world as it is drawn. */
export interface SoundScene {
  readonly entities: readonly PlacedUnit[];
  readonly objects: readonly PlacedObject[];
}

export interface UnitOfSound {
  readonly unitType?: number | undefined;
  readonly unitId?: number | undefined;
}

const UNIT = 320;
const HEIGHT = 2;
const FARTHEST = 100;
const MIDDLE = 128;
const PAN_RANGE = 127 * 0.8;

const byte = (value: number) => clamp(Math.trunc(value), 0, 255);

export function nativeUnitSoundSpatial(source: Xy, listener: Xy, engine: SpatialEngine): SoundSpatial | null {
  const offset = soundClientOffset(source, listener);
  if (!offset) return null;
  const dx = offset.x / UNIT;
  const dy = offset.y / UNIT;
  const place = { dx, dy, dz: HEIGHT, radius: Math.min(FARTHEST, Math.hypot(dx, dy, HEIGHT)) };
  if (engine.has("q9_sound_spatial")) {
    const packed = engine.call("q9_sound_spatial", dy, dx, HEIGHT);
    if (Number.isFinite(packed)) return { ...place, gainByte: packed & 0xff, panCode: (packed >> 8) & 0xff };
  }
  // Six decibels less for each doubling of the distance. The balance follows the way down the screen, as the game's does.
  const decibels = Math.fround(6 * Math.log2(place.radius / HEIGHT));
  return { ...place, gainByte: byte(255 / 10 ** (decibels * 0.05)), panCode: byte(MIDDLE + PAN_RANGE * dy) };
}

const MOVING: ReadonlySet<number> = new Set([UNIT_TYPE.player, UNIT_TYPE.monster, UNIT_TYPE.missile]);

/** Where a unit stands; null when the scene doesn't hold it. */
export function unitSoundSourcePosition({ unitType, unitId }: UnitOfSound, scene: SoundScene): Xy | null {
  if (!Number.isInteger(unitType) || !Number.isInteger(unitId)) return null;
  const id = unitId! >>> 0;
  const unit = scene.entities.find((entity) => entity.type === unitType && entity.id === id);
  if (!unit) {
    if (unitType !== UNIT_TYPE.object) return null;
    return scene.objects.find((object) => object.id === id && object.inClientRoom !== false) ?? null;
  }
  const { preciseX: x, preciseY: y } = unit;
  return MOVING.has(unit.type) && x != null && y != null ? { x, y } : unit;
}

function spatialOf(unit: UnitOfSound, scene: SoundScene, listener: Xy | null, engine: SpatialEngine) {
  const position = listener && unitSoundSourcePosition(unit, scene);
  return position && nativeUnitSoundSpatial(position, listener, engine);
}

/** What goes along with the sound of a shrine; null for every other sound. */
export const unitSoundNativeSpatial = (
  event: UnitOfSound & { readonly soundEvent: number },
  scene: SoundScene,
  listener: Xy | null,
  engine: SpatialEngine,
): SoundSpatial | null => (event.soundEvent === SOUND_EVENT.shrine ? spatialOf(event, scene, listener, engine) : null);

export const unitSoundNativePanCode = (
  event: UnitOfSound,
  scene: SoundScene,
  listener: Xy | null,
  engine: SpatialEngine,
): number | null => spatialOf(event, scene, listener, engine)?.panCode ?? null;

const SILENT_SIDE = 10000;

/** A pan code in hundredths of a decibel: what the right speaker loses below 0, the left one above. */
export function nativeSoundPanLevel(code: number, engine: SpatialEngine): number {
  if (!Number.isInteger(code) || code < 0 || code > 255) {
    throw new RangeError("pan code must be an integer from 0 to 255");
  }
  if (engine.has("q9_sound_pan_level")) {
    const level = engine.call("q9_sound_pan_level", code);
    if (Number.isFinite(level)) return level | 0;
  }
  if (code === MIDDLE) return 0;
  const side = code < MIDDLE ? -1 : 1;
  const share = side < 0 ? code : 255 - code;
  // Adding 0 turns −0 into 0.
  return share === 0 ? side * SILENT_SIDE : side * Math.trunc(2000 * Math.log10(127 / share)) + 0;
}

export interface PanBalance {
  readonly level: number;
  readonly left: number;
  readonly right: number;
}

/** The gains of the two speakers: the near one always has the whole signal. */
export function nativeSoundPanBalance(code: number, engine: SpatialEngine): PanBalance {
  const level = nativeSoundPanLevel(code, engine);
  const far = 10 ** (-Math.abs(level) / 2000);
  return { level, left: level > 0 ? far : 1, right: level < 0 ? far : 1 };
}
