/** A server between the browser and the page's own one, as far away as a host on the internet. */
import { createServer, type IncomingMessage, request, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { PassThrough } from "node:stream";
import { createGzip } from "node:zlib";

const ROUND_TRIP_MS = 40;
const PIECE_BYTES = 16 * 1024;
/** Hosts compress these; an archive must come as it is. */
const COMPRESSED = /^(text|application\/(json|wasm|manifest))/;

const until = (time: number) => new Promise((resolve) => setTimeout(resolve, time - performance.now()));

/**
 * Serves what `address` has over a line of so many megabits a second, which all connections share. `files` take the
 * place of the server's own, by path.
 */
export async function startSlowLine(address: string, megabits: number, files: ReadonlyMap<string, Blob> = new Map()) {
  const bytesPerMs = (megabits * 1e6) / 8 / 1000;
  let sentBytes = 0;
  let freeAt = 0;

  async function send(body: AsyncIterable<Uint8Array>, answer: ServerResponse): Promise<void> {
    for await (const bytes of body) {
      for (let at = 0; at < bytes.length && !answer.destroyed; at += PIECE_BYTES) {
        const piece = bytes.subarray(at, at + PIECE_BYTES);
        freeAt = Math.max(freeAt, performance.now()) + piece.length / bytesPerMs;
        // A timer takes a millisecond or more, in which a fast line sends many pieces.
        if (freeAt > performance.now() + 1) await until(freeAt);
        sentBytes += piece.length;
        answer.write(piece);
      }
      if (answer.destroyed) return;
    }
    answer.end();
  }

  async function sendFile(file: Blob, { method, headers }: IncomingMessage, answer: ServerResponse): Promise<void> {
    const [, from, to] = /^bytes=(\d+)-(\d+)$/.exec(headers.range ?? "") ?? [];
    const part = from ? file.slice(Number(from), Number(to) + 1) : file;
    await until(performance.now() + ROUND_TRIP_MS);
    answer.writeHead(from ? 206 : 200, {
      "cross-origin-embedder-policy": "require-corp",
      "content-length": part.size,
      ...(from && { "content-range": `bytes ${from}-${to}/${file.size}` }),
    });
    if (method === "HEAD") answer.end();
    else await send(part.stream(), answer);
  }

  const server = createServer((asked, answer) => {
    const { method, headers } = asked;
    const file = files.get(asked.url?.replace(/\?.*/, "") ?? "");
    if (file) return void sendFile(file, asked, answer);
    const forwarded = request(new URL(asked.url ?? "/", address), { method, headers }, async (found) => {
      await until(performance.now() + ROUND_TRIP_MS);
      const isCompressed = method === "GET" && COMPRESSED.test(found.headers["content-type"] ?? "");
      const { "content-length": length, ...others } = found.headers;
      answer.writeHead(found.statusCode ?? 502, {
        ...others,
        ...(isCompressed ? { "content-encoding": "gzip" } : length && { "content-length": length }),
      });
      await send(found.pipe(isCompressed ? createGzip() : new PassThrough()), answer);
    });
    forwarded.on("error", () => answer.destroy());
    answer.on("close", () => forwarded.destroy());
    asked.pipe(forwarded);
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    sentBytes: () => sentBytes,
    close: () => server.close(),
  };
}
