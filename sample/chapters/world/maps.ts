/** The maps of all levels. */
import type { SampleFile } from "../../files.ts";
import { CRYPT } from "../../world/crypt.ts";
import { FIELD } from "../../world/field.ts";
import { HAVEN } from "../../world/haven.ts";
import { layOut } from "../../world/lay-out.ts";
import { TOWN } from "../../world/town.ts";
import { writeDs1 } from "../../writers/ds1.ts";

/**
 * Lays out and encodes the maps one by one; the path comes from the map itself. A further level
 * needs an entry in this list to be written here.
 */
export default (): SampleFile[] =>
  [TOWN, FIELD, CRYPT, HAVEN].map((map) => ({ archive: "q9data", path: map.path, bytes: writeDs1(layOut(map)) }));
