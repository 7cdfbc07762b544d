import type { Chapter } from "../files.ts";
import { crude } from "../world/crude.ts";
import { FIELD } from "../world/field.ts";
import { FIELD_SOILS } from "../world/soils.ts";
import { writeDt1 } from "../writers/dt1.ts";

const tiles: Chapter = () => [{ archive: "q9data", path: FIELD.library, bytes: writeDt1(crude(FIELD, FIELD_SOILS)) }];
export default tiles;
