/**
 * Exports that the real engine has and the stand-in doesn't need, because the page has a way of its own without them.
 * The tests play the game with both. Where the engine's rule is the same as the page's, the page's function answers.
 */
import type { Family } from "../../exports/exports.ts";
import { actionExports } from "./actions.ts";
import { controlExports } from "./controls.ts";
import { decoderExports } from "./decoders.ts";
import { gameExports } from "./game.ts";
import { peopleExports } from "./people.ts";
import { screenExports } from "./screen.ts";
import { soundExports } from "./sounds.ts";

export const FULLER_FAMILIES: readonly Family[] = [
  actionExports,
  controlExports,
  decoderExports,
  gameExports,
  peopleExports,
  screenExports,
  soundExports,
];
