/** What the lobby's help panel says. */
import { TEXT_COLOUR } from "../../../engine/values.ts";
import type { ChatLine } from "../../../online/chat/chat-events.ts";

const TOPICS: Readonly<Record<string, readonly string[]>> = {
  Games: [
    "CREATE opens a new game. With a password, only those who know it can join.",
    "JOIN lists the open games. Click one to see who is in it, or type the name of a friend's game.",
  ],
  Chat: [
    "ENTER CHAT takes you to a channel. Type a line and press Enter to say it to everyone there.",
    "CHANNEL moves you to another channel.",
  ],
  Commands: [
    "/w name text: whisper to one user",
    "/r text: answer the last whisper",
    "/me text: act something out",
    "/q9notify: show or hide who enters and leaves",
  ],
  Ladder: ["LADDER ranks the realm's characters by experience."],
};

export const HELP_LINES: readonly ChatLine[] = Object.entries(TOPICS).flatMap(([topic, lines]) => [
  { text: topic, colour: TEXT_COLOUR.gold },
  ...[...lines, ""].map((text) => ({ text, colour: TEXT_COLOUR.white })),
]);
