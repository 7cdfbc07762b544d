/** The songs of the title and of the three places. */
import type { SampleFile } from "../../files.ts";
import { cryptSong, fieldSong, titleSong, townSong } from "../../sound/songs.ts";
import { writeWav } from "../../writers/wav.ts";

/**
 * Makes and encodes the songs while the list is built, so one call does all the work. The crypt's
 * song goes to q9xmusic, the others to q9music.
 */
export default (): SampleFile[] => [
  { archive: "q9music", path: "data\\global\\music\\introedit.wav", bytes: writeWav(titleSong()) },
  { archive: "q9music", path: "data\\global\\music\\town.wav", bytes: writeWav(townSong()) },
  { archive: "q9music", path: "data\\global\\music\\field.wav", bytes: writeWav(fieldSong()) },
  { archive: "q9xmusic", path: "data\\global\\music\\crypt.wav", bytes: writeWav(cryptSong()) },
];
