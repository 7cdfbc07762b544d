/** What the hireling screen shows, collected from the engine's session or from a joined game. */
import type { Engine } from "../../engine/engine.ts";
import { recordsAt, writtenRecord } from "../../engine/engine-records.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { INVENTORY_COMPONENTS, SESSION_INVENTORY_ITEM } from "../../engine/records/panels.ts";
import { type HirelingRosterEntry, isDeadHireling } from "../../engine/session/read-hireling.ts";
import { BODY_LOC, ITEM_QUALITY, NO_STAT, UNIT_TYPE } from "../../engine/values.ts";
import { flagCell, numberCell, readRows, textCell } from "../../joined/tables/rows.ts";
import type { HirelingSource } from "../../joined/view/game-reads.ts";
import { onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";

/** A place for a worn item, in the 800 × 600 frame. */
export interface HirelingSlot {
  readonly left: number;
  readonly top: number;
  readonly bottom: number;
  readonly width: number;
  readonly height: number;
}

/** The order of the inventory table's components. */
const SLOT_ORDER = [BODY_LOC.rightArm, BODY_LOC.torso, BODY_LOC.leftArm, BODY_LOC.head];
const NUMBERS_PER_SLOT = 6;
const HIRELING_INVENTORY_RECORD = 13;
const LARGE_RESOLUTION = 1;
const MOST_ITEMS = 16;
const OWN_ART_COLUMN: Readonly<Record<number, string>> = {
  [ITEM_QUALITY.unique]: "uniqueinvfile",
  [ITEM_QUALITY.set]: "setinvfile",
};

function hirelingSlots(components: readonly number[]): Map<number, HirelingSlot> {
  return new Map(
    SLOT_ORDER.map((bodyLoc, i) => {
      const [left = 0, , top = 0, bottom = 0, width = 0, height = 0] = components.slice(i * NUMBERS_PER_SLOT);
      return [bodyLoc, { left, top, bottom, width, height }];
    }),
  );
}

export type HirelingMerc = NonNullable<ReturnType<typeof hirelingMercFrom>>;

/** Returns the first hireling whose unit is in the game, or null. */
export function hirelingMercFrom(source: HirelingSource, roster: readonly HirelingRosterEntry[], resistPenalty = 0) {
  const entry = roster.find(({ unitPresent }) => unitPresent);
  if (!entry) return null;
  const stat = (id: number) => source.stat(entry.guid, id);
  const max = (stat(STAT.lifeMax) ?? 0) >> 8;
  const percent = entry.lifePct ?? (max > 0 ? Math.trunc((((stat(STAT.life) ?? 0) >> 8) * 100) / max) : 0);
  // A living hireling never shows 0.
  const least = isDeadHireling(entry) ? 0 : Math.min(1, max);
  const components = source.slotComponents();
  return {
    name: entry.name,
    /** Null for a stat that is not known. */
    stat,
    /** In whole points. */
    life: { current: Math.max(least, Math.trunc((percent * max) / 100)), max },
    /** The difficulty's, added to each resistance. */
    resistPenalty,
    /** By body location. */
    slots: components ? hirelingSlots(components) : new Map<number, HirelingSlot>(),
    items: source.items(entry.guid).filter(({ bodyLoc }) => bodyLoc !== BODY_LOC.none),
  };
}

/** Bits 61 to 64 of an item's bit stream. */
const serializedBodyLoc = (bits: Uint8Array) => (((bits[7] ?? 0) | ((bits[8] ?? 0) << 8)) >> 5) & 15;

export function createSessionHirelingSource(engine: Engine, read: ReadAsset): HirelingSource {
  const itemRows = onFirstUse(() =>
    ["weapons", "armor", "misc"]
      .flatMap((table) => readRows(read, table).map((row) => ({ row, isWeapon: table === "weapons" })))
      .filter(({ row }) => textCell(row, "code") !== ""),
  );

  const itemRecords = (guid: number) =>
    engine.withScratch(4, (countOut) => {
      const first = engine.address("q9_session_inventory_items", UNIT_TYPE.monster, guid, BigInt(countOut));
      const length = first === 0 ? 0 : Math.min(MOST_ITEMS, engine.view(countOut, 4).getUint32(0, true));
      return recordsAt(engine, SESSION_INVENTORY_ITEM, first, length);
    });

  return {
    stat(guid, id) {
      const value = engine.call("q9_session_unit_stat", UNIT_TYPE.monster, guid, id, 0);
      return value === NO_STAT ? null : value;
    },
    items: (guid) =>
      (engine.has("q9_session_inventory_items") ? itemRecords(guid) : []).flatMap(({ itemRow, quality, bits }) => {
        const entry = itemRows()[itemRow];
        if (!entry) return [];
        const { row, isWeapon } = entry;
        return {
          bodyLoc: serializedBodyLoc(bits),
          invFile: textCell(row, OWN_ART_COLUMN[quality] ?? "invfile") || textCell(row, "invfile"),
          invWidth: numberCell(row, "invwidth") || 1,
          invHeight: numberCell(row, "invheight") || 1,
          twoHanded: isWeapon && flagCell(row, "2handed"),
        };
      }),
    slotComponents() {
      if (!engine.has("q9_session_inventory_components")) return null;
      const words = INVENTORY_COMPONENTS.size / 4;
      const written = writtenRecord(engine, INVENTORY_COMPONENTS, (out) =>
        engine.call("q9_session_inventory_components", HIRELING_INVENTORY_RECORD, LARGE_RESOLUTION, out, words),
      );
      return written?.components.flat() ?? null;
    },
  };
}
