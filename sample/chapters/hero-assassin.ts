import { heroFiles } from "../figures/hero-files.ts";
import { ASSASSIN } from "../figures/heroes/assassin.ts";
import type { Chapter } from "../files.ts";

const hero: Chapter = () => heroFiles("AI", ASSASSIN);
export default hero;
