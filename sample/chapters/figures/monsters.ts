/** Husks and cinders. */
import { cinderFiles, personFiles } from "../../figures/person-files.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => [...personFiles("HU"), ...cinderFiles()];
