/** What the people of the town sound like when they speak. */
import type { SampleFile } from "../../files.ts";
import { ended, voiced } from "../../sound/mastering.ts";
import { speech } from "../../sound/speech.ts";
import { SPEAKERS, SPOKEN_LINES } from "../../texts/speech.ts";
import { writeWav } from "../../writers/wav.ts";

export default (): SampleFile[] =>
  SPOKEN_LINES.map(({ name, speaker, text }, i) => ({
    // The last line came with the expansion.
    archive: i === SPOKEN_LINES.length - 1 ? "q9xtalk" : "q9speech",
    path: `data\\local\\sfx\\npc\\${name}.wav`,
    bytes: writeWav(ended(voiced(speech(text, SPEAKERS[speaker], i + 1)))),
  }));
