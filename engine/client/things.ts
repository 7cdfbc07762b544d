/** Objects on the client's own clock: they open by themselves once somebody has begun it, and glow while they can. */
import { OBJECT_MODE } from "../../site/engine/values.ts";
import { hasRunOut, started } from "./clocks.ts";
import { isRevealed, type RealmClient, type Thing } from "./state.ts";

export function setThingMode(client: RealmClient, thing: Thing, mode: number): void {
  thing.mode = mode;
  const loops = client.knows.table("objects").number(thing.classId, `loop${mode}`) === 1;
  thing.clock = started(client.knows.objectPace(thing.classId, mode), client.tick, loops);
  thing.changedAt = client.tick;
}

export function moveThing(client: RealmClient, thing: Thing): void {
  const { mode, clock } = thing;
  const opens = mode === OBJECT_MODE.OP && !clock.loops && clock.length > 256;
  if (opens && hasRunOut(clock, client.tick)) setThingMode(client, thing, OBJECT_MODE.ON);
}

export const isSelectable = (client: RealmClient, { classId, mode, at }: Thing): boolean =>
  isRevealed(client, at) && client.knows.tables.objects[classId]?.selectable[mode] === true;

/** Rows of the light around a shrine that nobody has used yet, by its kind. */
const SHRINE_GLOW = [57, 59];

export function glowOf({ knows }: RealmClient, { classId, mode, detail }: Thing): readonly number[] {
  const glows = knows.tables.objects[classId]?.operate === "shrine" && mode === OBJECT_MODE.NU;
  return glows ? [SHRINE_GLOW[detail % SHRINE_GLOW.length] as number] : [];
}
