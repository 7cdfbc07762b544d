/** Keeps the recorded voice in step with the line on screen. */
import type { UnitSoundPlayer } from "../../audio/unit-sound-player.ts";
import { npcDialogueVoiceSource } from "./npc-voices.ts";

export type VoicePlayer = Pick<UnitSoundPlayer, "playDialogue" | "stopDialogue" | "whenDialogueDone" | "voices">;

export interface SpokenLine {
  readonly npcId: number;
  readonly stringId: number;
}

export function createVoiceSync() {
  let current: (SpokenLine & { readonly player: VoicePlayer; isPlaying: boolean }) | null = null;

  async function play(line: NonNullable<typeof current>): Promise<void> {
    const { player } = line;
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
      if (line?.npcId === current?.npcId && line?.stringId === current?.stringId) return;
      player.stopDialogue();
      current = line && { ...line, player, isPlaying: false };
      if (current) void play(current);
    },
    /** Without a sound device a voice never ends, so nobody may wait for it. */
    get isPlaying(): boolean {
      return current?.isPlaying === true && current.player.voices() === 1;
    },
  };
}
