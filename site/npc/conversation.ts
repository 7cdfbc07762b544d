/** What is known of an open conversation with a townsperson. */
import type { NpcMenuEntry } from "./menu/menu-entries.ts";

export type NpcMode = "speech" | "menu" | "talk" | "trade" | "gamble" | "hire";

/** An item in a shop; `mode` is its `ITEM_MODE`, and (x, y) its cell on its tab. */
export interface NpcStockEntry {
  readonly guid: number;
  readonly bits: Uint8Array;
  readonly code: number;
  readonly quality: number;
  readonly tab: number;
  readonly mode: number;
  readonly x: number;
  readonly y: number;
}

/** A figure that the engine could not give is null. */
export interface HireStats {
  readonly name: string;
  readonly level: number | null;
  readonly life: number | null;
  readonly def: number | null;
  readonly cost: number | null;
  readonly skill: string;
}

export interface HireOffer extends HireStats {
  /** The string index of the name, by which the server knows the offer. */
  readonly mercName: number;
  readonly seed: number;
}

/** How the server settled a purchase, sale, repair or hire. */
export interface DealOutcome {
  readonly result: number;
  readonly guid: number;
  readonly gold: number;
  /** The string index of its message; 0 for none. */
  readonly refusal: number;
}

export interface RealmNpcView {
  readonly guid: number;
  readonly classId: number;
  readonly mode: NpcMode;
  /** The menu, or the Talk box in its place; null for a person without a menu. A changed list is a new array. */
  readonly entries: readonly NpcMenuEntry[] | null;
  /** The lines still to be spoken, as string indices; the first one is on screen. */
  readonly speech: readonly number[];
  readonly stock: readonly NpcStockEntry[];
  readonly offers: readonly HireOffer[];
  /** The last deal, until `takeResult` takes it; it may be from an earlier conversation. */
  readonly result: DealOutcome | null;
  readonly sellMode: boolean;
  readonly repairMode: boolean;
  /** The string index of the refusal that is up; 0 for none. */
  readonly refusal: number;
  /** The level that a travel row leads to: the hero has chosen it, and waits until he may leave. */
  readonly goal?: number | undefined;
}

export const isShop = (view: RealmNpcView | null): boolean => view?.mode === "trade" || view?.mode === "gamble";
