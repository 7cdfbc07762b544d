/** What the page and the film decoder's worker tell each other. */
import type { FilmFrame } from "../../../formats/film/film.ts";

/** To the worker: first the film's file, then this for each frame that the page has taken. */
export const TAKEN = "taken";
export type FilmOrder = Blob | typeof TAKEN;

/** First whether the film can be decoded, then its frames, and null behind the last. */
export type FilmAnswer =
  { readonly canDecode: boolean } | { readonly frame: FilmFrame | null } | { readonly error: string };
