/** The whole state of a running game, as plain records. Everything else in this folder is functions over them. */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import type { Xy } from "../../site/lib/scene.ts";
import type { Ground } from "../map/ground.ts";
import type { Walk } from "../map/walking.ts";
import type { HireOffer } from "../rules/hireling-values.ts";
import type { GameTables, GridSize, MonsterRow, ObjectRow } from "../rules/tables.ts";
import type { Random } from "./random.ts";

export interface Game {
  readonly tables: GameTables;
  readonly ground: Ground;
  readonly seed: number;
  /** 0, 1, 2. */
  readonly difficulty: number;
  readonly random: Random;
  readonly rooms: Map<number, Room>;
  /** Everything that stands or lies in the world, by guid. */
  readonly units: Map<number, Unit>;
  /** Units as they were when they left the world or travelled, by guid: a client may still send its hero to them. */
  readonly gone: Map<number, Unit>;
  /** Heroes in the game, whether a client plays them or not. */
  readonly heroes: Set<Hero>;
  /** Scheduled functions, by the tick at which they run. */
  readonly timers: Map<number, (() => void)[]>;
  readonly missiles: Set<Missile>;
  /** Size of every stash; the page may ask for a bigger one. */
  stashGrid: GridSize;
  /** Rooms each way around a hero that his client is shown, and in which monsters act. */
  reach: number;
  tick: number;
  nextGuid: number;
}

/** 8 × 8 tiles of a level. */
export interface Room {
  readonly key: number;
  readonly level: number;
  readonly units: Set<Unit>;
  /** Clients to which this room is revealed. */
  readonly watchers: Set<Client>;
}

/** The server's record of one client: its outgoing packets and what it has been sent. */
export interface Client {
  readonly hero: Hero;
  /** Outgoing packets that the host has yet to take. */
  queue: Uint8Array[];
  readonly rooms: Set<Room>;
  /** Stats as they were last sent. */
  readonly sentStats: Map<number, number>;
  /** Life, mana and stamina as they were last sent. */
  sentResources: string;
  /** Skills as they were last sent. */
  sentSkills: string;
  /** Ticks until the client can have answered a packet, by its own latest measurement. */
  roundTrip: number;
}

export type Unit = Hero | Corpse | Monster | MapObject | GroundItem | Exit;

interface Placed {
  readonly guid: number;
  /** Position in subtiles; a standing unit is at a subtile's centre. */
  at: Xy;
  /** Null while the unit is not in the world. */
  room: Room | null;
}

export interface Item {
  readonly guid: number;
  /** The item's properties and location, in the form that packets carry. */
  bits: ItemBits;
  readonly fillings: readonly ItemBits[];
}

export type Items = Map<number, Item>;

export interface SaveBlock {
  readonly kind: number;
  readonly data: Uint8Array;
}

/** An action queued until the hero is no longer busy. */
export type Order = (game: Game, hero: Hero) => void;

export interface Hotkey {
  /** See `readHotkey`. */
  readonly binding: number;
  readonly owner: number;
}

export interface Hero extends Placed {
  readonly kind: "hero";
  readonly name: string;
  /** His name in his save file, a character for each byte. The page knows him by it. */
  readonly savedName: string;
  readonly playerClass: number;
  readonly hardcore: boolean;
  readonly expansion: boolean;
  /** The map seed of his single-player games. */
  readonly mapSeed: number;
  /** A fallen hardcore hero never stands up again. */
  isDeadForGood: boolean;
  /** Base stats by `STAT`, without equipment. Life, mana and stamina are current values. */
  readonly stats: Map<number, number>;
  /** Stats computed from the base stats, equipment and states by `updateDerivedStats`. */
  derivedStats: ReadonlyMap<number, number>;
  readonly skills: Map<number, number>;
  readonly hotkeys: (Hotkey | null)[];
  selected: { left: number; right: number };
  weaponSet: 0 | 1;
  /** By difficulty. */
  readonly quests: readonly Uint16Array[];
  readonly waypoints: readonly Uint8Array[];
  /** The act from 0 that he was in last, by difficulty; −1 for none. */
  readonly acts: number[];
  /** The highest act from 0 that he has entered, by difficulty. */
  readonly highestActs: Uint8Array;
  /** All that he carries and wears, his belt, cube, stash and cursor. */
  readonly items: Items;
  /** Blocks of his save that this game doesn't know. */
  readonly unknownBlocks: readonly SaveBlock[];
  client: Client | null;
  mode: number;
  direction: number;
  walk: Walk | null;
  /** Whether his player's last order was to run. */
  isSetToRun: boolean;
  /** False while he is out of stamina, even when set to run. */
  runs: boolean;
  /** The tick at which he can act again. */
  busyUntil: number;
  next: Order | null;
  /** What waited after he was last sent to use something; null when he was only to go somewhere. */
  errand: Order | null;
  /** What waited after the last click that asked for a skill, and whether that was the left button's. */
  clicked: { readonly order: Order | null; readonly left: boolean };
  /** The first tick at which he may start a new path search. */
  setsOffFrom: number;
  /** The first tick at which his client may correct his position again. */
  driftsAfter: number;
  /** Where a journey or a correction has put the hero, until his client confirms that place, and the last tick for it. */
  arrival: (Xy & { readonly until: number }) | null;
  /** The last tick at which a shop laid out its goods for him. */
  servedAt: number;
  /** States by name, with the tick that ends them. */
  readonly states: Map<string, number>;
  readonly corpses: Set<Corpse>;
  /** The items that were on his corpses when he left his last game. */
  fallenWith: readonly Item[];
  hireling: Hireling | null;
  /** His open conversation, with the shop's stock. */
  talk: Talk | null;
  /** A scroll or book that waits for its target. */
  aims: number | null;
  /** The waypoint and the stash whose windows are open to him. */
  waypoint: MapObject | null;
  stash: MapObject | null;
  portal: Portal | null;
  readonly social: Social;
}

export interface Talk {
  readonly person: Monster;
  /** The shop's stock, generated for this hero alone. */
  goods: Items;
  gambles: boolean;
  offers: readonly HireOffer[];
}

/** A hero's party, relation and trade state. */
export interface Social {
  party: number | null;
  /** Heroes whom he has invited. */
  readonly invites: Set<Hero>;
  /** `RELATION_FLAG` bits toward others. */
  readonly relations: Map<Hero, number>;
  /** Ticks before which he can't declare hostility, or ask for a trade. */
  hostileAfter: number;
  tradeAfter: number;
  trade: Trade | null;
}

export interface Trade {
  readonly partner: Hero;
  /** Whether the partner made the request. */
  readonly asked: boolean;
  /** Whether the request to trade was accepted. */
  open: boolean;
  accepted: boolean;
  gold: number;
  /** How many changes of the offers this player's page has yet to confirm, by sending its gold again. */
  unseen: number;
  /** The tick until which accepting is blocked after an offer was withdrawn. */
  heldUntil: number;
}

export interface Corpse extends Placed {
  readonly kind: "corpse";
  readonly direction: number;
  readonly owner: Hero;
  readonly items: Items;
}

export interface Monster extends Placed {
  readonly kind: "monster";
  readonly row: MonsterRow;
  mode: number;
  direction: number;
  /** Life and its maximum in points. */
  life: number;
  lifeMax: number;
  damage: readonly [number, number];
  readonly typeFlags: number;
  readonly nameSeed: number;
  walk: Walk | null;
  target: Hero | Monster | null;
  busyUntil: number;
  thinkAt: number;
  /** The tick in which it fell, infinite while it lives. */
  fellAt: number;
  /** A hireling's owner. */
  readonly owner: Hero | null;
  /** Its spawn point, where it is replaced after its death. */
  readonly lair: Xy | null;
}

export interface Hireling {
  readonly name: number;
  readonly seed: number;
  level: number;
  experience: number;
  /** In percent while he is not in the world; 0 when he is dead. */
  lifeShare: number;
  /** Null while he is dead or his hero is not in the world. */
  unit: Monster | null;
  /** His equipment. */
  gear: readonly Item[];
}

export interface MapObject extends Placed {
  readonly kind: "object";
  readonly row: ObjectRow;
  mode: number;
  /** A portal's destination, a chest's lock. */
  detail: number;
}

/** A town portal: two linked map objects, the second one in a town. */
export interface Portal {
  readonly openedAt: number;
  readonly ends: readonly [MapObject, MapObject];
}

export interface GroundItem extends Placed {
  readonly kind: "item";
  readonly item: Item;
  /** Whether it has belonged to no hero yet. */
  readonly isLoot: boolean;
}

export interface Exit extends Placed {
  readonly kind: "exit";
  readonly level: number;
  readonly destination: number;
  readonly warpId: number;
}

export interface Missile {
  readonly owner: Hero;
  at: Xy;
  /** Subtiles per tick. */
  readonly step: Xy;
  ticksLeft: number;
  readonly damage: readonly [number, number];
  readonly hitClass: number;
}

/** The heroes who can see a unit. */
export const seenBy = (unit: Unit): readonly Hero[] => [...(unit.room?.watchers ?? [])].map(({ hero }) => hero);

/** The heroes whose players are in the game now. */
export const playing = (game: Game): readonly Hero[] => [...game.heroes].filter(({ client }) => client !== null);
export const heroOf = (game: Game, guid: number) => playing(game).find((hero) => hero.guid === guid);

export const newGuid = (game: Game): number => game.nextGuid++;

/** Schedules a function to run after some ticks. */
export function later(game: Game, ticks: number, run: () => void): void {
  const at = game.tick + Math.max(1, Math.round(ticks));
  const due = game.timers.get(at);
  if (due) due.push(run);
  else game.timers.set(at, [run]);
}

export const subtile = ({ at }: { readonly at: Xy }): Xy => ({ x: Math.floor(at.x), y: Math.floor(at.y) });

/** Distance in subtiles: the larger of the x and y distances. */
export const distance = (a: { readonly at: Xy }, b: { readonly at: Xy }): number => chebyshev(a.at, b.at);

export const stat = (hero: Hero, id: number): number => hero.stats.get(id) ?? 0;
export const derivedStat = (hero: Hero, id: number): number => hero.derivedStats.get(id) ?? stat(hero, id);
