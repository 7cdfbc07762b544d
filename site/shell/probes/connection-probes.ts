/** The state of the game's connection, and the messages that came over it. */
import type { Shell } from "../state/shell.ts";

export const connectionProbes = ({ connection, messages }: Shell) => ({
  read: {
    realmTransportEvidence: () => connection.realmTransport,
    localRealmEvidence: () => connection.realmFlow?.local?.evidence() ?? null,
    realmChromeError: () => connection.realmChromeError,
    messageLines: () => [...messages.messageLines],
    chatOpen: () => messages.chat !== null,
  },
});
