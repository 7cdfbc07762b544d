/** The lines beside the automap, and the bar of the loading screen. */
import { AREA_NAME_LINE } from "../../site/engine/records/hud.ts";
import { writeRecords } from "../memory.ts";
import type { EngineContext, Exports } from "./exports.ts";

const KIND = Object.freeze({ game: 1, level: 2, version: 3, difficulty: 4, expansion: 6 });
const OWN_VERSION = "v 1.13";
const GAME_LINE = 4181;
const PASSWORD_LINE = 4182;
const DIFFICULTY_LINE = 4183;
const DIFFICULTY_NAMES: Readonly<Record<number, number>> = { 1: 5155, 2: 5154 };
const EXPANSION_LINE = 22730;

const FIRST_ROW = 24;
const ROW_HEIGHT = 16;
const MARGIN = 16;

export const screenTextExports = ({ memory, data, local, joined }: EngineContext): Exports => ({
  q9_client_area_name_block(advances, width, difficulty, expansion, name, _game, version, out, capacity) {
    const widthOf = (text: string) =>
      [...text].reduce((sum, sign) => sum + (memory.HEAPU8[advances + sign.charCodeAt(0)] ?? 0), 0);
    const filled = (line: number, word = "") => word && data.strings.byIndex(line).replace("%s", () => word);
    // A game on this machine has neither name nor password.
    const online = local.session ? null : joined.asked;
    const difficultyString = DIFFICULTY_NAMES[difficulty];
    const difficultyName = difficultyString ? data.strings.byIndex(difficultyString) : "";
    const lines = [
      { kind: KIND.game, text: filled(GAME_LINE, online?.name) },
      { kind: KIND.game, text: filled(PASSWORD_LINE, online?.password) },
      { kind: KIND.level, text: memory.text(name) },
      { kind: KIND.version, text: memory.text(version) || OWN_VERSION },
      { kind: KIND.difficulty, text: filled(DIFFICULTY_LINE, difficultyName) },
      { kind: KIND.expansion, text: expansion ? data.strings.byIndex(EXPANSION_LINE) : "" },
    ].filter(({ text }) => text !== "");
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
