/** The skill trees of all classes. */
import type { SampleFile } from "../../files.ts";
import { skillTrees } from "../../interface/skill-tree.ts";
import { uiFile } from "../../ui-file.ts";

export default (): SampleFile[] =>
  skillTrees().map(([letter, frames]) => uiFile(`SPELLS\\skltree_${letter}_back.dc6`, frames));
