/** The people of the towns, and the guards who can be hired. */
import { personFiles } from "../../figures/person-files.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] =>
  (["ME", "SM", "WA", "CP", "GA", "SC", "CA", "FE", "GU"] as const).flatMap(personFiles);
