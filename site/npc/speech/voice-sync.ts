/** Keeps the recorded voice in step with the line on screen. */
import type { UnitSoundPlayer } from "../../audio/unit-sound-player.ts";
import { npcDialogueVoiceSource } from "./npc-voices.ts";

export type VoicePlayer = Pick<UnitSoundPlayer, "playDialogue" | "stopDialogue" | "whenDialogueDone" | "voices">;

export interface SpokenLine {
  readonly npcId: number;
  readonly stringId: number;
}

/** In frames. After a lock, a phone's sound takes a moment to come back; that of a device that is gone never does. */
const LONGEST_SILENCE = 300;

export function createVoiceSync() {
  /** `silence`: for how many frames no sound could be heard. */
  let current: (SpokenLine & { isPlaying: boolean; silence: number }) | null = null;

  async function play(player: VoicePlayer, line: NonNullable<typeof current>): Promise<void> {
    const source = npcDialogueVoiceSource(line.stringId);
    if (!source) return;
    try {
      line.isPlaying = (await player.playDialogue(source.handle, source.file)).started;
      await player.whenDialogueDone();
    } catch (error) {
      if (line === current) console.warn("NPC voice", source.handle ?? source.file, error);
    }
    line.isPlaying = false;
  }

  return {
    /** Called on every frame with the line that should be heard, or null. A line is started once. */
    sync(player: VoicePlayer, line: SpokenLine | null): void {
      if (line?.npcId !== current?.npcId || line?.stringId !== current?.stringId) {
        player.stopDialogue();
        current = line && { ...line, isPlaying: false, silence: LONGEST_SILENCE };
        if (current) void play(player, current);
      }
      if (current) current.silence = player.voices() === 1 ? 0 : current.silence + 1;
    },
    /** Without a sound device a voice never ends, so nobody may wait for it. */
    get isPlaying(): boolean {
      return current?.isPlaying === true && current.silence < LONGEST_SILENCE;
    },
  };
}
