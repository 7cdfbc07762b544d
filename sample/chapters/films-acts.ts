/** The films between the acts of the base game. */
import type { Chapter } from "../files.ts";
import { ACT_JOURNEYS, journeyFilm } from "../film/journeys.ts";

const films: Chapter = () =>
  Object.entries(ACT_JOURNEYS).map(([name, journey]) => ({
    archive: "q9video",
    path: `data\\local\\video\\Eng\\${name}.bik`,
    bytes: journeyFilm(journey),
  }));

export default films;
