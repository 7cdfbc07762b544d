/** The panels of the hero and his hireling. */
import type { SampleFile } from "../../files.ts";
import { character, hireling, inventory } from "../../interface/hero-panels.ts";
import { uiFile } from "../../ui-file.ts";

export default (): SampleFile[] => [
  uiFile("PANEL\\invchar6.DC6", [...character(), ...inventory()]),
  uiFile("PANEL\\NPCInv.dc6", hireling()),
];
