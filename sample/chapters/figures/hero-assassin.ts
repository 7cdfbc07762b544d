/** The assassin in all motions. */
import { heroFiles } from "../../figures/hero-files.ts";
import { ASSASSIN } from "../../figures/heroes/assassin.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => heroFiles("AI", ASSASSIN);
