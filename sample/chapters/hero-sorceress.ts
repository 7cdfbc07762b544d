import { heroFiles } from "../figures/hero-files.ts";
import type { Chapter } from "../files.ts";

const hero: Chapter = () => heroFiles("SO");
export default hero;
