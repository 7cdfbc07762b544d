/** The necromancer in all motions. */
import { heroFiles } from "../../figures/hero-files.ts";
import { NECROMANCER } from "../../figures/heroes/necromancer.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => heroFiles("NE", NECROMANCER);
