import { heroFiles } from "../figures/hero-files.ts";
import { AMAZON } from "../figures/heroes/amazon.ts";
import type { Chapter } from "../files.ts";

const hero: Chapter = () => heroFiles("AM", AMAZON);
export default hero;
