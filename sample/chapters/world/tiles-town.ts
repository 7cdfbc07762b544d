/** The ground and the scenery of the town. */
import type { SampleFile } from "../../files.ts";
import { floorTiles } from "../../world/ground.ts";
import { TOWN_SOILS } from "../../world/soils.ts";
import { TOWN } from "../../world/town.ts";
import { townScenery } from "../../world/town-scenery.ts";
import { writeDt1 } from "../../writers/dt1.ts";

/**
 * One DT1 holds the town's floor tiles, made with TOWN_SOILS, and after them its scenery.
 * Splitting them would need a second path beside TOWN.library.
 */
export default (): SampleFile[] => [
  {
    archive: "q9data",
    path: TOWN.library,
    bytes: writeDt1([...floorTiles(TOWN, TOWN_SOILS), ...townScenery()]),
  },
];
