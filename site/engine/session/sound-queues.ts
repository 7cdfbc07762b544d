/** Empties the engine's queues of sounds. A queue that the engine lacks is empty. */

import type { Fields, RecordLayout } from "../../lib/record.ts";
import type { Engine } from "../engine.ts";
import { recordsAt } from "../engine-records.ts";
import { parseRecords } from "../parsers/parse-records.ts";
import { REALM_MISSILE_SOUND_RECORD } from "../records/joined-units.ts";
import { MOST_RECORDS } from "../records/limits.ts";
import { AMBIENT_PAIR, MISSILE_BIRTH, type MissileBirth, UNIT_SOUND_EVENT } from "../records/sounds.ts";
import { memoryFrom } from "./read-list.ts";

const MOST_EVENTS = MOST_RECORDS.q9_session_take_sounds;
const MOST_MISSILE_SOUNDS = 32;
const WORD = 4;

type Queue = "q9_session_take_sounds" | "q9_ambient_take" | "q9_realm_client_take_missile_sounds";

function take<F extends Fields>(engine: Engine, queue: Queue, layout: RecordLayout<F>, most: number, capacity = most) {
  if (!engine.has(queue)) return [];
  const out = engine.bufferFor(queue, most * layout.size);
  const count = Math.min(most, engine.call(queue, BigInt(out), capacity));
  return recordsAt(engine, layout, out, count);
}

/** This queue counts its capacity in words. */
export const takeUnitSoundEvents = (engine: Engine) =>
  take(engine, "q9_session_take_sounds", UNIT_SOUND_EVENT, MOST_EVENTS, (MOST_EVENTS * UNIT_SOUND_EVENT.size) / WORD);

export const takeAmbientSounds = (engine: Engine) =>
  take(engine, "q9_ambient_take", AMBIENT_PAIR, MOST_RECORDS.q9_ambient_take);

export const takeMissileSounds = (engine: Engine) =>
  take(engine, "q9_realm_client_take_missile_sounds", REALM_MISSILE_SOUND_RECORD, MOST_MISSILE_SOUNDS);

/** The missiles that were made since the last call. */
export function takeMissileBirths(engine: Engine): MissileBirth[] {
  if (!engine.has("q9_session_missile_births")) return [];
  const countOut = engine.bufferFor("q9_session_missile_births", WORD);
  const address = engine.address("q9_session_missile_births", BigInt(countOut));
  const count = address === 0 ? 0 : engine.view(countOut, WORD).getUint32(0, true);
  return parseRecords(MISSILE_BIRTH, memoryFrom(engine, address), count, { truncated: "truncated missile births" });
}

/** The rows of the sales that the server has accepted. */
export function takeSaleSounds(engine: Engine): number[] {
  const rows: number[] = [];
  if (!engine.has("q9_client_4bc80_take_sound")) return rows;
  const next = () => engine.call("q9_client_4bc80_take_sound");
  for (let row = next(); row > 0; row = next()) rows.push(row);
  return rows;
}
