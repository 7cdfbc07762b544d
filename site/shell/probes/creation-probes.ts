/** Character creation, for scripts and for the layers that type a name without a keyboard. */
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import { evidenceOf } from "./front-end-probes.ts";

export function creationProbes(shell: Shell) {
  const { frontEnd, audio } = shell;
  const { charCreate } = frontEnd;
  return {
    read: {
      charCreateEvidence: () => evidenceOf(charCreate),
      charCreateSoundEvidence: () => ({
        events: [],
        decoded: [],
        state: "unavailable",
        ...evidenceOf(audio.classSounds),
      }),
      clientSaveFlags() {
        const engineKnows = engineIsReady(shell) && engineOf(shell).has("q9_session_client_flags");
        return frontEnd.lastClientSaveFlags ?? (engineKnows ? engineOf(shell).call("q9_session_client_flags") : null);
      },
      createTick: () => charCreate.object?.tick ?? 0,
    },
    write: {
      createTick(tick: number) {
        if (charCreate.object) charCreate.object.tick = tick;
      },
    },
    chooseClass: (key: string) => charCreate.object?.chooseByKey(key) ?? -1,
    setCharacterName: (value: string) => charCreate.object?.setName(String(value)) ?? null,
    submitCharacter: () => charCreate.object?.submit(),
  };
}
