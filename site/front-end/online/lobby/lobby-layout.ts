/** Where everything stands in the lobby, in scene pixels. */
import { box, line } from "../widgets.ts";

/** The row of buttons at the bottom of both rooms. */
export const MENU = {
  create: { x: 28, y: 544, width: 128 },
  join: { x: 164, y: 544, width: 128 },
  chat: { x: 300, y: 544, width: 128 },
  ladder: { x: 436, y: 544, width: 128 },
  help: { x: 572, y: 544, width: 96 },
  quit: { x: 676, y: 544, width: 96 },
} as const;

/** The left board of the waiting room. */
export const HERO = {
  name: line(40, 46, 212),
  feet: { x: 146, y: 250 },
  scale: 2,
  lines: line(40, 266, 212),
  serverCaption: line(46, 350, 200),
  server: box(42, 368, 208, 136),
} as const;

/** The right board of the waiting room, which shows the news or a panel. */
export const PANEL = {
  title: line(306, 46, 452),
  /** All the room below the title, and that above the buttons. */
  whole: box(306, 78, 452, 426),
  body: box(306, 78, 452, 380),
  cancel: { x: 306, y: 469 },
  submit: { x: 630, y: 469 },
} as const;

export const CREATE = {
  name: line(346, 88, 372),
  password: line(346, 144, 372),
  description: line(346, 200, 372),
  levelCaption: line(348, 272, 310),
  level: line(662, 267, 56),
  difficultyCaption: line(348, 314, 200),
  difficulty: line(348, 336, 200),
  difficultyPitch: 26,
} as const;

export const JOIN = {
  name: line(306, 78, 220),
  password: line(538, 78, 220),
  gamesCaption: line(308, 134, 150),
  playersCaption: line(462, 134, 70),
  games: box(306, 152, 220, 306),
  columns: [0, 176],
  infoCaption: line(540, 134, 220),
  info: box(538, 152, 220, 306),
} as const;

export const LADDER = {
  choice: { x: 396, y: 150, width: 272 },
  choicePitch: 52,
  message: line(306, 240, 452),
  rows: box(306, 96, 452, 364),
  captionsTop: 78,
  columns: [0, 40, 204, 298, 340],
} as const;

export const CHAT = {
  log: box(40, 42, 476, 302),
  entry: line(40, 354, 476),
  /** The right board, which shows the channel's users or the list of channels. */
  title: line(566, 44, 196),
  status: line(566, 68, 196),
  users: box(568, 88, 192, 292),
  channels: box(568, 72, 192, 172),
  channelName: line(568, 250, 192),
  refresh: { x: 568, y: 304, width: 192 },
  cancel: { x: 568, y: 345, width: 94 },
  submit: { x: 666, y: 345, width: 94 },
} as const;

/** The shelf with the figures of the channel's users. Within a place, points count from its top left corner. */
export const BAND = {
  back: { x: 36, y: 451, width: 26 },
  forward: { x: 738, y: 451, width: 26 },
  firstPlace: box(66, 426, 167, 84),
  places: 4,
  feet: { x: 28, y: 78 },
  textLeft: 58,
  textTop: 12,
  linePitch: 15,
} as const;
