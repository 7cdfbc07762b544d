/** The guards who can be hired. */
import { personFiles } from "../../figures/person-files.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => personFiles("GU");
