/** The state of the game's connection, and the messages that came over it. */
import type { Shell } from "../state/shell.ts";

export const connectionProbes = ({ connection, messages }: Shell) => ({
  get realmTransportEvidence() {
    return connection.realmTransport;
  },
  get localRealmEvidence() {
    return connection.realmFlow?.local?.evidence() ?? null;
  },
  get realmChromeError() {
    return connection.realmChromeError;
  },
  get messageLines() {
    return [...messages.messageLines];
  },
  get chatOpen() {
    return messages.chat !== null;
  },
});
