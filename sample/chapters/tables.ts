/** The game's data tables. */
import type { Chapter } from "../files.ts";
import { DATA_TABLES } from "../tables/tables.ts";
import { writeTable } from "../writers/tables.ts";

const tables: Chapter = () =>
  DATA_TABLES.map(({ name, columns, rows }) => ({
    archive: "patch_q9",
    path: `data\\global\\excel\\${name}.txt`,
    bytes: writeTable(columns, rows),
  }));

export default tables;
