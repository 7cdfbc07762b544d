/** The films between the acts of the base game. */
import type { SampleFile } from "../../files.ts";
import { ACT_JOURNEYS, journeyFilm } from "../../films/journeys.ts";

export default (): SampleFile[] =>
  Object.entries(ACT_JOURNEYS).map(([name, journey]) => ({
    archive: "q9video",
    path: `data\\local\\video\\Eng\\${name}.bik`,
    bytes: journeyFilm(journey),
  }));
