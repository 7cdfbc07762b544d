/** Fetches the decoder's machine code, some 30 MB, in a worker: taking it in would hold the page up. */
import address from "@ffmpeg/core/wasm";

self.postMessage(await WebAssembly.compileStreaming(fetch(new URL(address, import.meta.url))));
