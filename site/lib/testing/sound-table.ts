/** The text of a sound table with only the cells that a test is about. */

const COLUMNS = [
  ...["Sound", "Index", "FileName", "Volume", "Group Size", "Loop", "Fade In", "Fade Out", "Defer Inst"],
  ...["Stop Inst", "Duration", "Compound", "Reverb", "Falloff", "Cache", "Async Only", "Priority", "Stream"],
  ...["Stereo", "Tracking", "Solo", "Music Vol", "Block 1", "Block 2", "Block 3"],
];

/** Rows count from 0; Volume is 255 where nothing is given. */
export const soundTable = (rows: readonly Readonly<Record<string, string | number>>[]): string =>
  [COLUMNS, ...rows.map((row, Index) => COLUMNS.map((name) => ({ Index, Volume: 255, ...row })[name] ?? ""))]
    .map((cells) => cells.join("\t"))
    .join("\r\n");
