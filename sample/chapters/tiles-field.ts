/*
 * Builds the field's tile library as one DT1: floor tiles made with its soils come first, the
 * scenery follows, and FIELD names the path.
 */
import type { Chapter } from "../files.ts";
import { FIELD } from "../world/field.ts";
import { fieldScenery } from "../world/field-scenery.ts";
import { floorTiles } from "../world/ground.ts";
import { FIELD_SOILS } from "../world/soils.ts";
import { writeDt1 } from "../writers/dt1.ts";

const tiles: Chapter = () => [
  { archive: "q9data", path: FIELD.library, bytes: writeDt1([...floorTiles(FIELD, FIELD_SOILS), ...fieldScenery()]) },
];
export default tiles;
