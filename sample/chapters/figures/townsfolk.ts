/** The people of the towns. */
import { personFiles } from "../../figures/person-files.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => (["ME", "SM", "WA", "CP", "GA", "SC", "CA", "FE"] as const).flatMap(personFiles);
