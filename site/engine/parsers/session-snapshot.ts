/**
 * The game snapshot that every view reads, whether it comes from the engine's session or from a server's packets.
 * Incomplete input is filled in with defaults.
 */

import { clamp } from "../../lib/numbers.ts";
import { viewOf } from "../../lib/record.ts";
import { type Q9SessionRoom, SESSION_SNAPSHOT_HEADER } from "../records/session-world.ts";
import type { MissileAnimationRecord } from "../records/sprites.ts";
import type { ItemPresentation } from "./item-presentations.ts";
import type { MonsterActor } from "./monster-animations.ts";
import type { ObjectPresentation } from "./object-presentations.ts";
import type { SelectBox, SessionWarp } from "./session-world.ts";

/** One run of a cel file drawn on a unit. */
export interface OverlayEffect {
  readonly kind: "overlay";
  /** Row of the overlay table. */
  readonly overlay?: number;
  readonly file: string;
  readonly frames: number;
  /** 1/256 frames a tick. */
  readonly rate: number;
  readonly trans: number;
  /** Drawn behind the unit. */
  readonly predraw: boolean;
  /** The frame to draw. */
  readonly age: number;
}

/**
 * The six numbers are filled in by `playerOf` even when the input lacks them. The optional fields
 * are absent, not undefined, when the input has no usable value.
 */
export interface SnapshotPlayer {
  readonly x: number;
  readonly y: number;
  /** Life and mana count 1/256 points. */
  readonly hp: number;
  readonly hpMax: number;
  readonly mana: number;
  readonly manaMax: number;
  readonly weaponClassId?: number;
  readonly weaponClass?: string;
  /** The monster that the hero has turned into. */
  readonly form?: MonsterActor;
  readonly renderIdentity?: RenderIdentity;
  /** The item in the hand of the left skill. */
  readonly primaryWeaponId?: number;
}

/** What the hero is drawn as. */
export interface RenderIdentity {
  readonly unitType: number;
  readonly classId: number;
  readonly mode: number;
  readonly weaponClassId: number;
}

/**
 * `entityOf` fills each required field with a value or null and adds an optional one only when the
 * input holds a usable value. The fields without `readonly` may still be changed on the finished
 * snapshot.
 */
export interface SnapshotEntity {
  readonly id: number;
  readonly type: number;
  readonly classId: number;
  readonly mode: number;
  readonly x: number;
  readonly y: number;
  readonly hp: number;
  readonly hpMax: number;
  readonly kind: string;
  hostile: boolean;
  readonly roomOrdinal: number;
  /** Absent where nobody gave flags; a word of 0 says that the unit can't be aimed at. */
  readonly flags?: number;
  readonly direction?: number;
  readonly lastHitClass?: number;
  /**
   * Kept only if the input holds a real Set; an array of states is dropped. The Set is shared with
   * the input, not copied.
   */
  readonly states?: ReadonlySet<number>;
  readonly hitPacket?: true;
  readonly hitPacketClass?: number;
  readonly overlay?: OverlayEffect;
  /**
   * `entityOf` leaves an empty list out, so after normalizing, a present list has at least one
   * effect.
   */
  stateOverlays?: readonly OverlayEffect[];
  readonly typeFlags?: number;
  readonly superUniqueId?: number;
  readonly usedSkill?: number;
  readonly animEvent?: number;
  readonly hasDynamicPath?: boolean;
  readonly animation: MonsterActor | null;
  readonly missile: MissileAnimationRecord | null;
  /** Subtiles with their fractions. */
  readonly preciseX: number | null;
  /**
   * Judged separately from preciseX, so one can be null while the other is a number; check both
   * before using the point.
   */
  readonly preciseY: number | null;
  /** Set on the finished snapshot by the caller that knows the game's NPCs. */
  npc?: boolean;
  speechPending?: boolean;
}

/**
 * Lists are never missing, at worst empty, so views can loop over them without a check. Objects
 * and items are the caller's own entries in a new array, while entities, rooms and warps are
 * rebuilt field by field.
 */
export interface SessionSnapshot {
  readonly tick: number;
  readonly seed: number;
  /** From 1. */
  readonly act: number;
  readonly level: number;
  readonly difficulty: number;
  readonly mode: number;
  readonly flags: number;
  readonly playerClass: number;
  readonly playerId: number;
  readonly monsterCount: number;
  readonly hash: number;
  readonly area: string;
  readonly player: SnapshotPlayer;
  readonly entities: readonly SnapshotEntity[];
  readonly rooms: readonly Q9SessionRoom[];
  readonly objects: readonly ObjectPresentation[];
  readonly items: readonly ItemPresentation[];
  readonly warps: readonly SessionWarp[];
}

/**
 * Longest list accepted of each sort. Entries beyond it are cut from the end without an error:
 * 3003 entities become the first 2048.
 */
const MOST = Object.freeze({ entities: 2048, rooms: 2048, objects: 4096, items: 4096, warps: 256 });

type Loose = Readonly<Record<string, unknown>>;

/**
 * Arrays pass too, since they are objects; null needs its own test because `typeof null` is
 * "object".
 */
const isRecord = (value: unknown): value is Loose => typeof value === "object" && value !== null;
/**
 * Turns null, numbers and other non-objects into an empty record, so the builders below can read
 * fields without checks and end up with defaults.
 */
const looseRecord = (value: unknown): Loose => (isRecord(value) ? value : {});
const firstOf = (value: unknown, most: number): readonly unknown[] =>
  Array.isArray(value) ? value.slice(0, most) : [];

/**
 * Numeric strings are converted, so "7" gives 7. Null and undefined are turned into NaN first;
 * otherwise `Number(null)` would be 0 and the default would never apply. Infinity gets the default
 * as well.
 */
function number(value: unknown, otherwise = 0): number {
  const read = Number(value ?? Number.NaN);
  return Number.isFinite(read) ? read : otherwise;
}
/**
 * Truncates toward zero: 2.7 gives 2 and -2.7 gives -2.
 */
const whole = (value: unknown, otherwise = 0): number => Math.trunc(number(value, otherwise));
/**
 * Raises negative values to 0 but keeps fractions, unlike `count`.
 */
const positive = (value: unknown): number => Math.max(0, number(value));
const count = (value: unknown): number => Math.max(0, whole(value));
/**
 * Negative input is raised to 0 before the conversion, so -1 gives 0 and not 0xffffffff. Values
 * past 32 bits wrap: 2 ** 32 + 5 gives 5.
 */
const word = (value: unknown): number => count(value) >>> 0;

/**
 * Unlike `number`, this converts nothing: "7" fails. It guards optional fields, where a value of
 * the wrong type should leave the field out rather than become a default.
 */
const isWhole = (value: unknown): value is number => Number.isInteger(value);
const isNumber = (value: unknown): value is number => Number.isFinite(value);

/**
 * Takes only the fixed header, so the snapshot comes back with empty lists. Input that doesn't
 * match the header's layout throws, whereas `normalizeSnapshot` fills gaps in silently.
 */
export function parseSessionSnapshot(bytes: ArrayBufferView): SessionSnapshot {
  const view = viewOf(bytes);
  if (!SESSION_SNAPSHOT_HEADER.matches(view)) throw new Error("unsupported session snapshot");
  const header = SESSION_SNAPSHOT_HEADER.read(view);
  // The header's act counts from 0 and the snapshot's from 1. The header is passed again as
  // `player` because the hero's life and position are fields of the header itself.
  return normalizeSnapshot({ ...header, act: header.act0 + 1, player: header });
}

/** Accepts any value; no value gives the empty world. */
export function normalizeSnapshot(value: unknown): SessionSnapshot {
  const given = looseRecord(value);
  return {
    tick: count(given.tick),
    seed: word(given.seed),
    act: clamp(whole(given.act, 1), 1, 5),
    level: count(given.level),
    difficulty: count(given.difficulty),
    mode: count(given.mode),
    flags: word(given.flags),
    playerClass: clamp(whole(given.playerClass), 0, 6),
    playerId: word(given.playerId),
    monsterCount: count(given.monsterCount),
    hash: word(given.hash),
    area: areaCaption(given),
    player: playerOf(looseRecord(given.player)),
    entities: firstOf(given.entities, MOST.entities).map((unit) => entityOf(looseRecord(unit))),
    rooms: firstOf(given.rooms, MOST.rooms).map((room) => roomOf(looseRecord(room))),
    objects: firstOf(given.objects, MOST.objects) as readonly ObjectPresentation[],
    items: firstOf(given.items, MOST.items) as readonly ItemPresentation[],
    warps: firstOf(given.warps, MOST.warps).map((warp) => warpOf(looseRecord(warp))),
  };
}

/**
 * A given caption wins, even an empty one, which keeps the text stable when a finished snapshot is
 * normalized again. Level 0 or no level means that there is no session to name.
 */
function areaCaption({ area, level }: Loose): string {
  if (area !== undefined && area !== null) return String(area);
  return level ? `Level ${level}` : "session unavailable";
}

/**
 * Spreading a false condition adds no key, which is how unusable optional fields stay absent. A
 * weaponClassId that is present but unreadable becomes -1, while a null one is left out. `form`
 * and `renderIdentity` are passed on as the same objects.
 */
const playerOf = (player: Loose): SnapshotPlayer => ({
  x: number(player.x),
  y: number(player.y),
  hp: positive(player.hp),
  hpMax: positive(player.hpMax),
  mana: positive(player.mana),
  manaMax: positive(player.manaMax),
  ...(player.weaponClassId != null && { weaponClassId: whole(player.weaponClassId, -1) }),
  ...(typeof player.weaponClass === "string" && { weaponClass: player.weaponClass }),
  ...(isRecord(player.form) && { form: player.form as unknown as MonsterActor }),
  ...(isRecord(player.renderIdentity) && { renderIdentity: player.renderIdentity as unknown as RenderIdentity }),
  ...(isWhole(player.primaryWeaponId) && { primaryWeaponId: player.primaryWeaponId >>> 0 }),
});

/**
 * Direction is kept only from 0 to 63, and typeFlags is cut to its low eight bits, so 0x1ff
 * becomes 0xff. animEvent goes with usedSkill: without a whole usedSkill both are absent, and with
 * one a missing animEvent becomes 0. Flags of 0 are kept because 0 differs in meaning from no
 * flags.
 */
const entityOf = (unit: Loose): SnapshotEntity => ({
  id: whole(unit.id),
  type: whole(unit.type),
  classId: whole(unit.classId),
  mode: whole(unit.mode),
  x: number(unit.x),
  y: number(unit.y),
  hp: positive(unit.hp),
  hpMax: positive(unit.hpMax),
  kind: String(unit.kind ?? "entity"),
  hostile: Boolean(unit.hostile),
  roomOrdinal: whole(unit.roomOrdinal),
  animation: isRecord(unit.animation) ? (unit.animation as unknown as MonsterActor) : null,
  missile: isRecord(unit.missile) ? (unit.missile as unknown as MissileAnimationRecord) : null,
  preciseX: isNumber(unit.preciseX) ? unit.preciseX : null,
  preciseY: isNumber(unit.preciseY) ? unit.preciseY : null,
  ...(unit.flags != null && { flags: word(unit.flags) }),
  ...(isWhole(unit.direction) && unit.direction >= 0 && unit.direction < 64 && { direction: unit.direction }),
  ...(isWhole(unit.lastHitClass) && { lastHitClass: unit.lastHitClass }),
  ...(unit.states instanceof Set && { states: unit.states }),
  ...(Boolean(unit.hitPacket) && { hitPacket: true as const }),
  ...(isWhole(unit.hitPacketClass) && { hitPacketClass: unit.hitPacketClass }),
  ...(isRecord(unit.overlay) && { overlay: unit.overlay as unknown as OverlayEffect }),
  ...(Array.isArray(unit.stateOverlays) && unit.stateOverlays.length > 0 && { stateOverlays: unit.stateOverlays }),
  ...(isWhole(unit.typeFlags) && { typeFlags: unit.typeFlags & 0xff }),
  ...(isWhole(unit.superUniqueId) && { superUniqueId: unit.superUniqueId }),
  ...(isWhole(unit.usedSkill) && { usedSkill: unit.usedSkill, animEvent: whole(unit.animEvent) | 0 }),
  ...(typeof unit.hasDynamicPath === "boolean" && { hasDynamicPath: unit.hasDynamicPath }),
});

/**
 * Position may be negative, but sizes and the unit range are raised to at least 0. An empty record
 * gives a room of no size with no units.
 */
const roomOf = (room: Loose): Q9SessionRoom => ({
  ordinal: whole(room.ordinal),
  level: whole(room.level),
  x: number(room.x),
  y: number(room.y),
  width: positive(room.width),
  height: positive(room.height),
  flags: word(room.flags),
  firstUnit: count(room.firstUnit),
  unitCount: count(room.unitCount),
});

/**
 * An exit without an anchor uses its own point, and 0 if that is missing too. A missing selection
 * box stays null rather than becoming a box of zeros, so a view can tell that there is none.
 */
const warpOf = (warp: Loose): SessionWarp => ({
  slot: count(warp.slot),
  room: word(warp.room),
  sourceLevel: count(warp.sourceLevel),
  destinationLevel: count(warp.destinationLevel),
  warpId: count(warp.warpId),
  enabled: Boolean(warp.enabled),
  direction: whole(warp.direction),
  x: number(warp.x),
  y: number(warp.y),
  select: isRecord(warp.select) ? boxOf(warp.select) : null,
  originX: number(warp.originX, number(warp.x)),
  originY: number(warp.originY, number(warp.y)),
  ...(typeof warp.located === "boolean" && { located: warp.located }),
  ...(typeof warp.unitTile === "boolean" && { unitTile: warp.unitTile }),
  ...(isWhole(warp.id) && { id: warp.id >>> 0 }),
});

/**
 * Reached only when the exit has a box; an edge that is missing or unreadable becomes 0, and
 * negative values are kept.
 */
const boxOf = (box: Loose): SelectBox => ({
  x: number(box.x),
  y: number(box.y),
  dx: number(box.dx),
  dy: number(box.dy),
});
