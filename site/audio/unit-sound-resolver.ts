/**
 * Rows of the game's sound table, by number, name or file, and the row that the engine picks for
 * what a unit does. Sounds are named by the number of their row everywhere; the columns are taken
 * by their place.
 */
import type { Engine } from "../engine/engine.ts";
import { oncePerReader } from "../lib/read-asset.ts";
import { latin1, type Table, tableOf, tablePath } from "../lib/tables.ts";

export const SOUND_TABLE = tablePath("Sounds");

/** The table's text. */
export const readSoundTable = oncePerReader((read) => latin1(read(SOUND_TABLE)));

export interface SoundRow {
  /** Counted from 0 behind the header. */
  readonly row: number;
  readonly handle: string;
  /** A WAV file, relative to the sound folders. */
  readonly file: string;
  /** 0 to 255. */
  readonly volume: number;
  /** How many variants of one sound begin here; 1 for a sound of its own. */
  readonly groupSize: number;
  readonly loop: boolean;
  /** Fades and the duration count mixer ticks. */
  readonly fadeIn: number;
  readonly fadeOut: number;
  /** While one of its group plays, another doesn't begin. */
  readonly deferInst: boolean;
  /** Ends the one of its group that plays. */
  readonly stopInst: boolean;
  readonly duration: number;
  readonly compound: number;
  readonly reverb: boolean;
  readonly falloff: number;
  readonly cache: boolean;
  readonly asyncOnly: boolean;
  readonly priority: number;
  readonly stream: boolean;
  readonly stereo: boolean;
  /** Follows its unit while it plays. */
  readonly tracking: boolean;
  readonly solo: boolean;
  /** The Music slider counts for it too. */
  readonly music: boolean;
  readonly blocks: readonly number[];
  /** The first row of the group of variants that it belongs to. */
  readonly groupBase: number;
}

const HANDLE = 0;
const FILE = 2;
const VOLUME = 3;
const GROUP_SIZE = 4;

interface SoundTable {
  readonly text: string;
  readonly table: Table;
  readonly groupBases: readonly number[];
}

/** The table is thousands of lines long, and every sound played looks into it. All players pass the same text. */
let latest: SoundTable | null = null;

function soundTableOf(text: string): SoundTable {
  if (latest?.text !== text) {
    const table = tableOf(text);
    latest = { text, table, groupBases: groupBasesOf(table) };
  }
  return latest;
}

const numberIn = (cell: string | undefined) => {
  const value = Number(cell ?? "");
  return Number.isFinite(value) ? value : 0;
};

/** A group takes in the row that opens the next one, if that lies within it. */
function groupBasesOf({ lines, cell }: Table): number[] {
  const bases = [0];
  let start = 0;
  let size = 0;
  for (let row = 1; row < lines.length; row++) {
    bases.push(start !== 0 && row < start + size ? start : row);
    const opened = numberIn(cell(row, GROUP_SIZE));
    if (opened !== 0) {
      start = row;
      size = opened;
    }
  }
  return bases;
}

export function soundRow(text: string, row: number): SoundRow | null {
  const { table, groupBases } = soundTableOf(text);
  const cells = table.lines[row]?.split("\t");
  if (!cells || (cells.length === 1 && cells[0] === "")) return null;
  const number = (place: number) => numberIn(cells[place]);
  const flag = (place: number) => number(place) === 1;
  return {
    row,
    handle: cells[HANDLE] ?? "",
    file: cells[FILE] ?? "",
    volume: cells.length > VOLUME ? number(VOLUME) : 255,
    groupSize: Math.max(1, number(GROUP_SIZE)),
    loop: flag(5),
    fadeIn: number(6),
    fadeOut: number(7),
    deferInst: flag(8),
    stopInst: flag(9),
    duration: number(10),
    compound: number(11),
    reverb: flag(12),
    falloff: number(13),
    cache: flag(14),
    asyncOnly: flag(15),
    priority: number(16),
    stream: flag(17),
    stereo: flag(18),
    tracking: flag(19),
    solo: flag(20),
    music: flag(21),
    blocks: [22, 23, 24].map(number),
    groupBase: groupBases[row] ?? row,
  };
}

/** The rows whose cell in this column is the wanted text. */
function rowsWith(text: string, column: number, normal: (cell: string) => string, wanted: string): number[] {
  if (wanted === "") return [];
  const key = normal(wanted);
  const { lines, cell } = soundTableOf(text).table;
  return lines.flatMap((_, row) => (normal(cell(row, column)) === key ? [row] : []));
}

const lowerCase = (cell: string) => cell.toLowerCase();
const backslashed = (cell: string) => cell.toLowerCase().replaceAll("/", "\\");

export function soundRowByHandle(text: string, handle: string): SoundRow | null {
  const [first] = rowsWith(text, HANDLE, lowerCase, handle);
  return first === undefined ? null : soundRow(text, first);
}

export function soundRowByFile(text: string, file: string): SoundRow | null {
  const rows = rowsWith(text, FILE, backslashed, file);
  if (rows.length > 1) throw new Error(`expected at most one Sounds.txt row for ${file}, found ${rows.length}`);
  return rows[0] === undefined ? null : soundRow(text, rows[0]);
}

export interface UnitSound {
  readonly unitType: number;
  readonly classId: number;
  readonly soundEvent: number;
  readonly isLocalPlayer?: boolean;
  /** Rows that the engine picked before, for a monster's taunt and for the start of a skill. */
  readonly monsterTaunt?: number;
  readonly skillStartSoundRow?: number;
}

/** The row that a unit's event plays, as the engine decides; null for none. */
export function resolveUnitSound(sound: UnitSound, engine: Pick<Engine, "has" | "call">): number | null {
  const { unitType, classId, soundEvent, isLocalPlayer = false, monsterTaunt = 0, skillStartSoundRow = 0 } = sound;
  if (!engine.has("q9_client_unit_sound_event_row")) return null;
  const words = [unitType | 0, classId | 0, soundEvent | 0, Number(isLocalPlayer)] as const;
  const row = engine.call("q9_client_unit_sound_event_row", ...words, monsterTaunt | 0, skillStartSoundRow | 0) | 0;
  return row < 0 ? null : row;
}
