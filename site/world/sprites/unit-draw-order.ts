/** Asks the engine in what order a frame's units are drawn. The page has no ordering rule of its own. */
import type { Engine } from "../../engine/engine.ts";
import type { Q9SessionRoom } from "../../engine/records/session-world.ts";

export interface OrderedSprite {
  /** Unit type, class and mode. */
  readonly u?: readonly (number | undefined)[] | null | undefined;
  readonly id?: number | null | undefined;
  /** Subtile position. */
  readonly wx?: number | undefined;
  readonly wy?: number | undefined;
  /** Precise position, where the unit has one. */
  readonly px?: number | null | undefined;
  readonly py?: number | null | undefined;
  /** Overrides the mode in `u`. */
  readonly mode?: number | undefined;
  /** Its place in its room's unit list; -1 outside the rooms that the client holds. */
  rank?: number;
  /** It lies on the floor, and is drawn before all walls and other units. */
  floor?: boolean;
}

type Room = Pick<Q9SessionRoom, "level" | "x" | "y" | "width" | "height">;

const NO_SLOT = -1;

/** The fraction of a coordinate in 16-bit fixed point; the middle of the subtile if there is no coordinate. */
const fractionOf = (value: number) =>
  Number.isFinite(value) ? Math.round((value - Math.floor(value)) * 0x10000) & 0xffff : 0x8000;

function addUnit(engine: Engine, { u, id, wx, wy = Number.NaN, px, py, mode }: OrderedSprite): number {
  if (!u || id == null || !Number.isInteger(id) || wx === undefined) return NO_SLOT;
  return engine.call(
    "q9c_cru_unit_at",
    u[0] ?? 0,
    id >>> 0,
    u[1] ?? 0,
    Math.floor(wx),
    Math.floor(wy),
    mode ?? u[2] ?? 0,
    fractionOf(px ?? wx),
    fractionOf(py ?? wy),
    0,
    0,
  );
}

/** Sets `rank` and `floor` on every sprite. Returns false, and sets nothing, if the engine keeps no room lists. */
export function orderUnitSprites(
  engine: Engine,
  sprites: readonly OrderedSprite[],
  rooms: readonly Room[] | null | undefined,
): boolean {
  if (!engine.has("q9c_cru_frame_begin")) return false;
  engine.call("q9c_cru_frame_begin");
  for (const { level, x, y, width, height } of rooms ?? [])
    engine.call("q9c_cru_room_rect", level, x, y, width, height);
  const slots = sprites.map((sprite) => addUnit(engine, sprite));
  engine.call("q9c_cru_frame_end");
  sprites.forEach((sprite, i) => {
    const slot = slots[i]!;
    sprite.rank = slot < 0 ? NO_SLOT : engine.call("q9c_cru_rank", slot);
    sprite.floor = slot >= 0 && engine.call("q9c_cru_a6180", slot) !== 0;
  });
  return true;
}
