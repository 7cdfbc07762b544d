/** The ground and the scenery of the field. */
import type { SampleFile } from "../../files.ts";
import { FIELD } from "../../world/field.ts";
import { fieldScenery } from "../../world/field-scenery.ts";
import { floorTiles } from "../../world/ground.ts";
import { FIELD_SOILS } from "../../world/soils.ts";
import { writeDt1 } from "../../writers/dt1.ts";

/**
 * Floor and scenery share a single library, so both lists are spread into one before writeDt1
 * runs. The soils shape only the floor tiles.
 */
export default (): SampleFile[] => [
  { archive: "q9data", path: FIELD.library, bytes: writeDt1([...floorTiles(FIELD, FIELD_SOILS), ...fieldScenery()]) },
];
