/** What lies under the pointer, as the picks report it to the hover plate and to the cursor. */

interface Hovered {
  readonly id: number;
  readonly label: string;
  /** World subtiles. */
  readonly x: number;
  readonly y: number;
}

/** A monster, or with `npc` a townsperson. */
export interface UnitHover extends Hovered {
  readonly kind: "unit";
  readonly classId: number;
  readonly npc?: boolean;
  readonly stringIndex?: number;
  readonly unitClass?: number | string;
  /** The name's text colour; white when absent. */
  readonly colour?: number;
  /** The plate's fill, 0 to 128; full when absent. */
  readonly life?: number;
  /** The second line, in place of the class's monster type; "" for none. */
  readonly line?: string;
  readonly preciseX?: number | null;
  readonly preciseY?: number | null;
}

export interface ItemHover extends Hovered {
  readonly kind: "item";
  readonly classId: number;
  readonly code: string;
  readonly quality: number;
  readonly flags: number;
}

export interface ObjectHover extends Hovered {
  readonly kind: "object";
  readonly classId: number;
  readonly token: string;
  readonly locked: boolean;
}

/** A level entrance; `id` is its slot. */
export interface WarpHover extends Hovered {
  readonly kind: "warp";
  readonly warpId: number;
  readonly destinationLevel: number;
}

export type HoverTarget = UnitHover | ItemHover | ObjectHover | WarpHover;

export type CursorKind = "hand" | "attack" | "talk" | "identify" | "repair" | "buy" | "sell";

/** Which cursor the pointer shows, and over which unit. */
export interface PointerContext {
  readonly kind: CursorKind;
  readonly target?: { readonly id: number; readonly type: number };
}
