/** The frame around the panels at the sides of the game. */
import type { SampleFile } from "../../files.ts";
import { borderFrame } from "../../interface/frame.ts";
import { uiFile } from "../../ui-file.ts";

export default (): SampleFile[] => [uiFile("PANEL\\800BorderFrame.dc6", borderFrame())];
