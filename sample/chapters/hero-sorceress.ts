import { heroFiles } from "../figures/hero-files.ts";
import { SORCERESS } from "../figures/heroes/sorceress.ts";
import type { Chapter } from "../files.ts";

const hero: Chapter = () => heroFiles("SO", SORCERESS);
export default hero;
