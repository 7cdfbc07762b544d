import { heroFiles } from "../figures/hero-files.ts";
import { DRUID } from "../figures/heroes/druid.ts";
import type { Chapter } from "../files.ts";

const hero: Chapter = () => heroFiles("DZ", DRUID);
export default hero;
