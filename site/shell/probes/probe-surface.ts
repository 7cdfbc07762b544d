/**
 * The page's surface for its input layers and for scripts: where controls are, what is up, what was
 * drawn. Each value is computed from live state when it is asked.
 */

import type { Shell } from "../state/shell.ts";
import { audioProbes } from "./audio-probes.ts";
import { connectionProbes } from "./connection-probes.ts";
import { creationProbes } from "./creation-probes.ts";
import { frameProbes } from "./frame-probes.ts";
import { frontEndProbes } from "./front-end-probes.ts";
import { gameProbes } from "./game-probes.ts";
import { heroProbes } from "./hero-probes.ts";
import { hudProbes } from "./hud-probes.ts";
import { inputProbes } from "./input-probes.ts";
import { itemProbes } from "./item-probes.ts";
import { joinedProbes } from "./joined-probes.ts";
import { loopProbes } from "./loop-probes.ts";
import { menuProbes } from "./menu-probes.ts";
import { npcProbes } from "./npc-probes.ts";
import { onlineProbes } from "./online-probes.ts";
import { overlayProbes } from "./overlay-probes.ts";
import { panelFlagProbes } from "./panel-flag-probes.ts";
import { pickProbes } from "./pick-probes.ts";
import { saveProbes } from "./save-probes.ts";
import { socialProbes } from "./social-probes.ts";
import { stashPageProbes } from "./stash-page-probes.ts";
import { terrainProbes } from "./terrain-probes.ts";
import { touchProbes } from "./touch-probes.ts";
import { walkProbes } from "./walk-probes.ts";

/** Each part of the page adds its own probes. */
export const createProbeSurface = (shell: Shell) =>
  joined(
    loopProbes(shell),
    gameProbes(shell),
    walkProbes(shell),
    frameProbes(shell),
    hudProbes(shell),
    terrainProbes(shell),
    connectionProbes(shell),
    onlineProbes(shell),
    joinedProbes(shell),
    inputProbes(shell),
    pickProbes(shell),
    touchProbes(shell),
    panelFlagProbes(shell),
    heroProbes(shell),
    menuProbes(shell),
    npcProbes(shell),
    overlayProbes(shell),
    itemProbes(shell),
    stashPageProbes(shell),
    socialProbes(shell),
    frontEndProbes(shell),
    saveProbes(shell),
    creationProbes(shell),
    audioProbes(shell),
  );

export type ProbeSurface = ReturnType<typeof createProbeSurface>;

/** The probes of one part of the page. Those under `read` are read like values, and computed each time. */
interface Part {
  readonly read?: Readonly<Record<string, () => unknown>>;
  /** What assigning to some of these values does. */
  readonly write?: Readonly<Record<string, (value: never) => unknown>>;
}

type Values<Reads> = { readonly [Name in keyof Reads]: Reads[Name] extends () => infer Value ? Value : never };
type Settable<Writes> = {
  [Name in keyof Writes]: Writes[Name] extends (value: infer Value) => unknown ? Value : never;
};
type MembersOf<P> = Omit<P, keyof Part> &
  (P extends { readonly read: infer Reads } ? Values<Reads> : unknown) &
  (P extends { readonly write: infer Writes } ? Settable<Writes> : unknown);
type Joined<Parts extends readonly object[]> = Parts extends readonly [infer First, ...infer Rest extends object[]]
  ? MembersOf<First> & Joined<Rest>
  : unknown;

/** Merges the members of all parts into one object. */
function joined<Parts extends readonly object[]>(...parts: Parts): Joined<Parts> {
  const surface = {};
  for (const { read = {}, write = {}, ...others } of parts as readonly Part[]) {
    Object.assign(surface, others);
    for (const [name, get] of Object.entries(read)) {
      Object.defineProperty(surface, name, { get, configurable: true, enumerable: true });
    }
    for (const [name, set] of Object.entries(write)) Object.defineProperty(surface, name, { set });
  }
  return surface as Joined<Parts>;
}

declare global {
  interface Window {
    __q9Shell?: ProbeSurface;
  }
}
