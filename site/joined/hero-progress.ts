/**
 * The hero's stats from the server's packets, in the shapes that the panels of a local game read. A getter returns null
 * until the server has sent its data, and its panel stays closed.
 */

import { onOpcode, onPacket, packetDispatcher } from "../engine/packets/packet-dispatcher.ts";
import { cutPackets, type PacketSizer } from "../engine/packets/packet-run.ts";
import { SERVER_PACKETS, STAT } from "../engine/packets/server-packets.ts";
import { SCREEN_SLOT } from "../engine/session/read-character.ts";
import { ACT_DONE_WORDS } from "../engine/session/read-journey.ts";
import type { ExperienceTable, SkillRow, SkillTable, WaypointEntries } from "./hero-progress-tables.ts";
import { packets } from "./packets.ts";

export interface HudTables {
  readonly experience: ExperienceTable;
  readonly waypoints: WaypointEntries;
  readonly skills: SkillTable;
}

export interface HudOptions {
  /** The text of a level name's key. */
  readonly levelName?: (key: string) => string;
}

export interface Attributes {
  readonly strength: number;
  readonly energy: number;
  readonly dexterity: number;
  readonly vitality: number;
}

export interface Advancement extends Attributes {
  readonly level: number;
  /** A signed word, as the engine's own record holds it. */
  readonly experience: number;
  readonly nextExperience: number;
  readonly prevExperience: number;
  readonly statPoints: number;
  readonly skillPoints: number;
}

export interface ClassSkill extends SkillRow {
  readonly baseLevel: number;
  readonly level: number;
  readonly bonus: number;
  /** The server would take a skill point for it now. */
  readonly canLearn: boolean;
  /** In 1/256 points. */
  readonly manaCost: number;
}

export interface WaypointRow {
  readonly waypointNo: number;
  readonly levelId: number;
  readonly active: boolean;
  readonly name: string;
}

export interface WaypointTable {
  /** `act` counts from 1. */
  rows(act: number): readonly WaypointRow[];
  /** The acts with an active waypoint. */
  readonly tabs: readonly number[];
}

export type RealmHud = ReturnType<typeof createRealmHud>;

type Levels = ReadonlyMap<number, number>;

const CHARACTER_SLOTS = 15;
/** In the order of the character screen. */
const RESISTANCES = [STAT.fireResistance, STAT.coldResistance, STAT.lightningResistance, STAT.poisonResistance];
const MOST_MANA_COST = 0xffff;

export const waypointActCompletion = (questWords?: ArrayLike<number> | null): boolean[] =>
  ACT_DONE_WORDS.map((word) => ((questWords?.[word] ?? 0) & 1) !== 0);

/** Groups waypoints by their act, which counts from 1. */
export function waypointTableOf(rows: readonly { readonly act: number; readonly row: WaypointRow }[]): WaypointTable {
  const tabs = new Set(rows.filter(({ row }) => row.active).map(({ act }) => act));
  return {
    rows: (act) => rows.filter((entry) => entry.act === act).map(({ row }) => row),
    tabs: [...tabs].sort((a, b) => a - b),
  };
}

/** The page doesn't call it: it sends `packets.waypoint` itself. */
export const waypointTravelPacket = packets.waypoint;

export function createRealmHud(tables: HudTables, { levelName = (key) => key }: HudOptions = {}) {
  const stats = new Map<number, number>();
  let owner: number | null = null;
  let waypointFlags: Uint8Array | null = null;
  let menu: { readonly id: number } | null = null;

  const stat = (id: number): number => stats.get(id) ?? 0;
  const set = (id: number, value: number) => void stats.set(id, value >>> 0);
  const hasStats = () => stats.has(STAT.level);

  const take = packetDispatcher(
    onPacket(SERVER_PACKETS.addGold, ({ amount }) => set(STAT.gold, stat(STAT.gold) + amount)),
    onPacket(SERVER_PACKETS.addExperienceByte, ({ amount }) => set(STAT.experience, stat(STAT.experience) + amount)),
    onPacket(SERVER_PACKETS.addExperienceWord, ({ amount }) => set(STAT.experience, stat(STAT.experience) + amount)),
    onPacket(SERVER_PACKETS.experience, ({ value }) => set(STAT.experience, value)),
    onPacket(SERVER_PACKETS.statByte, ({ stat: id, value }) => set(id, value)),
    onPacket(SERVER_PACKETS.statWord, ({ stat: id, value }) => set(id, value)),
    onPacket(SERVER_PACKETS.stat, ({ stat: id, value }) => set(id, value)),
    onPacket(SERVER_PACKETS.statOfPlayer, ({ guid, stat: id, value }) => {
      if (guid === owner) set(id, value);
    }),
    onPacket(SERVER_PACKETS.waypoints, ({ guid, flags }) => {
      waypointFlags = flags;
      menu = { id: guid };
    }),
    // A menu that was opened in the last act never shows.
    onOpcode(SERVER_PACKETS.loadAct, () => (menu = null)),
  );

  const attributes = (): Attributes => ({
    strength: stat(STAT.strength),
    energy: stat(STAT.energy),
    dexterity: stat(STAT.dexterity),
    vitality: stat(STAT.vitality),
  });

  /** What the server checks before it takes a skill point. */
  const canLearn = (skill: SkillRow, baseLevel: number, levels: Levels): boolean =>
    skill.inGame &&
    skill.requiredLevel + baseLevel <= stat(STAT.level) &&
    skill.reqSkills.every((id) => (levels.get(id) ?? 0) > 0) &&
    skill.reqStr <= stat(STAT.strength) &&
    skill.reqDex <= stat(STAT.dexterity) &&
    skill.reqInt <= stat(STAT.energy) &&
    skill.reqVit <= stat(STAT.vitality) &&
    baseLevel < skill.maxLevel &&
    !skill.costFormula &&
    stat(STAT.skillPoints) >= 1;

  function manaCost({ mana, lvlMana, manaShift, minMana }: SkillRow, level: number): number {
    const cost = (mana + (Math.max(1, level) - 1) * lvlMana) << manaShift;
    return Math.min(MOST_MANA_COST, Math.max(0, cost, minMana * 256));
  }

  return {
    /** Resets the game's state but keeps the hero's identity. */
    reset(): void {
      stats.clear();
      menu = null;
      waypointFlags = null;
    },
    /** The hero's guid: some packets name the unit whose stat they carry. */
    setOwner(guid?: number | null): void {
      owner = guid == null ? null : guid >>> 0;
    },
    feed(bytes: Uint8Array, sizeOf: PacketSizer): void {
      for (const { bytes: packet } of cutPackets(bytes, sizeOf).packets) take(packet);
    },
    stat,
    get hasStats(): boolean {
      return hasStats();
    },
    advancement(playerClass: number): Advancement | null {
      if (!hasStats()) return null;
      const level = stat(STAT.level);
      return {
        level,
        experience: stat(STAT.experience) | 0,
        nextExperience: tables.experience.next(level, playerClass) ?? 0,
        prevExperience: tables.experience.start(level, playerClass) ?? 0,
        statPoints: stat(STAT.statPoints),
        skillPoints: stat(STAT.skillPoints),
        ...attributes(),
      };
    },
    /** Without what items add. */
    attributeTotals: (): Attributes | null => (hasStats() ? attributes() : null),
    /** Fills the character screen's stats except stamina, life and mana, which the caller has. */
    characterSlots(playerClass: number, slots: number[] = Array(CHARACTER_SLOTS).fill(0)): number[] | null {
      if (!hasStats()) return null;
      slots[SCREEN_SLOT.defence] = stat(STAT.defence);
      slots[SCREEN_SLOT.attackRating] = stat(STAT.attackRating);
      slots[SCREEN_SLOT.damageMin] = stat(STAT.damageMin);
      slots[SCREEN_SLOT.damageMax] = stat(STAT.damageMax);
      RESISTANCES.forEach((id, i) => {
        slots[SCREEN_SLOT.resistances + i] = stat(id) | 0;
      });
      slots[SCREEN_SLOT.nextExperience] = tables.experience.next(stat(STAT.level), playerClass) ?? 0;
      return slots;
    },
    /** `levels` and `bonuses` go by skill id. */
    classSkills(playerClass: number, levels?: Levels | null, bonuses?: Levels | null): ClassSkill[] | null {
      if (!levels?.size) return null;
      return tables.skills.classSkills(playerClass).map((skill) => {
        const baseLevel = levels.get(skill.id) ?? 0;
        const bonus = bonuses?.get(skill.id) ?? 0;
        return {
          ...skill,
          baseLevel,
          level: baseLevel,
          bonus,
          canLearn: canLearn(skill, baseLevel, levels),
          manaCost: manaCost(skill, baseLevel > 0 ? baseLevel + bonus : 0),
        };
      });
    },
    /** The waypoint whose menu the server opened, once. */
    takeMenu(): { readonly id: number } | null {
      const opened = menu;
      menu = null;
      return opened;
    },
    get menuOpen(): boolean {
      return menu !== null;
    },
    waypointTable(): WaypointTable | null {
      const flags = waypointFlags;
      if (!flags) return null;
      const isActive = (waypoint: number) => ((flags[waypoint >> 3] ?? 0) & (1 << (waypoint & 7))) !== 0;
      const rows = tables.waypoints.all().map(({ waypointNo, levelId, act, nameKey }) => ({
        act: act + 1,
        row: { waypointNo, levelId, active: isActive(waypointNo), name: levelName(nameKey) },
      }));
      return waypointTableOf(rows);
    },
  };
}
