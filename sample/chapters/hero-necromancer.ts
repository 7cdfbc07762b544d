import { heroFiles } from "../figures/hero-files.ts";
import { NECROMANCER } from "../figures/heroes/necromancer.ts";
import type { Chapter } from "../files.ts";

const hero: Chapter = () => heroFiles("NE", NECROMANCER);
export default hero;
