import { heroGear } from "../figures/hero-files.ts";
import type { Chapter } from "../files.ts";

const gear: Chapter = () => heroGear();
export default gear;
