/** The signs of the automap, large and small. */
import type { SampleFile } from "../../files.ts";
import { largeSigns, smallSigns } from "../../interface/automap.ts";
import { harbour } from "../../interface/automap-harbour.ts";
import { uiFile } from "../../ui-file.ts";

export default (): SampleFile[] => [
  uiFile("automap\\maximap.dc6", largeSigns()),
  uiFile("automap\\maximaps.dc6", smallSigns()),
  uiFile("automap\\act2map.dc6", harbour(1)),
  uiFile("automap\\act2maps.dc6", harbour(0.5)),
];
