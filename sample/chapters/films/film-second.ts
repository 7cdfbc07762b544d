/** The second film of the game: the name of its publisher. */
import type { SampleFile } from "../../files.ts";
import { publishersFilm } from "../../films/second-film.ts";

export default (): SampleFile[] => [
  { archive: "q9video", path: "data\\local\\video\\Vrelholt640x480.bik", bytes: publishersFilm() },
];
