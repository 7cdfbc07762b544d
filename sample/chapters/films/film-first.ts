/** The film that opens the game: its maker's sign. */
import type { SampleFile } from "../../files.ts";
import { makersFilm } from "../../films/first-film.ts";

export default (): SampleFile[] => [
  { archive: "q9video", path: "data\\local\\video\\New_Vrel640x480.bik", bytes: makersFilm() },
];
