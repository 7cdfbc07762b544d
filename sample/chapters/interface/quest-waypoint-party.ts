/** Quest log, waypoints and party. */
import type { SampleFile } from "../../files.ts";
import { party, quests, waypoints } from "../../interface/quest-waypoint-party.ts";
import { uiFile } from "../../ui-file.ts";

export default (): SampleFile[] => [
  uiFile("MENU\\questbackground.dc6", quests()),
  uiFile("MENU\\waygatebackground.dc6", waypoints()),
  uiFile("MENU\\party.dc6", party()),
];
