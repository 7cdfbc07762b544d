/** For a speech box that holds its text back until the voice starts. The page's own box scrolls at once. */

export function createNpcSpeechScrollGate() {
  let newest = 0;
  let ready = true;
  return {
    /** Returns the token of a line whose voice is about to start. */
    begin(): number {
      ready = false;
      return ++newest;
    },
    /** The line has no voice, or is over. */
    cancel(): void {
      newest++;
      ready = true;
    },
    get ready(): boolean {
      return ready;
    },
    /** Opens the gate once the playback has settled, unless another line has begun. Rejects as the playback does. */
    async waitForVoice(token: number, playback: Promise<unknown>): Promise<void> {
      try {
        await playback;
      } finally {
        if (token === newest) ready = true;
      }
    },
  };
}
