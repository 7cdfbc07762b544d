/** The barbarian in all motions. */
import { heroFiles } from "../../figures/hero-files.ts";
import { BARBARIAN } from "../../figures/heroes/barbarian.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => heroFiles("BA", BARBARIAN);
