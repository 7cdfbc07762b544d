/** The ground and the scenery of the second act's town. */
import type { SampleFile } from "../../files.ts";
import { floorTiles } from "../../world/ground.ts";
import { HAVEN } from "../../world/haven.ts";
import { havenScenery } from "../../world/haven-scenery.ts";
import { HAVEN_SOILS } from "../../world/soils.ts";
import { writeDt1 } from "../../writers/dt1.ts";

export default (): SampleFile[] => [
  { archive: "q9data", path: HAVEN.library, bytes: writeDt1([...floorTiles(HAVEN, HAVEN_SOILS), ...havenScenery()]) },
];
