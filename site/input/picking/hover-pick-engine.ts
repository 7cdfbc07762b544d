/** Lets the engine pick the hovered thing in a game that isn't joined. */
import type { Engine } from "../../engine/engine.ts";
import { HOVER_PICK_ROW } from "../../engine/records/hud.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { objectDoorFields } from "../../hud/object-hover-label.ts";
import type { HoverPickBackend, PickRow } from "./hover-walk.ts";

const MAX_ROWS = 256;

const whole = (value = 0): number => Math.round(value) || 0;

function encodeRow(engine: Engine, { type, mode = 0, flags = 0, x, y, attached, classId = -1 }: PickRow): Uint8Array {
  const door = type === UNIT_TYPE.object ? objectDoorFields(engine, classId) : null;
  return HOVER_PICK_ROW.bytes({
    type,
    mode,
    flags: flags | 0,
    x: whole(x),
    y: whole(y),
    one: 1,
    attached: Number(attached),
    isDoor: door?.isDoor ?? 0,
    orientation: door?.orient ?? 0,
  });
}

/** Returns null for an engine without a picker. */
export function createHoverPickBackend(engine: Engine): HoverPickBackend | null {
  if (!engine.has("q9_client_hover_pick")) return null;
  return (rows, reference, storedIndex) => {
    const count = Math.min(rows.length, MAX_ROWS);
    if (count === 0) return -1;
    const block = new Uint8Array(count * HOVER_PICK_ROW.size);
    for (const [i, row] of rows.slice(0, count).entries()) block.set(encodeRow(engine, row), i * HOVER_PICK_ROW.size);
    const [x, y] = [whole(reference?.x), whole(reference?.y)];
    return engine.withBytes(block, (address) =>
      engine.call("q9_client_hover_pick", BigInt(address), count, x, y, storedIndex, 0),
    );
  };
}
