import assert from "node:assert/strict";
import { once } from "node:events";
import {
  mkdirSync,
  mkdtempSync,
  renameSync,
  rmSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { request } from "node:http";
import { connect } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { after, before, test } from "node:test";
import { promisify } from "node:util";
import { until } from "../site/lib/testing/until.ts";
import { startServer } from "./server.ts";

const folder = mkdtempSync(join(tmpdir(), "served-"));
let running: Awaited<ReturnType<typeof startServer>>;

before(async () => {
  mkdirSync(join(folder, "site/retail"), { recursive: true });
  mkdirSync(join(folder, "site-secrets"));
  writeFileSync(join(folder, "site/index.html"), "<p>page");
  writeFileSync(join(folder, "site/retail/a b.mpq"), "0123456789");
  writeFileSync(join(folder, "site/empty.json"), "");
  writeFileSync(join(folder, "site-secrets/key.pem"), "secret");
  symlinkSync(join(folder, "site-secrets/key.pem"), join(folder, "site/link.pem"));
  running = await startServer({ folders: [join(folder, "site")], host: "127.0.0.1", port: 0 });
});

after(() => {
  running.server.close();
  rmSync(folder, { recursive: true });
});

/** Sends the path unchanged, where `fetch` would normalize it. */
const ask = (path: string, { method = "GET", ...headers }: Record<string, string> = {}) =>
  new Promise<{ status: number; headers: Record<string, unknown>; body: string }>((resolve, reject) => {
    request(`${running.address}`, { path, method, headers, agent: false }, async (response) => {
      let body = "";
      for await (const chunk of response) body += chunk;
      resolve({ status: response.statusCode ?? 0, headers: response.headers, body });
    })
      .on("error", reject)
      .end();
  });

test("every response carries the isolation headers", async () => {
  for (const path of ["/", "/retail/a%20b.mpq", "/missing", "/%zz"]) {
    const { headers } = await ask(path);
    assert.equal(headers["cross-origin-opener-policy"], "same-origin", path);
    assert.equal(headers["cross-origin-embedder-policy"], "require-corp", path);
  }
});

test("only who comes by this machine's other name finds the signpost to its page", async () => {
  const cases = [
    { host: "localhost:8080", path: "/?as=player", home: "http://127.0.0.1:8080/" },
    { host: "[::1]:8080", path: "/", home: "http://127.0.0.1:8080/" },
    { host: "localhost:8080", path: "/index.html" },
    { host: "127.0.0.1:8080", path: "/" },
    { host: "forge.example", path: "/" },
  ];
  for (const { host, path, home } of cases) {
    const { body } = await ask(path, { host });
    assert.ok(home ? body.includes(home) : body === "<p>page", `${host}${path}`);
  }
});

test("serves whole files, HEAD requests and byte ranges", async () => {
  const file = "/retail/a%20b.mpq";
  const cases = [
    { path: "/?as=player", status: 200, body: "<p>page", length: "7" },
    { path: "/Retail/A%20B.MPQ", status: 200, body: "0123456789" },
    { path: "/empty.json", status: 200, body: "", length: "0" },
    { path: file, method: "HEAD", status: 200, body: "", length: "10" },
    { path: file, range: "bytes=2-4", status: 206, body: "234", length: "3", contentRange: "bytes 2-4/10" },
    { path: file, range: "bytes=7-99", status: 206, body: "789", length: "3", contentRange: "bytes 7-9/10" },
    { path: file, range: "bytes=-4", status: 206, body: "6789", length: "4", contentRange: "bytes 6-9/10" },
    { path: file, range: "bytes=10-", status: 416, body: "416\n", contentRange: "bytes */10" },
    { path: `${file}?range=2-4`, status: 200, body: "234", length: "3" },
    { path: `${file}?range=2-4`, range: "bytes=3-4", status: 206, body: "34", contentRange: "bytes 3-4/10" },
    { path: file, range: "bytes=4-2", status: 200, body: "0123456789", length: "10" },
    { path: file, range: "bytes=0-1,4-5", status: 200, body: "0123456789", length: "10" },
  ];
  for (const { path, status, body, length, contentRange, ...options } of cases) {
    const answer = await ask(path, options);
    const name = `${path} ${JSON.stringify(options)}`;
    assert.equal(answer.status, status, name);
    assert.equal(answer.body, body, name);
    assert.equal(answer.headers["content-range"], contentRange, name);
    if (length !== undefined) assert.equal(answer.headers["content-length"], length, name);
  }
});

test("a browser may keep pieces of a file until another one takes its place, of whatever size and time", async () => {
  const file = join(folder, "site/kept.mpq");
  const write = (content: string) => {
    writeFileSync(`${file}.new`, content);
    utimesSync(`${file}.new`, 1, 1);
    renameSync(`${file}.new`, file);
  };
  const range = "bytes=2-4";
  write("0123456789");
  const { etag } = (await ask("/kept.mpq", { range })).headers as { etag: string };
  assert.match(etag, /^"/, "a strong one");
  const answers = async () => {
    const kept = await ask("/kept.mpq", { range, "if-none-match": etag });
    const next = await ask("/kept.mpq", { range, "if-range": etag });
    return [kept.status, kept.body, next.status, next.body];
  };
  assert.deepEqual(await answers(), [304, "", 206, "234"]);
  await until("the file has another time of change", async () => {
    write("abcdefghij");
    return (await ask("/kept.mpq", { method: "HEAD" })).headers.etag !== etag;
  });
  assert.deepEqual(await answers(), [206, "cde", 200, "abcdefghij"]);
});

test("a download that nobody reads any more is ended", async (t) => {
  truncateSync(join(folder, "site/retail/a b.mpq"), 64 * 1024 * 1024);
  const { server, address } = await startServer({ folders: [join(folder, "site")], host: "127.0.0.1", port: 0 });
  t.after(() => server.close());
  server.timeout /= 1000;
  const client = connect({ port: Number(new URL(address).port), host: "127.0.0.1" }).pause();
  t.after(() => client.destroy());
  client.on("error", () => {});
  client.write("GET /retail/a%20b.mpq HTTP/1.1\r\nhost: x\r\n\r\n");
  await once(server, "connection");
  const connections = promisify(server.getConnections.bind(server));
  await until("the server holds no connection", async () => (await connections()) === 0);
});

test("nothing outside the folder is served", async () => {
  const paths = [
    "/../site-secrets/key.pem",
    "/%2e%2e/site-secrets/key.pem",
    "/..%2fsite-secrets%2fkey.pem",
    "/retail/../../site-secrets/key.pem",
    "/link.pem",
    "/retail",
  ];
  for (const path of paths) assert.equal((await ask(path)).status, 404, path);
});
