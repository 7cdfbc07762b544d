/** The icons of the quests of the first two acts. */
import { questFiles } from "../../interface/quest-icons.ts";

export default () => questFiles([1, 2]);
