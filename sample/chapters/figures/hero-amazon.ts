/** The amazon in all motions. */
import { heroFiles } from "../../figures/hero-files.ts";
import { AMAZON } from "../../figures/heroes/amazon.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => heroFiles("AM", AMAZON);
