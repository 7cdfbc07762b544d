import assert from "node:assert/strict";
import { test } from "node:test";
import { bindClientRules } from "../../engine/client-rules.ts";
import { createEngine } from "../../engine/engine.ts";
import { STAT } from "../../engine/packets/server-packets.ts";
import { HIRELING_ROSTER_RECORD, SESSION_INVENTORY_ITEM } from "../../engine/records/panels.ts";
import { readSessionHirelingRoster } from "../../engine/session/read-hireling.ts";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { joinBytes } from "../../lib/record.ts";
import { hirelingPanelDrawList } from "./hireling-draw-list.ts";
import { createSessionHirelingSource, hirelingMercFrom } from "./hireling-stats.ts";

const TABLES: Record<string, string> = {
  weapons: "code\tinvfile\tuniqueinvfile\tinvwidth\tinvheight\t2handed\n\tskipped\nbow\tinvbow\t\t2\t3\t1\n",
  armor: "code\tinvfile\tuniqueinvfile\ncap\tinvcap\tinvcrown\n",
  misc: "code\n",
};
const read = (path: string) => new TextEncoder().encode(TABLES[/(\w+)\.txt$/.exec(path)![1]!]);

const worn = (itemRow: number, bodyLoc: number) =>
  SESSION_INVENTORY_ITEM.bytes({
    itemRow,
    quality: 7,
    bits: Uint8Array.of(0, 0, 0, 0, 0, 0, 0, bodyLoc << 5, bodyLoc >> 3),
  });

/** A session with an absent hireling and a present one, who wears a unique bow and a unique cap. */
function session(stats: Record<number, number>, rosterCount = 2) {
  function list(countOut: bigint, count: number, records: Uint8Array[]): bigint {
    const bytes = joinBytes(records);
    const address = engine.alloc(bytes.length);
    engine.write(address, bytes);
    engine.view(Number(countOut), 4).setUint32(0, count, true);
    return BigInt(address);
  }
  const roster = [false, true].map((unitPresent) =>
    HIRELING_ROSTER_RECORD.bytes({ nameId: Number(unitPresent) * 2, unitPresent }),
  );
  const engine = createEngine(
    fakeEngine({
      q9_lang_string_by_index: (index) => String(index).repeat(30),
      q9_session_hireling_roster: (out) => list(out, rosterCount, roster),
      q9_session_unit_stat: (_type, _id, stat) => stats[stat] ?? -(2 ** 31),
      q9_session_inventory_items: (_type, _id, out) => list(out, 3, [worn(0, 4), worn(1, 1), worn(9, 3)]),
      q9_session_inventory_components: () => 1,
      q9_client_resist_cell(value, _limit, _colour, penalty, out) {
        engine.view(Number(out), 4).setInt32(0, value + penalty, true);
        return 1;
      },
    }).module,
  );
  bindClientRules(engine);
  return hirelingMercFrom(createSessionHirelingSource(engine, read), readSessionHirelingRoster(engine), -40);
}

test("the screen shows the present hireling's figures, his items and the pictures of his free slots", () => {
  const merc = session({
    [STAT.life]: 57 << 8,
    [STAT.lifeMax]: 113 << 8,
    [STAT.coldResistance]: 25,
    [STAT.strength]: 12345,
    [STAT.damageMin]: 3,
    [STAT.damageMax]: 7,
  });
  const records = hirelingPanelDrawList(merc!, { line: () => "", measure: (_, text) => text.length * 10 });
  const texts = records.flatMap((record) =>
    "text" in record && record.text ? `${record.text} ${record.font} ${record.colour}` : [],
  );
  assert.deepEqual(texts, [
    `${"2".repeat(16)} font6 0`,
    "12345 font6 0",
    "3-7 font8 0",
    "-15 font8 1",
    "56 / 113 font8 0",
  ]);
  const equipment = records.flatMap((record) =>
    "item" in record ? record.invFile : ("path" in record && /inv_\w+/.exec(record.path)) || [],
  );
  assert.deepEqual(equipment, ["inv_armor", "invcrown", "invbow"]);
});

test("a living hireling never shows 0 life, and an impossible roster counts as empty", () => {
  assert.deepEqual(session({ [STAT.life]: 256, [STAT.lifeMax]: 300 << 8 })?.life, { current: 1, max: 300 });
  assert.equal(session({}, 65), null);
});
