/*
 * Builds the crypt's tile library by passing the map and its soils through crude(), then writes it
 * to the path that CRYPT names.
 */
import type { Chapter } from "../files.ts";
import { crude } from "../world/crude.ts";
import { CRYPT } from "../world/crypt.ts";
import { CRYPT_SOILS } from "../world/soils.ts";
import { writeDt1 } from "../writers/dt1.ts";

const tiles: Chapter = () => [{ archive: "q9data", path: CRYPT.library, bytes: writeDt1(crude(CRYPT, CRYPT_SOILS)) }];
export default tiles;
