/** The worker that unpacks one 7z file. It answers each request with one message. */
import { libarchiveWasm } from "libarchive-wasm";
import wasmAddress from "libarchive-wasm/dist/libarchive.wasm";
import { type ListedFile, openSevenZip, type SevenZipReader } from "./seven-zip-reader.ts";

export type SevenZipRequest =
  | { readonly kind: "list"; readonly file: Blob }
  | { readonly kind: "seek"; readonly index: number }
  | { readonly kind: "read" };

export interface SevenZipResults {
  readonly list: ListedFile[];
  readonly seek: undefined;
  readonly read: Uint8Array<ArrayBuffer>;
}

let reader: SevenZipReader;

async function perform(request: SevenZipRequest) {
  if (request.kind === "seek") return reader.seek(request.index);
  if (request.kind === "read") return reader.read();
  const library = await libarchiveWasm({ locateFile: () => new URL(wasmAddress, import.meta.url).href });
  reader = await openSevenZip(library, request.file);
  return reader.list();
}

self.onmessage = ({ data, ports: [port] }: MessageEvent<SevenZipRequest>) =>
  perform(data).then(
    (result) => port?.postMessage({ result }, result instanceof Uint8Array ? [result.buffer] : []),
    (error) => port?.postMessage({ error: String(error) }),
  );
