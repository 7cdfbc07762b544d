/** The sorceress in all motions. */
import { heroFiles } from "../../figures/hero-files.ts";
import { SORCERESS } from "../../figures/heroes/sorceress.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => heroFiles("SO", SORCERESS);
