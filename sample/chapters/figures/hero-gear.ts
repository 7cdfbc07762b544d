/** What heroes wear and hold, and the layouts of all their motions. */
import { heroGear } from "../../figures/hero-files.ts";
import type { SampleFile } from "../../files.ts";

export default (): SampleFile[] => heroGear();
