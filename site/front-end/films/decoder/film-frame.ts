/** What the page and the film decoder's worker tell each other. */
import type { FilmFrame } from "../../../formats/film/film.ts";

/** To the worker: for each frame that the page has taken. */
export const TAKEN = "taken";
/** First the size of the film's file, then its next bytes whenever the worker has asked for them. */
export type FilmOrder = { readonly size: number } | Uint8Array<ArrayBuffer> | typeof TAKEN;

/** From the worker: it can't go on without the film's next bytes. */
export const MORE = "more";
/** First whether the film can be decoded, then its frames, and null behind the last. */
export type FilmAnswer =
  { readonly canDecode: boolean } | { readonly frame: FilmFrame | null } | { readonly error: string };
