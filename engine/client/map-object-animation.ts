/** Animates map objects on the client: an opening one switches to its open mode by itself, and unused shrines glow. */
import { OBJECT_MODE } from "../../site/engine/values.ts";
import { hasRunOut, started } from "./animation-clocks.ts";
import { type ClientState, isRevealed, type MapObject } from "./state.ts";

export function setObjectMode(client: ClientState, object: MapObject, mode: number): void {
  object.mode = mode;
  const loops = client.staticData.table("objects").number(object.classId, `loop${mode}`) === 1;
  object.clock = started(client.staticData.objectPace(object.classId, mode), client.tick, loops);
  object.changedAt = client.tick;
}

export function animateObject(client: ClientState, object: MapObject): void {
  const { mode, clock } = object;
  const opens = mode === OBJECT_MODE.OP && !clock.loops && clock.length > 256;
  if (opens && hasRunOut(clock, client.tick)) setObjectMode(client, object, OBJECT_MODE.ON);
}

export const isSelectable = (client: ClientState, { classId, mode, at }: MapObject): boolean =>
  isRevealed(client, at) && client.staticData.tables.objects[classId]?.selectable[mode] === true;

/** Overlay rows of an unused shrine's glow, by its kind. */
const SHRINE_GLOW = [57, 59];

export function glowOf({ staticData }: ClientState, { classId, mode, detail }: MapObject): readonly number[] {
  const glows = staticData.tables.objects[classId]?.operate === "shrine" && mode === OBJECT_MODE.NU;
  return glows ? [SHRINE_GLOW[detail % SHRINE_GLOW.length] as number] : [];
}
