/** The people of the town, and the captain who can be hired. */
import { personFiles } from "../../figures/person-files.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => (["ME", "SM", "WA", "CP"] as const).flatMap(personFiles);
