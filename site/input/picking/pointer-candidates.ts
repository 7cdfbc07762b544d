/**
 * Decides between the units, items and objects at one point in a game that isn't joined. In a player's game
 * `site/joined/actions/pick.ts` does.
 */
import { UNIT_TYPE } from "../../engine/values.ts";
import type { Xy } from "../../lib/scene.ts";
import { type Candidate, selectStickyHover } from "./hover-walk.ts";

/** What lies at one point. A member may be costly to compute, so the rules read only those that they need. */
export interface PointerCandidates<Unit, Item, MapObject> {
  readonly units?: readonly Unit[];
  readonly itemsOnCell?: readonly Item[];
  readonly objectsUnderPointer?: readonly MapObject[];
  readonly itemOnCell?: Item | null;
  readonly npc?: Unit | null;
  /** A hover takes it in place of `npc`. The page's own sets don't have it. */
  readonly hoverNpc?: Unit | null;
  /** The object whose click box holds the point, and the one whose hover box does. */
  readonly object?: MapObject | null;
  readonly hoverObject?: MapObject | null;
  /** The ground item that a click would take, which may lie a little apart. */
  readonly item?: Item | null;
}

/** `unit` is a hostile. */
export type PointerSelection<Unit, Item, MapObject> =
  | { readonly kind: "unit" | "npc"; readonly target: Unit }
  | { readonly kind: "item"; readonly target: Item }
  | { readonly kind: "object"; readonly target: MapObject };

/** What the last frame's hover selected. */
export interface HoverPrior {
  readonly id: number;
  readonly kind: "unit" | "npc" | "item" | "object";
}

interface SelectOptions {
  readonly click?: boolean;
  /** The hero's position, which breaks ties. */
  readonly reference?: Xy | null;
  readonly prior?: HoverPrior | null;
}

const TYPE_OF_KIND = {
  unit: UNIT_TYPE.monster,
  npc: UNIT_TYPE.monster,
  item: UNIT_TYPE.item,
  object: UNIT_TYPE.object,
};

const listOf = <T>(entry: T | null | undefined): readonly T[] => (entry ? [entry] : []);

/** A click on neither a unit nor an item's sprite follows a fixed order. */
function plainClick<U, I, O>(set: PointerCandidates<U, I, O>): PointerSelection<U, I, O> | null {
  if (set.itemOnCell && !set.object) return { kind: "item", target: set.itemOnCell };
  if (set.npc && !set.itemOnCell) return { kind: "npc", target: set.npc };
  return set.object ? { kind: "object", target: set.object } : null;
}

function rankedPick<U extends Candidate, I extends Candidate, O extends Candidate>(
  set: PointerCandidates<U, I, O>,
  { reference = null, prior = null }: SelectOptions,
): PointerSelection<U, I, O> | null {
  const { units = [], itemsOnCell = listOf(set.itemOnCell) } = set;
  const objects = set.objectsUnderPointer ?? listOf(set.hoverObject ?? set.object);
  const selections: PointerSelection<U, I, O>[] = [
    ...units.map((target) => ({ kind: target.hostile ? "unit" : "npc", target }) as const),
    ...itemsOnCell.map((target) => ({ kind: "item", target }) as const),
    ...objects.map((target) => ({ kind: "object", target }) as const),
    ...listOf(units.length === 0 ? (set.hoverNpc ?? set.npc) : null).map(
      (target) => ({ kind: "npc", target }) as const,
    ),
  ];
  const rows = selections.map((selection) => {
    const target: Candidate = selection.target;
    return { ...target, unitType: TYPE_OF_KIND[selection.kind], selection };
  });
  const stored = rows.find(({ id, selection }) => selection.kind === prior?.kind && id === prior.id) ?? null;
  return selectStickyHover(rows, reference, stored)?.selection ?? null;
}

export function selectPointerCandidate<U extends Candidate, I extends Candidate, O extends Candidate>(
  set: PointerCandidates<U, I, O>,
  options: SelectOptions = {},
): PointerSelection<U, I, O> | null {
  const isPlain = options.click && !set.units?.length && !set.itemsOnCell?.length;
  const winner = isPlain ? plainClick(set) : rankedPick(set, options);
  return winner ?? (set.item ? { kind: "item", target: set.item } : null);
}

/** What a left click acts on. A monster that steps over the hovered item doesn't take the click from it. */
export function clickUnitOrItem<Item extends { readonly id: number }>(
  unitId: number,
  groundItem: Item | null,
  prior: HoverPrior | null = null,
): { readonly unitId: number; readonly item: Item | null } {
  const itemIsHovered = prior?.kind === "item" && prior.id === groundItem?.id;
  return unitId && !itemIsHovered ? { unitId, item: null } : { unitId: 0, item: groundItem };
}
