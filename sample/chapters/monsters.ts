import { cinderFiles, personFiles } from "../figures/person-files.ts";
import type { Chapter } from "../files.ts";

const monsters: Chapter = () => [...personFiles("HU"), ...cinderFiles()];
export default monsters;
