/** Downloads and compiles the decoder's WebAssembly, some 30 MB, in a worker so that the page stays responsive. */
import address from "@ffmpeg/core/wasm";
import { watchProgress } from "../../../lib/download-progress.ts";
import type { CoreMessage } from "./film-frame.ts";

const send = (message: CoreMessage) => self.postMessage(message);

const response = await fetch(new URL(address, import.meta.url));
void watchProgress(response, (received) => send({ received }));
send({ core: await WebAssembly.compileStreaming(response) });
