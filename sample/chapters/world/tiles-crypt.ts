/** The ground and the scenery of the crypt. */
import type { SampleFile } from "../../files.ts";
import { CRYPT } from "../../world/crypt.ts";
import { cryptScenery } from "../../world/crypt-scenery.ts";
import { floorTiles } from "../../world/ground.ts";
import { CRYPT_SOILS } from "../../world/soils.ts";
import { writeDt1 } from "../../writers/dt1.ts";

/**
 * Joins the crypt's floor tiles and scenery into one DT1, floors first. The path is CRYPT.library,
 * so the map's definition decides where the tiles go.
 */
export default (): SampleFile[] => [
  { archive: "q9data", path: CRYPT.library, bytes: writeDt1([...floorTiles(CRYPT, CRYPT_SOILS), ...cryptScenery()]) },
];
