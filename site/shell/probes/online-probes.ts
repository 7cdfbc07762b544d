/** The screens of online play. */
import type { Shell } from "../state/shell.ts";
import { evidenceOf } from "./front-end-probes.ts";

export function onlineProbes(shell: Shell) {
  const { online } = shell;
  return {
    read: {
      skarConnectingEvidence() {
        const region = shell.connection.realmTransport.server?.region;
        return online.skarConnecting && { region, ...online.skarConnecting.evidence };
      },
      skarLoginEvidence: () => evidenceOf(online.skarLogin),
      skarLobbyEvidence: () => evidenceOf(online.skarLobby),
    },
    skarConnectingClock: (ms: number) => online.skarConnecting?.clock(ms),
    skarLoginClock: (ms: number) => online.skarLogin.object?.pinClock(ms),
    skarLobbyClock: (ms: number) => online.skarLobby.object?.pinClock(ms),
    /** Drops the online connection and returns to the title. */
    leaveRealm: async () => (online.flows ?? (await shell.links.loadOnline())).leaveRealmLogin(shell),
  };
}
