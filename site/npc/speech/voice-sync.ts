/** Keeps the recorded voice in step with the line on screen. */
import type { UnitSoundPlayer } from "../../audio/unit-sound-player.ts";
import { npcDialogueVoiceSource } from "./npc-voices.ts";

export type VoicePlayer = Pick<UnitSoundPlayer, "playDialogue" | "stopDialogue" | "whenDialogueDone" | "voices">;

export interface SpokenLine {
  readonly npcId: number;
  readonly stringId: number;
}

export function createVoiceSync() {
  let current: (SpokenLine & { isPlaying: boolean; isHeard: boolean }) | null = null;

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
        current = line && { ...line, isPlaying: false, isHeard: false };
        if (current) void play(player, current);
      }
      if (current && player.voices() === 1) current.isHeard = true;
    },
    /**
     * Without a sound device a voice never ends, so nobody may wait for it. One that was heard goes on: after a lock, a
     * phone's sound takes a moment to come back.
     */
    get isPlaying(): boolean {
      return current?.isPlaying === true && current.isHeard;
    },
  };
}
