/**
 * The client's whole state of a joined game, as plain records. The other files of this folder are functions over it.
 */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import type { RealmSessionEvent } from "../../site/engine/records/joined-game.ts";
import type {
  LocalSend,
  RealmMissileSoundRecord,
  RealmObjectEvent,
  RealmUnitFxRecord,
} from "../../site/engine/records/joined-units.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { type Level, roomKey } from "../map/ground.ts";
import type { Walk } from "../map/walking.ts";
import type { HeldSkill } from "../rules/skill-choices.ts";
import type { Clock } from "./animation-clocks.ts";
import type { StaticData } from "./static-data.ts";

interface GameFlags {
  readonly difficulty: number;
  readonly flags: number;
  readonly expansion: number;
  readonly ladder: number;
}

interface Pet {
  readonly guid: number;
  readonly classId: number;
  readonly kind: number;
  readonly owner: number;
  readonly seed: number;
  readonly name: number;
  /** In percent. */
  life: number;
  readonly stats: Map<number, number>;
}

/** A player of the game, in sight or not. */
export interface Member {
  readonly guid: number;
  readonly name: string;
  readonly classId: number;
  /** `RELATION_FLAG` bits that he holds toward others, by their guid. */
  readonly relations: Map<number, number>;
}

export interface SessionEvent extends Omit<RealmSessionEvent, "name1" | "name2"> {
  readonly text: string;
}

interface Pending {
  readonly tick: number;
  readonly run: () => void;
}

export interface Missile {
  readonly id: number;
  readonly classId: number;
  readonly owner: Player;
  readonly skill: number;
  readonly direction: number;
  at: Xy;
  /** Subtiles per tick. */
  readonly step: Xy;
  ticksLeft: number;
  readonly clock: Clock;
}

/** A unit as packets name it. */
export interface Named {
  readonly type: number;
  readonly guid: number;
}

interface Moving {
  readonly guid: number;
  /** Position in subtiles; a standing unit is at a subtile's centre. */
  at: Xy;
  walk: Walk | null;
  /** False while a hero is out of stamina, even when set to run. */
  runs: boolean;
  mode: number;
  direction: number;
  clock: Clock;
  /** The hit class of the last blow that struck the unit; 0 for none. */
  hitClass: number;
  /** Ids of the states that it holds. */
  readonly states: Set<number>;
}

export interface Player extends Moving {
  readonly kind: "player";
  readonly classId: number;
  readonly name: string;
  /** The mode that he was first seen in. */
  readonly firstMode: number;
  /** How often the server has repositioned him, and the flag byte of the last such packet. */
  reassignments: number;
  reassignValue: number;
  usedSkill: number;
}

export interface Monster extends Moving {
  readonly kind: "monster";
  readonly classId: number;
  /** 0 to 128. */
  life: number;
  readonly typeFlags: number;
  readonly superUnique: number;
  readonly nameSeed: number;
  readonly owner: number;
}

export interface MapObject {
  readonly guid: number;
  readonly classId: number;
  readonly at: Xy;
  mode: number;
  detail: number;
  clock: Clock;
  /** Client tick of its last change. */
  changedAt: number;
}

export interface Exit {
  readonly guid: number;
  readonly level: number;
  readonly destination: number;
  readonly warpId: number;
  readonly at: Xy;
}

export interface Item {
  readonly guid: number;
  readonly bits: ItemBits;
  /** Its owner; null for an item on the ground. */
  readonly holder: number | null;
}

export type Hand = "left" | "right";

/** An action of the hero that waits until he is no longer busy. */
interface Waiting {
  act(): void;
  /** The button whose click asked for it; null for a walk, and for what a held button repeats. */
  readonly pressed: Hand | null;
  /** In ticks. */
  readonly askedAt: number;
}

export const newClient = (staticData: StaticData, difficulty: number) => ({
  staticData,
  difficulty,
  /** Client ticks since the game was joined. */
  tick: 0,
  /** The age of the game, in ticks, when this client's clock stood at 0. */
  joinedAt: 0,
  /** The player whom this client plays; null until the server has named him. */
  hero: null as Player | null,
  players: new Map<number, Player>(),
  monsters: new Map<number, Monster>(),
  objects: new Map<number, MapObject>(),
  exits: new Map<number, Exit>(),
  items: new Map<number, Item>(),
  /** Revealed rooms by their key, in the order in which they were revealed. */
  rooms: new Map<number, number>(),
  world: {
    /** Act from 0; null before the first one is loaded. */
    act: null as number | null,
    mapSeed: 0,
    townLevel: 0,
    actsLoaded: 0,
    loadComplete: false,
    unloadComplete: false,
    /** Level and corner in tiles of the room that was revealed last; null since the act was loaded. */
    lastReveal: null as { readonly level: number; readonly x: number; readonly y: number } | null,
    reveals: 0,
    hides: 0,
    /** Incremented whenever the tiles to be drawn change. */
    revision: 0,
  },
  /** The house that the hero is in or behind: its roof is not drawn. */
  liftedRoof: -1,
  /** The hero's stats by `STAT`, as the server sent them. */
  stats: new Map<number, number>(),
  skills: [] as readonly HeldSkill[],
  /** The selected left and right skills; −1 until the server has sent one. */
  selected: { left: -1, right: -1 },
  /** Each part is null until the server has sent it. */
  quests: {
    player: null as readonly number[] | null,
    game: null as readonly number[] | null,
    states: null as Uint8Array | null,
  },
  /** The game's flags, null until received, and how many times they were received. */
  flags: null as GameFlags | null,
  starts: 0,
  /** The item that the cursor aims with. */
  aim: null as { readonly guid: number; readonly kind: number } | null,
  people: {
    /** Guids of the townspeople who have something to say. */
    alerts: new Set<number>(),
    /** Pets by guid, the one that came last at the end. */
    pets: new Map<number, Pet>(),
    /** A dead hireling who can be resurrected: his name and the price. */
    offer: null as { readonly name: number; readonly price: number } | null,
  },
  roster: new Map<number, Member>(),
  /** Corpses by their guid, with the guid of their owner. */
  corpses: new Map<number, number>(),
  /** Events that the page hasn't fetched yet. */
  news: {
    events: [] as SessionEvent[],
    films: [] as number[],
    activations: [] as RealmObjectEvent[],
    effects: [] as RealmUnitFxRecord[],
    missileSounds: [] as RealmMissileSoundRecord[],
    /** Packets queued to be sent for the hero. */
    sends: [] as LocalSend[],
  },
  /** Skill effects scheduled for a later tick. */
  pending: [] as readonly Pending[],
  missiles: new Set<Missile>(),
  nextMissile: 1,
  /** The tick at which the hero can act again, and his queued action. */
  busyUntil: 0,
  next: null as Waiting | null,
  /** The tick at which the page last gave each hand an order. */
  orderedAt: { left: 0, right: 0 },
  /** Where the pointer was at the last move order, seen from the hero, and the tick of that order. */
  lead: { x: 0, y: 0, at: 0 },
  /** Whether the player's last order was to run. */
  isSetToRun: false,
  /** A player or corpse that the hero is walking to, to be used on arrival. */
  waitingUse: null as number | null,
  /**
   * The moving unit that the hero is walking to, with the place where it was then; and where the hero has stopped,
   * until the server is told.
   */
  follows: null as (Named & { readonly at: Xy }) | null,
  resync: null as Xy | null,
  /**
   * Whether the hero has been sent off since the server was last told where he stands. On an uneven line it may stop him
   * elsewhere, where his blows would reach nobody.
   */
  mayBeElsewhere: false,
  /** The last `LOCAL_ACTION` that the hero started, until the page fetches it; 0 for none. */
  lastAction: 0,
  /** The sound event that explains the last refused skill; 0 for none. */
  refusalSound: 0,
});
export type ClientState = ReturnType<typeof newClient>;

/** The age of the game in ticks: the same for all its players. */
export const gameTick = ({ tick, joinedAt }: ClientState): number => tick + joinedAt;

/** Queues an event for the page. The queue is bounded: the oldest events are dropped. */
export function announce<T>(list: T[], entry: T, most: number): void {
  list.push(entry);
  if (list.length > most) list.shift();
}

/** Schedules a function to run after some ticks. */
export function later(client: ClientState, ticks: number, run: () => void): void {
  client.pending = [...client.pending, { tick: client.tick + ticks, run }];
}

/** Whether a point is in a revealed room; only units in such rooms are visible to the player. */
export const isRevealed = (client: ClientState, { x, y }: Xy): boolean =>
  client.rooms.has(roomKey(Math.floor(x), Math.floor(y)));

export const levelOf = (client: ClientState, { x, y }: Xy): Level | undefined =>
  client.staticData.ground.levelAt(Math.floor(x), Math.floor(y));
