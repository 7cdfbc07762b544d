/** The details of a game that is picked in the lobby's list: the realm's reply, and the text that shows it. */
import { GAME_INFO_SLOTS, REALM_REPLIES } from "../../engine/packets/realm-messages.ts";
import { CLASS_NAMES, MAX_PLAYERS, TEXT_COLOUR } from "../../engine/values.ts";

const MAX_LEVEL = 99;

export interface GameInfo {
  readonly description: string;
  /** Seconds since the game was created. */
  readonly uptime: number;
  readonly level: number;
  /** 100 or more: any level may join. */
  readonly levelDifference: number;
  readonly maxPlayers: number;
  readonly characters: readonly { readonly name: string; readonly charClass: number; readonly level: number }[];
}

export interface McpGameInfoReply extends GameInfo {
  readonly requestId: number;
  readonly status: number;
  /** The number of characters, as the realm sent it. */
  readonly count: number;
}

export interface GameInfoRow {
  readonly text: string;
  readonly colour: number;
}

/** Null when the body ends before the description does. */
export function parseMcpGameInfoReply(body: Uint8Array): McpGameInfoReply | null {
  const { gameInfo, name } = REALM_REPLIES;
  const reply = gameInfo.read(body);
  if (!reply) return null;
  const { classes, levels, ...info } = reply;
  const names = name.readList(
    body.subarray(body.indexOf(0, gameInfo.headSize) + 1),
    Math.min(info.count, GAME_INFO_SLOTS),
  );
  return {
    ...info,
    characters: names.map(({ name }, slot) => ({ name, charClass: classes[slot]!, level: levels[slot]! })),
  };
}

const gold = (text: string): GameInfoRow => ({ text, colour: TEXT_COLOUR.gold });

export function gameInfoRows(info: GameInfo): GameInfoRow[] {
  const { description, uptime, maxPlayers, characters } = info;
  const summary = [
    ...(description ? [description, ""] : []),
    `Elapsed Time: ${clockText(uptime)}`,
    ...levelRange(info),
    ...(maxPlayers > 0 && maxPlayers < MAX_PLAYERS ? [`Up to ${maxPlayers} Players`] : []),
    "",
  ];
  const players = characters
    .filter(({ name }) => name !== "")
    .flatMap(({ name, level, charClass }) => [
      gold(name),
      { text: `Level ${level} ${CLASS_NAMES[charClass] ?? ""}`.trimEnd(), colour: TEXT_COLOUR.grey },
    ]);
  return [...summary.map(gold), ...players];
}

/** The page doesn't call it: it draws the coloured rows. */
export const gameInfoLines = (info: GameInfo): string[] => gameInfoRows(info).map(({ text }) => text);

function clockText(seconds: number): string {
  const twoDigits = (value: number) => String(Math.floor(value) % 60).padStart(2, "0");
  return `${Math.floor(seconds / 3600)}:${twoDigits(seconds / 60)}:${twoDigits(seconds)}`;
}

function levelRange({ level, levelDifference }: GameInfo): string[] {
  if (levelDifference > MAX_LEVEL) return [];
  if (levelDifference === 0) return [`Level ${level}`];
  return [`Level ${Math.max(1, level - levelDifference)} to ${Math.min(MAX_LEVEL, level + levelDifference)}`];
}
