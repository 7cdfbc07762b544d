/** The icons of the quests of the last three acts, and the held ones of all that are done. */
import { questFiles, toldIcons } from "../../interface/quest-icons.ts";
import { uiFile } from "../../ui-file.ts";

export default () => [...questFiles([3, 4, 5]), uiFile("MENU\\questdone.dc6", toldIcons())];
