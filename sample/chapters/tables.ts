/** The game's data tables. */

import { tablePath } from "../../site/lib/tables.ts";
import type { SampleFile } from "../files.ts";
import { DATA_TABLES } from "../tables/tables.ts";
import { writeTable } from "../writers/tables.ts";

/**
 * The path comes from the helper under site/, so a change to its naming rule moves these files
 * along with it.
 */
export default (): SampleFile[] =>
  DATA_TABLES.map(({ name, columns, rows }) => ({
    archive: "patch_q9",
    path: tablePath(name),
    bytes: writeTable(columns, rows),
  }));
