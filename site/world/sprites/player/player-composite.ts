/** Works out from the worn items which variant of each body layer a player is drawn in. */

import { codeText } from "../../../engine/item-code.ts";
import { BODY_LOC, ITEM_MODE } from "../../../engine/values.ts";
import { oncePerReader, type ReadAsset } from "../../../lib/read-asset.ts";
import { readTable, recordsOf, type TableRecord } from "../../../lib/tables.ts";

export interface WornItem {
  readonly id: number;
  /** Items in any other mode than worn are ignored. */
  readonly mode: number;
  readonly bodyLoc: number;
  /** The text, or its four characters in a number, the first in the low byte. */
  readonly code: string | number;
}

/** Text by component number. */
export type Variants = Readonly<Record<number, string>>;

export interface HandAssignment {
  readonly id: number;
  readonly code: string;
  /** The hand that it is drawn in, and the one that its table row names. */
  readonly component: number;
  readonly nativeComponent: number;
  readonly selected: boolean;
}

export interface PlayerComposition {
  readonly weaponClass: string;
  readonly components: Variants;
  /** The code of the item that chose a component's variant. */
  readonly source: Variants;
  readonly primaryWeaponId: number;
  readonly handAssignments: readonly HandAssignment[];
}

export const BODY = Object.freeze({ head: 0, torso: 1, rightHand: 5, leftHand: 6, shield: 7 });

/** A player who wears nothing. */
export const START_BASE: Variants = Object.fromEntries([0, 1, 2, 3, 4, 7, 8, 9].map((component) => [component, "LIT"]));

/** The columns of a body armour that give the weight of each component. */
const ARMOR_CLASS_COMPONENT = Object.entries({ rarm: 3, larm: 4, torso: 1, legs: 2, rspad: 8, lspad: 9 });

const rowsOf = (read: ReadAsset, name: string) =>
  recordsOf(readTable(read, name, { skipLines: "empty", looseHeadings: true, trimCells: true }));

const byCode = (name: string) =>
  oncePerReader((read) => new Map(rowsOf(read, name).map((row) => [row.code?.toLowerCase(), row])));
const armorRows = byCode("armor");
const weaponRows = byCode("weapons");
const armorWeights = oncePerReader((read) => rowsOf(read, "ArmType").map((row) => row.token));

/** Each can be built in a task of its own. */
export const PLAYER_LOOKUPS = [armorRows, weaponRows, armorWeights];

const isInHand = ({ bodyLoc }: WornItem) => bodyLoc === BODY_LOC.rightArm || bodyLoc === BODY_LOC.leftArm;

type Choice = readonly [component: number, variant: string | undefined];

/** What a helmet, shield or body armour changes. */
function armorChoices(item: WornItem, row: TableRecord, weights: readonly (string | undefined)[]): Choice[] {
  const component = Number(row.component);
  if (component === BODY.head || (component === BODY.shield && isInHand(item))) return [[component, row.alternategfx]];
  if (component !== BODY.torso) return [];
  return ARMOR_CLASS_COMPONENT.map(([column, part]) => [part, weights[Number(row[column])]]);
}

interface HeldWeapon {
  readonly id: number;
  readonly code: string;
  readonly row: TableRecord;
}

/** A weapon is drawn in the hand that its row names; of two one-handed ones, the one not selected goes to the left. */
function assignHands(held: readonly HeldWeapon[], primaryWeaponId: number) {
  const primary = held.find(({ id }) => id === primaryWeaponId);
  const isDualPair = held.length === 2 && held.every(({ row }) => Number(row["2handed"] ?? 0) === 0);
  return held.flatMap((weapon) => {
    const { id, code, row } = weapon;
    const selected = weapon === primary;
    const nativeComponent = Number(row.component);
    const component = isDualPair && !selected ? BODY.leftHand : nativeComponent;
    if (!row.alternategfx || (component !== BODY.rightHand && component !== BODY.leftHand)) return [];
    return [{ variant: row.alternategfx, hand: { id, code, component, selected, nativeComponent } }];
  });
}

export function createPlayerCompositeResolver(read: ReadAsset) {
  function resolve(
    items: readonly WornItem[] | null | undefined,
    defaults: Variants,
    engineWeaponClass: string | null | undefined,
    selectedWeaponId?: number | null,
  ): PlayerComposition {
    const [armor, weapons, weights] = [armorRows(read), weaponRows(read), armorWeights(read)];
    if (!engineWeaponClass) throw new TypeError("engine weapon class is required for player composition");
    const components = { ...defaults };
    const source: Record<number, string> = {};
    const choose = ([component, variant]: Choice, code: string) => {
      if (!variant) return;
      components[component] = variant.toLowerCase();
      source[component] = code;
    };

    const inHands = new Map<number, { id: number; code: string }>();
    for (const item of items ?? []) {
      if (item.mode !== ITEM_MODE.worn) continue;
      const code = codeText(item.code).toLowerCase();
      if (isInHand(item)) inHands.set(item.bodyLoc, { id: item.id >>> 0, code });
      const row = armor.get(code);
      if (row) for (const choice of armorChoices(item, row, weights)) choose(choice, code);
    }

    const held = [...inHands.values()].flatMap(({ id, code }) => {
      const row = weapons.get(code);
      return row ? [{ id, code, row }] : [];
    });
    const primaryWeaponId = (selectedWeaponId ?? 0) >>> 0;
    const drawn = assignHands(held, primaryWeaponId);
    for (const { variant, hand } of drawn) choose([hand.component, variant], hand.code);

    const handAssignments = drawn.map(({ hand }) => hand);
    return { weaponClass: engineWeaponClass.toLowerCase(), components, source, primaryWeaponId, handAssignments };
  }

  return { resolve };
}
