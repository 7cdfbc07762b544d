/**
 * The values that the HUD and the panels read in each frame of a joined game. The keys are those of the frame snapshot;
 * a key that is present, even as null, is never read from the engine's session.
 */

import { STAT } from "../../engine/packets/server-packets.ts";
import type { SkillChoice } from "../../engine/parsers/skill-choices.ts";
import type { RealmResources } from "../../engine/records/joined-game.ts";
import type { HudOrbValues } from "../../engine/records/session-hero.ts";
import { SCREEN_SLOT } from "../../engine/session/read-character.ts";
import { HUD_HOTKEYS } from "../../engine/skill-hotkeys.ts";
import type { HotkeySlot } from "../../online/protocol/hotkeys.ts";
import type { JoinedQuests } from "../../online/protocol/people.ts";
import type { RealmHud } from "../hero-progress.ts";
import type { BeltReads, PanelRows } from "./panel-reads.ts";

export type RealmFrameReads = Readonly<ReturnType<typeof realmFrameReads>>;

export interface FrameReadSources {
  readonly resources: RealmResources | null;
  readonly playerClass: number;
  readonly hud: RealmHud;
  readonly skillChoices: readonly SkillChoice[];
  readonly hotkeys: readonly HotkeySlot[];
  /** The hero's totals with worn items, as the engine's client computes them. */
  readonly hero: { readonly screen: readonly number[] | null; stat(id: number): number };
  readonly quests: JoinedQuests | null;
  readonly belt: BeltReads;
  readonly panelRows: PanelRows;
}

const SERVER_SLOTS = 15;
/** Where the character screen's values hold the hero's resources. */
const CURRENT_SLOTS = [
  [SCREEN_SLOT.stamina, "stamina"],
  [SCREEN_SLOT.life, "hp"],
  [SCREEN_SLOT.mana, "mana"],
] as const;
const MAXIMUM_SLOTS = [
  [SCREEN_SLOT.staminaMax, "staminaMax"],
  [SCREEN_SLOT.lifeMax, "hpMax"],
  [SCREEN_SLOT.manaMax, "manaMax"],
] as const;

function withResources(
  values: readonly number[],
  resources: RealmResources,
  slots: readonly (readonly [slot: number, field: keyof RealmResources])[],
): number[] {
  const copy = [...values];
  for (const [slot, field] of slots) copy[slot] = resources[field] >> 8;
  return copy;
}

/** The screen's values are in the order of `CHARACTER_SCREEN_VALUES`. */
function characterValues({ hud, hero, resources, playerClass }: FrameReadSources) {
  if (hud.hasStats && hero.screen) {
    return {
      characterScreen: resources ? withResources(hero.screen, resources, CURRENT_SLOTS) : hero.screen,
      attributeTotals: {
        strength: hero.stat(STAT.strength),
        energy: hero.stat(STAT.energy),
        dexterity: hero.stat(STAT.dexterity),
        vitality: hero.stat(STAT.vitality),
      },
    };
  }
  const slots =
    resources && withResources(Array(SERVER_SLOTS).fill(0), resources, [...CURRENT_SLOTS, ...MAXIMUM_SLOTS]);
  return { characterScreen: slots && hud.characterSlots(playerClass, slots), attributeTotals: hud.attributeTotals() };
}

const orbsOf = ({ hp, hpMax, mana, manaMax, stamina, staminaMax }: RealmResources): HudOrbValues => ({
  life: hp,
  lifeMax: hpMax,
  mana,
  manaMax,
  stamina,
  staminaMax,
});

/** A value is null until the server has sent the data behind it. */
export function realmFrameReads(sources: FrameReadSources) {
  const { resources, playerClass, hud, skillChoices, hotkeys, quests } = sources;
  const levels = new Map(skillChoices.map(({ id, level }) => [id, level]));
  const bonuses = new Map(skillChoices.map(({ id, bonus }) => [id, bonus]));
  return {
    hudOrbs: resources && orbsOf(resources),
    ...characterValues(sources),
    advancement: hud.advancement(playerClass),
    questWords: quests?.player ?? null,
    skillChoices,
    classSkills: hud.classSkills(playerClass, levels, bonuses),
    waypointTable: hud.waypointTable(),
    hotkeys: Array.from({ length: HUD_HOTKEYS }, (_, slot) => ({
      skill: hotkeys[slot]?.skill ?? -1,
      left: hotkeys[slot]?.left ?? false,
    })),
    ...sources.belt,
    panelRows: sources.panelRows,
  };
}
