/** Where the front door's texts and controls lie in the 800 × 600 frame. Drawing and input both go by this. */
import { type Role, roleFile } from "../archive-roles.ts";
import { WIDE_BUTTON } from "./door-art-build.ts";
import type { ControlBox } from "./door-finger.ts";
import { measure } from "./door-pen.ts";
import { type ControlKey, type Door, statusLine } from "./door-state.ts";
import { wrapWords } from "./upload-modal-draw.ts";

export const CENTRE_X = 400;
export const LOGO_Y = 120;
export const LINE_HEIGHT = 16;
const TEXT_BOX_HEIGHT = 14;
const STATUS_WIDTH = 600;

const DESCRIPTIONS: readonly (readonly [Role, string])[] = [
  ["q9data", "The world: maps, monsters, items"],
  ["q9exp", "Emberwake"],
  ["q9char", "The heroes"],
  ["q9sfx", "Sound effects"],
  ["patch_q9", "The 1.13c patch"],
  ["q9speech", "Speech"],
  ["q9music", "Music"],
  ["q9xmusic", "Expansion music"],
  ["q9xtalk", "Expansion speech"],
  ["q9video", "Cinematics"],
  ["q9xvideo", "Expansion cinematics"],
];
const LIST = { x: 264, y: 314, columnWidth: 136, rows: 4 };

/** The list of archives, in three columns. A name is centred on its `x`. */
export const FILES = DESCRIPTIONS.map(([role, description], i) => ({
  role,
  name: roleFile(role),
  description,
  x: LIST.x + Math.floor(i / LIST.rows) * LIST.columnWidth,
  y: LIST.y + (i % LIST.rows) * LINE_HEIGHT,
}));

export type ListedArchive = (typeof FILES)[number];

function centredBox(door: Door, text: string, x: number, y: number): ControlBox {
  const w = measure(door.art, "font16", text);
  return { x: x - w / 2, y, w, h: TEXT_BOX_HEIGHT };
}

/** Where the pointer brings up an archive's tooltip. */
export const archiveBox = (door: Door, { name, x, y }: ListedArchive): ControlBox => centredBox(door, name, x, y + 6);

export interface Control extends ControlBox {
  readonly key: ControlKey;
  readonly label: string;
}

const BTN: readonly { key: ControlKey; label: string; shown(door: Door): boolean }[] = [
  { key: "dir", label: "CHOOSE FOLDER", shown: (door) => !door.hosted },
  { key: "files", label: "CHOOSE FILES", shown: (door) => !door.hosted },
  { key: "enter", label: "ENTER ASHENMOOR", shown: () => true },
  { key: "discord", label: "JOIN OUR DISCORD", shown: (door) => door.invite !== "" },
];
const BUTTON_COLUMN = { x: 264, y: 418, step: 42 };

export const buttons = (door: Door): Control[] =>
  BTN.filter(({ shown }) => shown(door)).map(({ key, label }, i) => ({
    key,
    label,
    x: BUTTON_COLUMN.x,
    y: BUTTON_COLUMN.y + i * BUTTON_COLUMN.step,
    ...WIDE_BUTTON,
  }));

const AGAIN = { key: "again", label: "Use the files from last time", y: 401 } as const;

/** Null unless the link is showing: a second status line takes its place. */
export function link(door: Door, now: number): Control | null {
  if (!door.linkOffered || door.collection.state.ready) return null;
  if (statusRows(door, statusLine(door, now).text).length > 1) return null;
  return { ...AGAIN, ...centredBox(door, AGAIN.label, CENTRE_X, AGAIN.y) };
}

/** How much of the frame's width the window shows. */
export const visibleWidth = ({ view }: Door): number => Math.min(800, view.width / view.s);

/** One row, or two; the second takes all that the first has no room for. */
export function statusRows(door: Door, text: string): string[] {
  const fits = (row: string) => measure(door.art, "font16", row) <= Math.min(STATUS_WIDTH, visibleWidth(door));
  if (fits(text)) return [text];
  const [first = "", ...rest] = wrapWords(text, (row) => fits(`${row} `));
  return [first, rest.join(" ")];
}
