/** The names and texts that the service shows to players. */

export const REALM = Object.freeze({ title: "Local", description: "The realm of this machine" });

/** A bot for anyone who tries the service alone, and the game in which he waits. */
export const COMPANION = "Marrec";
export const COMPANION_GAME = "Camp";

export const isReservedName = (name: string): boolean => name.toLowerCase() === COMPANION.toLowerCase();

/** The listed channels; players arrive in the first. Joining any other name opens that channel. */
export const CHANNELS = ["Town Square", "Trade", "Hardcore"] as const;

export const MESSAGE_OF_THE_DAY = `${COMPANION} waits in the game "${COMPANION_GAME}" to trade or form a party.`;
/** In its place while heroes can't be saved. */
export const NOT_SAVED =
  "Heroes can't be saved now, as this server can't write to its disk. Tell whoever runs it: if it stops, what you have just played is lost.";

export const NEWS = Object.freeze({
  ts: Date.UTC(2026, 0, 1) / 1000,
  text: "Welcome to the local realm. Open a second browser window to play with a friend.",
});

export const TERMS_FILE = "tos-unicode_USA.txt";
export const TERMS = [
  "This is a small service for trying out online play.",
  "Your account and your heroes are stored on the machine that runs it. Chat is not stored, and no e-mail is sent.",
  "The game's logon protects a password only weakly. Do not use one that you use anywhere else.",
].join("\r\n\r\n");
