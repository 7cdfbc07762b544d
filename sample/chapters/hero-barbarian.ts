import { heroFiles } from "../figures/hero-files.ts";
import { BARBARIAN } from "../figures/heroes/barbarian.ts";
import type { Chapter } from "../files.ts";

const hero: Chapter = () => heroFiles("BA", BARBARIAN);
export default hero;
