/**
 * A static file server for the page. The engine's threads share memory, which a browser allows only
 * to a page whose every response carries the two isolation headers; archives are read by byte ranges.
 */
import type { Stats } from "node:fs";
import { open, readdir, readFile, realpath, stat } from "node:fs/promises";
import { createServer, type IncomingMessage, type RequestListener, type Server, type ServerResponse } from "node:http";
import { createServer as createTlsServer } from "node:https";
import type { AddressInfo } from "node:net";
import { networkInterfaces } from "node:os";
import { extname, join, sep } from "node:path";
import { pipeline } from "node:stream/promises";
import { RANGE_ADDRESSES } from "../engine/streamfs/protocol.ts";
import { DATABASE, STORE } from "../site/saves/save-database.ts";

const CONTENT_TYPES: Readonly<Record<string, string>> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".jpg": "image/jpeg",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".map": "application/json",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".wasm": "application/wasm",
  ".webmanifest": "application/manifest+json",
};

/** Paths in these folders contain a content hash, so a browser may cache the files for ever. */
const IMMUTABLE_FOLDERS = ["/e/", "/scripts/"];

/** Sixteen times the default: a page reads megabytes at once. */
const READ_BYTES = 1024 * 1024;

/** A connection on which nothing moves for so long is closed: a browser that reads no further asks again. */
const IDLE_MS = 2 * 60_000;

const ISOLATION = {
  "cross-origin-opener-policy": "same-origin",
  "cross-origin-embedder-policy": "require-corp",
};

/** The names by which a machine reaches itself. */
export const LOOPBACK_HOSTS: readonly string[] = ["127.0.0.1", "localhost", "::1"];

/**
 * Generated texts by path, which take the place of files and may be added at any time. `host` is the name and port by
 * which the visitor reached the server.
 */
export type Documents = Map<string, (host: string) => string>;

export interface ServerOptions {
  /** A path is looked up in each folder in turn; the first match is served. */
  readonly folders: readonly string[];
  readonly host: string;
  /** 0 picks a free one. */
  readonly port: number;
  /** A folder with `cert.pem` and `key.pem` turns on TLS. */
  readonly tlsFolder?: string | undefined;
}

/** Resolves with the server and its address once it listens. */
export async function startServer({ folders, host, port, tlsFolder }: ServerOptions) {
  const roots = await Promise.all(folders.map((folder) => realpath(folder)));
  const documents: Documents = new Map();
  const listener: RequestListener = (request, response) => {
    const path = requestedPath(request.url ?? "/") ?? "";
    const home = /^\/(\?|$)/.test(request.url ?? "") && !tlsFolder && homeOf(request.headers.host ?? "", host);
    if (home) return void response.writeHead(200, { ...ISOLATION, ...FRESH_PAGE }).end(signpost(home));
    const document = documents.get(path);
    if (document) {
      const headers = { ...ISOLATION, "cache-control": "no-cache", "content-type": CONTENT_TYPES[extname(path)] };
      return void response.writeHead(200, headers).end(document(request.headers.host ?? ""));
    }
    respond(roots, request, response).catch((error) => {
      // A browser that disconnects in the middle of a file is not an error.
      if (response.headersSent) return response.destroy();
      console.error(error);
      refuse(response, 500);
    });
  };
  const server: Server = tlsFolder
    ? createTlsServer(
        { cert: await readFile(join(tlsFolder, "cert.pem")), key: await readFile(join(tlsFolder, "key.pem")) },
        listener,
      )
    : createServer(listener);
  server.setTimeout(IDLE_MS);
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, host, resolve);
  });
  const address = `${tlsFolder ? "https" : "http"}://${urlHost(host)}:${(server.address() as AddressInfo).port}/`;
  return { server, address, documents };
}

/** Formats a host for a URL. A wildcard address becomes the one at which other machines reach this one. */
function urlHost(host: string): string {
  const addresses = host === "0.0.0.0" || host === "::" ? Object.values(networkInterfaces()).flat() : [];
  const outside = addresses.find((address) => address?.family === "IPv4" && !address.internal);
  return outside?.address ?? (host.includes(":") ? `[${host}]` : host);
}

const FRESH_PAGE = { "cache-control": "no-cache", "content-type": CONTENT_TYPES[".html"] };

/** Leads a visitor to the page's home, unless his browser keeps heroes under the name by which he has come. */
const signpost = (home: string) => `<!doctype html><title>Ashloom</title><script type="module">
  const requested = (request) => new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = reject;
  });
  async function keepsHeroes() {
    const databases = await indexedDB.databases();
    if (!databases.some(({ name }) => name === "${DATABASE}")) return false;
    const database = await requested(indexedDB.open("${DATABASE}"));
    return (await requested(database.transaction("${STORE}").objectStore("${STORE}").count())) > 0;
  }
  const stays = await keepsHeroes().catch(() => true);
  location.replace((stays ? "/index.html" : "${home}/") + location.search);
</script>`;

/**
 * A browser keeps its heroes apart by address, also those of "localhost" and 127.0.0.1. Returns where the page of this
 * machine is, for a visitor who has come by its other name.
 */
function homeOf(visited: string, host: string): string | null {
  const home = urlHost(LOOPBACK_HOSTS.includes(host) ? host : "127.0.0.1");
  const [, name = "", port = ""] = /^(.*?)(:\d+)?$/.exec(visited) ?? [];
  return name !== home && LOOPBACK_HOSTS.map(urlHost).includes(name) ? `http://${home}${port}` : null;
}

async function respond(roots: readonly string[], request: IncomingMessage, response: ServerResponse): Promise<void> {
  if (request.method !== "GET" && request.method !== "HEAD") return refuse(response, 405, { allow: "GET, HEAD" });
  const path = requestedPath(request.url ?? "/");
  if (path === null) return refuse(response, 400);
  const found = await findFile(roots, path);
  if (found === null) return refuse(response, 404);
  // Opened before it is described: a rebuild may put another file in its place at any moment.
  const file = await open(found);
  try {
    const stats = await file.stat();
    const { size } = stats;
    const etag = etagOf(stats);
    const kept = {
      ...ISOLATION,
      "cache-control": IMMUTABLE_FOLDERS.some((folder) => path.startsWith(folder))
        ? "public, max-age=31536000, immutable"
        : "no-cache",
      etag,
    };
    if (request.headers["if-none-match"]?.includes(etag)) return void response.writeHead(304, kept).end();

    const isPartOfThis = request.method === "GET" && (request.headers["if-range"] ?? etag) === etag;
    const addressed = request.headers.range ? undefined : /\?range=(\d+-\d+)$/.exec(request.url ?? "")?.[1];
    const range = byteRange(addressed ? `bytes=${addressed}` : isPartOfThis ? request.headers.range : undefined, size);
    if (range === "unsatisfiable") return refuse(response, 416, { "content-range": `bytes */${size}` });
    const { start, end } = range ?? { start: 0, end: size - 1 };
    response.writeHead(range && !addressed ? 206 : 200, {
      ...kept,
      "accept-ranges": addressed ? "none" : "bytes",
      // Not as a `content-range`, by whose total Firefox takes the piece for too large to keep.
      [RANGE_ADDRESSES]: addressed ? `${start}-${end}/${size}` : "yes",
      "content-length": end - start + 1,
      "content-type": CONTENT_TYPES[extname(found)] ?? "application/octet-stream",
      ...(range && !addressed && { "content-range": `bytes ${start}-${end}/${size}` }),
    });
    if (request.method === "HEAD" || size === 0) return void response.end();
    await pipeline(file.createReadStream({ start, end, highWaterMark: READ_BYTES, autoClose: false }), response);
  } finally {
    await file.close();
  }
}

/**
 * A strong one, or browsers keep no piece of an archive. A copy can take over the time of the last write, but never that
 * of the last change, so another file of the same size has another one.
 */
const etagOf = ({ size, ctimeMs }: Stats) => `"${size}-${ctimeMs}"`;

function refuse(response: ServerResponse, status: number, headers: Readonly<Record<string, string>> = {}): void {
  response.writeHead(status, { ...ISOLATION, ...headers, "content-type": "text/plain" });
  response.end(`${status}\n`);
}

/** Returns the decoded path, or null when it is malformed. */
function requestedPath(url: string): string | null {
  try {
    const path = decodeURIComponent(url.replace(/[?#].*$/s, ""));
    if (!path.startsWith("/") || path.includes("\0")) return null;
    return path.endsWith("/") ? `${path}index.html` : path;
  } catch {
    return null;
  }
}

/** Finds the file for a path. Symbolic links and ".." are resolved first, so that nothing outside a root is served. */
async function findFile(roots: readonly string[], path: string) {
  for (const root of roots) {
    const real = await realpath(join(root, path)).catch(() => findInAnyCase(root, path));
    if (!real?.startsWith(root + sep)) continue;
    if ((await stat(real)).isFile()) return real;
  }
  return null;
}

/** The game's own files are spelled in various ways, which matters on some systems only. */
async function findInAnyCase(root: string, path: string): Promise<string | null> {
  let found = root;
  for (const name of path.toLowerCase().split("/").filter(Boolean)) {
    const names = await readdir(found).catch(() => []);
    const match = names.find((other) => other.toLowerCase() === name);
    if (match === undefined) return null;
    found = join(found, match);
  }
  return realpath(found).catch(() => null);
}

/** Parses a `Range` header. Null means the whole file: no header, several ranges or another unit. */
function byteRange(header: string | undefined, size: number) {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? "") ?? [];
  if (first === undefined || last === undefined || first + last === "") return null;
  const start = first === "" ? Math.max(0, size - Number(last)) : Number(first);
  const end = first === "" || last === "" ? size - 1 : Math.min(Number(last), size - 1);
  if (first !== "" && last !== "" && Number(last) < start) return null;
  return start > end ? "unsatisfiable" : { start, end };
}
