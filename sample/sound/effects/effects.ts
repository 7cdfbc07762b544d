/** What the modules of this folder give: sounds by their file below the folder of effects, without the ending. */
import type { Sound } from "../signal.ts";

export type Effects = Readonly<Record<string, () => Sound>>;
