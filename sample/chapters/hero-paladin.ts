import { heroFiles } from "../figures/hero-files.ts";
import { PALADIN } from "../figures/heroes/paladin.ts";
import type { Chapter } from "../files.ts";

const hero: Chapter = () => heroFiles("PA", PALADIN);
export default hero;
