/** The films before and behind the expansion's act. */
import type { SampleFile } from "../../files.ts";
import { EXPANSION_JOURNEYS, journeyFilm } from "../../films/journeys.ts";

export default (): SampleFile[] =>
  Object.entries(EXPANSION_JOURNEYS).map(([name, journey]) => ({
    archive: "q9xvideo",
    path: `data\\local\\video\\Eng\\${name}.bik`,
    bytes: journeyFilm(journey),
  }));
