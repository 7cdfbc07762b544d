/** The paladin in all motions. */
import { heroFiles } from "../../figures/hero-files.ts";
import { PALADIN } from "../../figures/heroes/paladin.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => heroFiles("PA", PALADIN);
