/** The automap's rows and place, the pick under the pointer, and texts with numbers. */
import { AUTOMAP_LAYOUT, HOVER_PICK_ROW } from "../../../site/engine/records/hud.ts";
import { isDeadMonsterMode, UNIT_TYPE } from "../../../site/engine/values.ts";
import {
  type AutomapRecord,
  createAutomapRecordIndex,
  rowsFromTxt,
  selectRecord,
} from "../../../site/hud/automap/tables.ts";
import { squaredDistance } from "../../../site/joined/targets/target-rules.ts";
import { onFirstUse } from "../../../site/lib/memo.ts";
import { tablePath } from "../../../site/lib/tables.ts";
import type { Family } from "../../exports/exports.ts";
import { writeRecords } from "../../memory.ts";

const MINI = 1;
/** Without these exports the page's own rule answers. */
const NO_EXPORTS = { has: () => false } as never;

const isMonster = ({ type }: { readonly type: number }) => type === UNIT_TYPE.monster;

export const screenExports: Family = ({ memory, data }) => {
  const automap = onFirstUse(() => {
    const rows = rowsFromTxt(data.read(tablePath("AutoMap")) ?? new Uint8Array());
    return { rows: rows as readonly AutomapRecord[], index: createAutomapRecordIndex(rows) };
  });

  return {
    q9_client_automap_record(levelType, orientation, mainIndex, subIndex) {
      const { rows, index } = automap();
      const found = selectRecord(index, levelType, { orientation, mainIndex, subIndex }, NO_EXPORTS);
      return found ? rows.indexOf(found) : -1;
    },
    q9_client_automap_field(row, field) {
      const { frames, style, startSequence, endSequence } = automap().rows[row]!;
      const cels = [0, 1, 2, 3].map((cel) => frames[cel] ?? -1);
      return [frames.length, ...cels, style, startSequence, endSequence][field]!;
    },
    /** A centred map is scrolled, and has no edges of its own. */
    q9_client_automap_layout(width, height, mode, left, selector, centred, out) {
      const [w, h] = [Math.floor(width / 3), Math.floor(height / 3)];
      const anchor = left
        ? { anchorX: 0, anchorY: selector === 2 ? 0 : 96 }
        : { anchorX: Math.floor((width * 2) / 3), anchorY: 78 };
      const { anchorX, anchorY } = anchor;
      const edges =
        mode === MINI
          ? { left: anchorX - 8, top: anchorY, right: anchorX + w, bottom: anchorY + h }
          : { left: -16, top: -16, right: width, bottom: height };
      const scroll = mode === MINI ? { scrollX: w - anchorX - 16, scrollY: h - anchorY - 16 } : {};
      writeRecords(memory, out, AUTOMAP_LAYOUT, [{ ...anchor, ...(centred ? scroll : edges) }]);
    },

    q9_client_hover_pick(address, count, x, y) {
      const rows = Array.from({ length: count }, (_, i) =>
        HOVER_PICK_ROW.read(memory.view, address + i * HOVER_PICK_ROW.size),
      );
      const rank = (row: (typeof rows)[number]) => {
        if (isMonster(row) && isDeadMonsterMode(row.mode)) return -8;
        return { [UNIT_TYPE.object]: -6, [UNIT_TYPE.item]: -4 }[row.type] ?? 0;
      };
      const distance = (row: (typeof rows)[number]) => squaredDistance(row, { x, y });
      const [winner] = rows
        .filter((row, i) => row.type !== UNIT_TYPE.missile && !(i > 0 && isMonster(row) && row.attached))
        .sort((a, b) => rank(b) - rank(a) || distance(a) - distance(b));
      return winner ? rows.indexOf(winner) : -1;
    },

    q9_client_format_string(index, a, b, out, capacity) {
      const numbers = [a, b].map((number) => number >>> 0);
      const text = data.strings.byIndex(index).replace(/%[ud]/g, () => String(numbers.shift() ?? b >>> 0));
      memory.writeText(out, capacity, text);
      return text.length;
    },
  };
};
