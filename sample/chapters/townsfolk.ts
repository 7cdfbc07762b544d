/*
 * Gathers the files of four people into one flat list.
 */
import { personFiles } from "../figures/person-files.ts";
import type { Chapter } from "../files.ts";

const townsfolk: Chapter = () => (["ME", "SM", "WA", "CP"] as const).flatMap(personFiles);
export default townsfolk;
