/**
 * What the page asks about the current game. The answers differ while an act loads, and between the loss of a connection
 * and the way back to the lobby, so ask for what is meant.
 */
import { realmAreaLevel } from "../../joined/area-audio.ts";
import type { Shell } from "./shell.ts";

/** Whether a game is joined and its connection is up: requests reach its server. */
export const isConnected = ({ connection }: Shell): boolean => connection.realmTransport.state === "session-open";

/** Whether the world on screen is the one that the packets of a joined game have built. It outlasts the connection. */
export const sceneIsShown = ({ joined }: Shell): boolean => joined.realmSceneActive;

/** Whether the player is in a joined game: also while an act loads, and after its connection was lost. */
export const isInGame = ({ connection }: Shell): boolean => connection.realmFlow?.q9gsLife !== undefined;

/** Whether the joined game's server runs in this page, from the join's beginning to the release. */
export const runsHere = ({ connection }: Shell): boolean => connection.realmFlow?.local !== undefined;

/** Whether the joined game's server is elsewhere, and keeps the hero. */
export const isOnline = (shell: Shell): boolean => shell.connection.realmFlow !== null && !runsHere(shell);

/**
 * The level that the hero of a joined game is in. While he travels it is his last one, until his new room has come: the
 * room revealed last may be a neighbour's.
 */
export const heroLevel = ({ joined: { realmPlayerView, joinedSnapshot, realmWorldView } }: Shell): number =>
  realmAreaLevel(realmPlayerView, joinedSnapshot ? { mapLevel: joinedSnapshot.level } : realmWorldView);

/** The clock of the world on screen, 25 a second: client frames since the join, or the ticks of a game not joined. */
export const gameTick = (shell: Shell): number =>
  sceneIsShown(shell) ? shell.joined.realmAnimationFrame : shell.loop.engineTicks;
