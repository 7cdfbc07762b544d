/** Exports for the panels: the layout of grids, slots and the belt from the tables, the quest record, the hireling. */
import { QUEST_RECORD } from "../../../site/engine/records/items-people-quests.ts";
import { BELT_BOXES, HIRELING_ROSTER_RECORD, INVENTORY_GRID_LAYOUT } from "../../../site/engine/records/panels.ts";
import { BODY_LOC, NO_BELT } from "../../../site/engine/values.ts";
import { keptRecords, writeRecords } from "../../memory.ts";
import { wornItem } from "../../server/items/inventory.ts";
import type { EngineContext, Exports } from "../exports.ts";

/** Behind the records for a small screen stand as many for a large one. */
const INVENTORY_RECORDS = 16;
const BELT_RECORDS = 7;
const DIVIDER = "Expansion";

const STASH_RECORD = 12;
/** A stash with more cells has its grid elsewhere on the panel. */
const BIG_STASH = { gridLeft: 96, gridTop: 143 };

const MOST_BOXES = 16;

export const sessionPanelExports = ({ memory, data, local }: EngineContext): Exports => {
  const questRecord = keptRecords(memory, QUEST_RECORD);
  const roster = keptRecords(memory, HIRELING_ROSTER_RECORD);

  return {
    q9_session_inventory_layout(record, isLarge, out) {
      const table = data.table("Inventory");
      const rows = table.lines.flatMap((_, row) => (table.text(row, "class") === DIVIDER ? [] : [row]));
      const row = rows[record + (isLarge ? INVENTORY_RECORDS : 0)];
      if (record < 0 || record >= INVENTORY_RECORDS || row === undefined) return 0;
      const number = (column: string) => table.number(row, column);
      const layout = {
        left: number("invleft"),
        right: number("invright"),
        top: number("invtop"),
        bottom: number("invbottom"),
        columns: number("gridx"),
        rows: number("gridy"),
        gridLeft: number("gridleft"),
        gridRight: number("gridright"),
        gridTop: number("gridtop"),
        gridBottom: number("gridbottom"),
        boxWidth: number("gridboxwidth"),
        boxHeight: number("gridboxheight"),
      };
      if (layout.columns === 0 || layout.rows === 0) return 0;
      const big = record === STASH_RECORD ? local.stashGrid : null;
      return writeRecords(memory, out, INVENTORY_GRID_LAYOUT, [
        big
          ? {
              ...layout,
              ...BIG_STASH,
              ...big,
              gridRight: BIG_STASH.gridLeft + big.columns * layout.boxWidth,
              gridBottom: BIG_STASH.gridTop + big.rows * layout.boxHeight,
            }
          : layout,
      ]);
    },

    q9_session_belt_index() {
      const hero = local.session?.hero;
      const belt = hero && wornItem(hero, BODY_LOC.belt);
      return belt ? (data.rows.items.get(belt.bits.code)?.belt ?? NO_BELT) : NO_BELT;
    },
    q9_session_belt_boxes(record, isLarge, out) {
      const table = data.table("Belts");
      const row = record + (isLarge ? BELT_RECORDS : 0);
      if (record < 0 || record >= BELT_RECORDS || row >= table.lines.length) return 0;
      const count = Math.min(MOST_BOXES, table.number(row, "numboxes"));
      const boxes = Array.from({ length: count }, (_, i) =>
        ["left", "right", "top", "bottom"].map((side) => table.number(row, `box${i + 1}${side}`)),
      );
      writeRecords(memory, out, BELT_BOXES, [{ boxes }]);
      return count;
    },

    // Windows are opened by server packets instead.
    q9_session_take_waypoint_menu: () => 0,
    q9_session_take_ui_events: () => 0,
    q9_session_quest_record() {
      const { session } = local;
      const words = session?.hero.quests[session.server.game.difficulty];
      return words ? questRecord({ words: [...words] }) : 0n;
    },
    q9_session_hireling_roster(countOut) {
      const hireling = local.session?.hero.hireling;
      const unit = hireling?.unit;
      memory.view.setUint32(countOut, Number(Boolean(unit)), true);
      if (!hireling || !unit) return 0n;
      const { name: nameId, seed, level } = hireling;
      const { guid, row, life, lifeMax } = unit;
      const inWorld = { guid, classId: row.classId, life: life * 256, maxLife: lifeMax * 256, unitPresent: true };
      return roster({ nameId, seed, level, hirelingId: -1, ...inWorld });
    },
  };
};
