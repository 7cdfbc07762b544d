/** Fetches the decoder's machine code, some 30 MB. A module of its own, since only the page's build can place that file. */
import address from "@ffmpeg/core/wasm";

export const fetchFilmCore = (): Promise<WebAssembly.Module> =>
  WebAssembly.compileStreaming(fetch(new URL(address, import.meta.url)));
