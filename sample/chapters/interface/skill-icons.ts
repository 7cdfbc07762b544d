/** The icons of all skills. */
import type { SampleFile } from "../../files.ts";
import { SKILL_SHEETS, skillSheet } from "../../interface/skill-icons.ts";
import { uiFile } from "../../ui-file.ts";

export default (): SampleFile[] =>
  Object.entries(SKILL_SHEETS).map(([name, icons]) => uiFile(`SPELLS\\${name}.dc6`, skillSheet(icons)));
