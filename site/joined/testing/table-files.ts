/** Data tables for tests, given as cells; the first line of each is its heading. */
import type { ReadAsset } from "../../lib/read-asset.ts";

type Lines = readonly (readonly (string | number)[])[];

const toUtf8 = new TextEncoder();

export const tableFiles =
  (tables: Readonly<Record<string, Lines>>): ReadAsset =>
  (path) => {
    const lines = tables[path.replace("data\\global\\excel\\", "").replace(".txt", "")];
    if (!lines) throw new Error(`no file ${path}`);
    return toUtf8.encode(lines.map((cells) => `${cells.join("\t")}\r\n`).join(""));
  };
