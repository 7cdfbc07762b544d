/** The last draw of a game frame: the item that the hero holds, or else the game's cursor. */
import type { DrawTarget } from "../drawing/frame-canvas.ts";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { ITEM_MODE } from "../engine/values.ts";
import type { Point } from "../lib/scene.ts";
import type { GameCursor } from "./game-cursor.ts";
import type { PointerContext } from "./hover-target.ts";

/** Draws a held item at the pointer; returns its draw record, or null for an item without art. */
export type DrawCursorItem = (target: DrawTarget, item: ItemPresentation, at: Point, hovers: boolean) => object | null;

export interface PointerState {
  /** A world is live. */
  readonly session: boolean;
  readonly items: readonly ItemPresentation[];
  /** The id of the held item; 0 for none. */
  readonly cursorId: number;
  readonly pointerX: number;
  readonly pointerY: number;
  /** A finger or a pad has put the pointer there. */
  readonly isPlaced: boolean;
  readonly context: PointerContext | null;
}

function heldItem({ items, cursorId }: PointerState): ItemPresentation | undefined {
  if (!cursorId) return undefined;
  const matches = items.filter(({ id }) => id === cursorId);
  return matches.find(({ mode }) => mode === ITEM_MODE.cursor) ?? matches[0];
}

export type PointerLayer = ReturnType<typeof createPointerLayer>;
export type PointerDraw = ReturnType<PointerLayer["draw"]>;

export const createPointerLayer = ({
  cursorItem,
  gameCursor,
}: {
  readonly cursorItem?: DrawCursorItem;
  readonly gameCursor: GameCursor | null;
}) => ({
  draw(ctx: CanvasRenderingContext2D, canvas: HTMLCanvasElement, state: PointerState) {
    const { session, cursorId, pointerX, pointerY, isPlaced, context } = state;
    const held = heldItem(state);
    const target = { ctx, w: canvas.width, h: canvas.height };
    const at: Point = [pointerX, pointerY];
    const drawn = (held && cursorItem?.(target, held, at, isPlaced)) ?? null;
    const game = session && !drawn && gameCursor ? gameCursor.draw(ctx, canvas, pointerX, pointerY, context) : null;
    // The browser's arrow shows only when nothing was drawn.
    const cursor = drawn || game ? "none" : "";
    if (canvas.style.cursor !== cursor) canvas.style.cursor = cursor;
    return { item: held ? { engineId: cursorId, drawn, at } : null, game, cursor };
  },
});
