/** The film that opens the game: its maker's sign. */
import type { Chapter } from "../files.ts";
import { makersFilm } from "../film/maker.ts";

const film: Chapter = () => [
  { archive: "q9video", path: "data\\local\\video\\New_Vrel640x480.bik", bytes: makersFilm() },
];

export default film;
