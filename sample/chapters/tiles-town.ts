/*
 * Builds the town's tile library with crude(), here called without soils, at the path TOWN names.
 */
import type { Chapter } from "../files.ts";
import { crude } from "../world/crude.ts";
import { TOWN } from "../world/town.ts";
import { writeDt1 } from "../writers/dt1.ts";

const tiles: Chapter = () => [{ archive: "q9data", path: TOWN.library, bytes: writeDt1(crude(TOWN)) }];
export default tiles;
