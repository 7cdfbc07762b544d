/** The second film of the game: the name of its publisher. */
import type { Chapter } from "../files.ts";
import { publishersFilm } from "../film/publisher.ts";

const film: Chapter = () => [
  { archive: "q9video", path: "data\\local\\video\\Vrelholt640x480.bik", bytes: publishersFilm() },
];

export default film;
