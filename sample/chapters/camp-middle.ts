/** The heroes on this side of the camp fire. */
import type { SampleFile } from "../files.ts";
import { campHero } from "../screens/camp-heroes.ts";

export default function camp(): SampleFile[] {
  return ["necromancer", "barbarian", "paladin"].flatMap(campHero);
}
