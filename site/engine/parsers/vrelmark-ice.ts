/**
 * The falling ice of the Vrelmark spell. A client never sees the server's shards: it draws those that its own copy of
 * the spell makes, so these replace the server's in the session's list of units.
 */
import type { Engine } from "../engine.ts";
import { VRELMARK_MISSILE_RECORD, type VrelmarkMissileRecord } from "../records/sprites.ts";
import { UNIT_TYPE } from "../values.ts";
import { parseRecords } from "./parse-records.ts";

const VRELMARK_SERVER_ROWS: ReadonlySet<number> = new Set([159, 160, 161, 162, 163, 164, 165]);
/** Keeps the client's missile ids apart from the server's unit ids. */
const CLIENT_ID_BIT = 0x80000000;

interface Listed {
  readonly kind: string;
  readonly classId: number;
}

const parseVrelmarkMissiles = (bytes: ArrayBufferView, count: number): VrelmarkMissileRecord[] =>
  parseRecords(VRELMARK_MISSILE_RECORD, bytes, count, { truncated: "truncated vrelmark missile records" });

function missileEntity({ id: recordId, classId, x, y, framePrecise, direction, trans, z }: VrelmarkMissileRecord) {
  const id = (CLIENT_ID_BIT | recordId) >>> 0;
  return {
    kind: "missile" as const,
    type: UNIT_TYPE.missile,
    id,
    classId,
    mode: 0,
    x,
    y,
    preciseX: x + 0.5,
    preciseY: y + 0.5,
    hostile: false,
    missile: { id, classId, mode: 0, framePrecise, direction, trans, z },
  };
}

export type VrelmarkEntity = ReturnType<typeof missileEntity>;

/** Returns the list without the server's shards, followed by the client's. */
const applyVrelmarkClient = <Entity extends Listed>(
  entities: readonly Entity[],
  records: readonly VrelmarkMissileRecord[],
): (Entity | VrelmarkEntity)[] => [
  ...entities.filter(({ kind, classId }) => kind !== "missile" || !VRELMARK_SERVER_ROWS.has(classId)),
  ...records.map(missileEntity),
];

/** The same with the engine's records. An engine that keeps none leaves the server's shards in the list. */
export function vrelmarkClient<Entity extends Listed>(
  engine: Engine,
  entities: readonly Entity[],
): readonly (Entity | VrelmarkEntity)[] {
  if (!engine.has("q9_client_vrelmark_missiles")) return entities;
  const count = engine.call("q9_client_vrelmark_missile_count");
  const bytes = engine.copy(engine.address("q9_client_vrelmark_missiles"), count * VRELMARK_MISSILE_RECORD.size);
  return applyVrelmarkClient(entities, parseVrelmarkMissiles(bytes, count));
}
