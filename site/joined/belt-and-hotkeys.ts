/** The packets that the belt and the skill hotkeys send. Nothing changes on the page until the server replies. */
import { NOBODY } from "../engine/packets/server-packets.ts";
import { NO_SKILL, SKILL_HOTKEYS } from "../engine/skill-hotkeys.ts";
import { ITEM_MODE } from "../engine/values.ts";
import { TICK_MS } from "../lib/game-tick.ts";
import { isWholeWithin } from "../lib/numbers.ts";
import { packets } from "./packets.ts";
import { PLAYER_DEAD } from "./realm-death.ts";
import type { Emit } from "./send-gate.ts";
import type { ItemEntry } from "./tables/items.ts";

/** After its use an item is locked for so many game frames. */
const ACTION_LOCK_FRAMES = 12;
const GAME_FRAME_MS = TICK_MS;

interface BeltItem {
  readonly id: number;
  readonly mode: number;
  readonly classId: number;
  /** In the belt, its slot. */
  readonly gridX: number;
}

export interface BeltScene {
  readonly playerMode: number;
  /** What the hero has, as it will be once the server has answered all that was sent; `held` is null for an empty hand. */
  readonly belongings: () => { readonly items: readonly BeltItem[]; readonly held: unknown };
  readonly itemRow?: (classId: number) => ItemUse | null;
  /** The hero is in a state that keeps him from using items. */
  readonly heroLocked?: () => boolean;
}

type ItemUse = Pick<ItemEntry, "useable" | "unique" | "quest">;

/** a: an item; b: a belt slot to place it in, or the item to swap it with. */
export interface BeltAct {
  readonly op: string;
  readonly a: number;
  readonly b?: number;
}

interface Binding {
  readonly skill: number;
  readonly owner: number;
}

export interface BeltAndHotkeysOptions {
  readonly emit: Emit;
  readonly now: () => number;
  /** Null while no game is on screen. */
  readonly scene: () => BeltScene | null;
}

/** A plainly useable item; one that opens a panel to be read is none. */
export const canUseItemRow = ({ useable, unique, quest }: ItemUse): boolean =>
  useable === 1 && unique !== 1 && quest !== 1;

export function createBeltAndHotkeys({ emit, now, scene }: BeltAndHotkeysOptions) {
  const lockedUntil = new Map<number, number>();

  function useBelt(slot: number, onHireling = false): boolean {
    const view = scene();
    if (!view || view.playerMode === PLAYER_DEAD) return false;
    const { items, held } = view.belongings();
    if (held !== null) return false;
    const item = items.find(({ mode, gridX }) => mode === ITEM_MODE.belt && gridX === slot);
    if (!item) return false;
    if (view.itemRow) {
      const row = view.itemRow(item.classId);
      if (!row || !canUseItemRow(row)) return false;
    }
    if ((lockedUntil.get(item.id) ?? 0) > now() || view.heroLocked?.()) return false;
    const sent = emit(packets.useBeltItem(item.id, onHireling), "belt");
    if (sent) lockedUntil.set(item.id, now() + ACTION_LOCK_FRAMES * GAME_FRAME_MS);
    return sent;
  }

  function beltClick({ op, a, b = 0 }: BeltAct): boolean {
    switch (op) {
      case "lift":
        return emit(packets.beltLift(a), "belt-lift");
      case "place":
        return emit(packets.beltPlace(a, b), "belt-place");
      case "swap":
        return emit(packets.beltSwap(a, b), "belt-swap");
      default:
        return false;
    }
  }

  const canBind = (slot: number, skill: number) =>
    isWholeWithin(slot, 0, SKILL_HOTKEYS - 1) && isWholeWithin(skill, 0, NO_SKILL);
  const bindHotkey = (slot: number, skill: number, left: boolean, owner = NOBODY): boolean =>
    canBind(slot, skill) && emit(packets.bindHotkey(slot, skill, left, owner), "bind-hotkey");
  const unbind = (slot: number) => emit(packets.bindHotkey(slot, NO_SKILL, true), "unbind-hotkey");

  /** Binds a key while the skill list is open: the skill leaves the key that it had. */
  function assignHotkey(
    slot: number,
    skill: number,
    left: boolean,
    owner = NOBODY,
    table: readonly Binding[] = [],
  ): boolean {
    if (!canBind(slot, skill)) return false;
    if ((table[slot]?.skill ?? -1) >= 0) unbind(slot);
    const bound = bindHotkey(slot, skill, left, owner);
    table.forEach((other, place) => {
      if (place !== slot && other.skill === skill && other.owner >>> 0 === owner >>> 0) unbind(place);
    });
    return bound;
  }

  return {
    useBelt,
    beltClick,
    selectSkill: (skill: number, left: boolean, owner = NOBODY): boolean =>
      emit(packets.selectSkill(skill, left, owner), "select-skill"),
    bindHotkey,
    assignHotkey,
    /** Sends what a skill key selects; null for a key without a skill. */
    hotkey: (packet: Uint8Array | null): boolean => packet !== null && emit(packet, "hotkey-select"),
  };
}
