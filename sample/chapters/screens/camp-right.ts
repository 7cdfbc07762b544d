/** The heroes right of the camp fire. */
import type { SampleFile } from "../../files.ts";
import { campHero } from "../../screens/camp-heroes.ts";

export default function camp(): SampleFile[] {
  return ["sorceress", "druid"].flatMap(campHero);
}
