/** The films before and behind the expansion's act. */
import type { Chapter } from "../files.ts";
import { EXPANSION_JOURNEYS, journeyFilm } from "../film/journeys.ts";

const films: Chapter = () =>
  Object.entries(EXPANSION_JOURNEYS).map(([name, journey]) => ({
    archive: "q9xvideo",
    path: `data\\local\\video\\Eng\\${name}.bik`,
    bytes: journeyFilm(journey),
  }));

export default films;
