/** The lines beside the automap, and the bar of the loading screen. */
import { AREA_NAME_LINE } from "../../site/engine/records/hud.ts";
import { writeRecords } from "../memory.ts";
import type { EngineContext, Exports } from "./exports.ts";

const KIND = Object.freeze({ level: 2, version: 3, difficulty: 4, expansion: 6 });
const OWN_VERSION = "v 1.13";
const DIFFICULTY_LINE = 4183;
const DIFFICULTY_NAMES: Readonly<Record<number, number>> = { 1: 5155, 2: 5154 };
const EXPANSION_LINE = 22730;

const FIRST_ROW = 24;
const ROW_HEIGHT = 16;
const MARGIN = 16;

export const screenTextExports = ({ memory, data }: EngineContext): Exports => ({
  q9_client_area_name_block(advances, width, difficulty, expansion, name, _game, version, out, capacity) {
    const widthOf = (text: string) =>
      [...text].reduce((sum, sign) => sum + (memory.HEAPU8[advances + sign.charCodeAt(0)] ?? 0), 0);
    const difficultyName = DIFFICULTY_NAMES[difficulty];
    const lines: { readonly kind: number; readonly text: string }[] = [
      { kind: KIND.level, text: memory.text(name) },
      { kind: KIND.version, text: memory.text(version) || OWN_VERSION },
    ];
    if (difficultyName !== undefined) {
      const text = data.strings.byIndex(DIFFICULTY_LINE).replace("%s", data.strings.byIndex(difficultyName));
      lines.push({ kind: KIND.difficulty, text });
    }
    if (expansion) lines.push({ kind: KIND.expansion, text: data.strings.byIndex(EXPANSION_LINE) });
    const records = lines.slice(0, capacity).map(({ kind, text }, row) => ({
      kind,
      x: width - widthOf(text) - MARGIN,
      y: FIRST_ROW + row * ROW_HEIGHT,
      text,
    }));
    return writeRecords(memory, out, AREA_NAME_LINE, records);
  },

  /** The bar shows while a character is uploaded to a host, which this engine never does. */
  q9_client_loadbar_rects: () => 0,
});
