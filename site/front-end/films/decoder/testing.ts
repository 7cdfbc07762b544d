/** Opens films in tests as the decoder's worker does in the page. */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { FilmReader } from "./film-reader.ts";

/** Bytes that answer as a `Blob` does, where the converter can read them without waiting. */
interface Part {
  readonly bytes: Uint8Array;
  readonly size: number;
  slice(from: number, to: number): Part;
}
const part = (bytes: Uint8Array): Part => ({
  bytes,
  size: bytes.length,
  slice: (from, to) => part(bytes.subarray(from, to)),
});

class FileReaderSync {
  readAsArrayBuffer = ({ bytes }: Part) => bytes.slice().buffer;
}
// The converter believes that it runs in a worker.
Object.assign(globalThis, { self: globalThis, location: { href: "http://localhost/" }, FileReaderSync });

export const loadFilmCore = () =>
  new WebAssembly.Module(readFileSync(createRequire(import.meta.url).resolve("@ffmpeg/core/wasm")));

export async function openFilm(core: WebAssembly.Module, film: Uint8Array): Promise<FilmReader> {
  const { createFilmReader } = await import("./film-reader.ts");
  return createFilmReader(core, part(film) as unknown as Blob);
}
