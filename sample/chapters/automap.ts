/** The signs of the automap, large and small. */
import type { SampleFile } from "../files.ts";
import { largeSigns, smallSigns } from "../interface/automap.ts";
import { uiFile } from "../interface/ui-file.ts";

export default (): SampleFile[] => [
  uiFile("automap\\maximap.dc6", largeSigns()),
  uiFile("automap\\maximaps.dc6", smallSigns()),
];
