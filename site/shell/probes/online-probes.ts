/** The screens of online play. */
import type { Shell } from "../state/shell.ts";
import { evidenceOf } from "./front-end-probes.ts";

export function onlineProbes(shell: Shell) {
  const { online } = shell;
  return {
    get skarConnectingEvidence() {
      const attempt = online.skarConnecting;
      return attempt && { region: attempt.server.region, ...attempt.popup.evidence };
    },
    get skarLoginEvidence() {
      return evidenceOf(online.skarLogin);
    },
    get skarLobbyEvidence() {
      return evidenceOf(online.skarLobby);
    },
    skarConnectingClock: (ms: number) => online.skarConnecting?.popup.clock(ms),
    skarLoginClock: (ms: number) => online.skarLogin.object?.pinClock(ms),
    skarLobbyClock: (ms: number) => online.skarLobby.object?.pinClock(ms),
    /** Drops the online connection and returns to the title. */
    leaveRealm: async () => (online.flows ?? (await shell.links.loadOnline())).leaveRealmLogin(shell),
  };
}
