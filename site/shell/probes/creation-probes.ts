/** Character creation, for scripts and for the layers that type a name without a keyboard. */
import { engineOf, type Shell } from "../state/shell.ts";
import { evidenceOf } from "./front-end-probes.ts";

export function creationProbes(shell: Shell) {
  const { frontEnd, audio } = shell;
  const { charCreate } = frontEnd;
  return {
    chooseClass: (key: string) => charCreate.object?.chooseByKey(key),
    setCharacterName: (value: string) => charCreate.object?.setName(String(value)),
    submitCharacter: () => charCreate.object?.submit(),
    get createTick() {
      return charCreate.object?.tick ?? 0;
    },
    set createTick(tick: number) {
      if (charCreate.object) charCreate.object.tick = tick;
    },
    get charCreateEvidence() {
      return evidenceOf(charCreate);
    },
    get charCreateSoundEvidence() {
      return evidenceOf(audio.classSounds);
    },
    get clientSaveFlags() {
      return frontEnd.lastClientSaveFlags ?? engineOf(shell).call("q9_session_client_flags");
    },
  };
}
