/** The druid in all motions. */
import { heroFiles } from "../../figures/hero-files.ts";
import { DRUID } from "../../figures/heroes/druid.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => heroFiles("DZ", DRUID);
