import assert from "node:assert/strict";
import { createServer, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { after, before, type TestContext, test } from "node:test";
import { CHANGED, RANGE_ADDRESSES } from "./protocol.ts";
import { type RangeSource, readRange, renewUnanswered, SILENCE_MS } from "./read-range.ts";

const FILE = Uint8Array.from({ length: 1000 }, (_, i) => i % 251);
let requests: string[] = [];

/** Hosts that answer a range badly, by path; `nth` counts the requests for that path from 1. */
const HOSTS: Record<string, (response: ServerResponse, range: Uint8Array, nth: number) => void> = {
  "/good": (response, range) => response.writeHead(206).end(range),
  "/whole": (response) => response.writeHead(200).end(FILE),
  "/away-for-seconds": (response, range, nth) => (nth < 5 ? response.destroy() : response.writeHead(206).end(range)),
  "/busy-at-first": (response, range, nth) => response.writeHead(nth < 3 ? 503 : 206).end(nth < 3 ? "" : range),
  "/ends-early": (response, range) => response.writeHead(206).end(range.subarray(0, 30)),
  "/breaks-off": (response, range) => {
    response.writeHead(206, { "content-length": range.length });
    response.write(range.subarray(0, 120), () => setTimeout(() => response.destroy(), 20));
  },
  "/longer-than-asked": (response) => response.writeHead(206).end(FILE.subarray(100)),
  "/stands-still": (response, range, nth) => {
    response.writeHead(206, { "content-length": range.length });
    if (nth === 1) response.write(range.subarray(0, 120));
    else response.end(range);
  },
  "/notice-at-first": (response, range, nth) => {
    if (nth === 1) response.writeHead(200, { "content-type": "text/html" }).end("Back in a minute");
    else if (nth === 2) response.writeHead(416, { "content-range": "bytes */16" }).end();
    else response.writeHead(206).end(range);
  },
  "/replaced-before": (response, range, nth) =>
    nth === 1
      ? response.writeHead(200, { etag: '"new"' }).end(FILE)
      : response.writeHead(206, { etag: '"new"' }).end(range),
  "/gone": (response) => response.writeHead(404).end("no such file"),
};

const server = createServer((request, response) => {
  const url = request.url ?? "";
  requests.push(url);
  const [, from, to] = /=(\d+)-(\d+)$/.exec(request.headers.range ?? url) ?? [];
  HOSTS[url.replace(/\?.*/, "")]?.(response, FILE.subarray(Number(from), Number(to) + 1), requests.length);
});
const served = (path: string): RangeSource => ({
  from: `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`,
  size: FILE.length,
});
const OWN_FILE: RangeSource = { from: new Blob([FILE]), size: FILE.length };

before(() => new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve)));
after(() => {
  server.close();
  server.closeAllConnections();
});

for (const path of Object.keys(HOSTS).filter((path) => !["/gone", "/stands-still"].includes(path))) {
  test(`a range comes whole from the host ${path.slice(1)}`, async () => {
    requests = [];
    const source = served(path);
    const into = new Uint8Array(500);
    let received = 0;
    assert.equal(await readRange(source, 100, into, (bytes) => (received += bytes)), undefined);
    assert.equal(received, path === "/whole" ? FILE.length : into.length);
    assert.deepEqual(into, FILE.subarray(100, 600));
  });
}

test("a request leaves the line to others, and then goes on where it stopped", { timeout: 10_000 }, async () => {
  requests = [];
  const source = served("/stands-still");
  const into = new Uint8Array(500);
  let received = 0;
  let rests = 0;
  const mustRest = () => received > 0 && rests++ < 3;
  assert.equal(await readRange(source, 100, into, (bytes) => (received += bytes), mustRest), undefined);
  assert.deepEqual([received, requests.length], [500, 2]);
  assert.deepEqual(into, FILE.subarray(100, 600));
});

test("an answer that is about to end needn't leave the line", async (t) => {
  const { mock } = t.mock.method(globalThis, "fetch", async () => {
    const halves = [FILE.subarray(0, 250), FILE.subarray(250, 500)];
    const body = new ReadableStream({ pull: (to) => (halves.length > 0 ? to.enqueue(halves.shift()) : to.close()) });
    return new Response(body, { status: 206 });
  });
  const into = new Uint8Array(500);
  let received = 0;
  let rests = 0;
  const mustRest = () => received > 0 && rests++ < 1;
  await readRange(served("/"), 0, into, (bytes) => (received += bytes), mustRest);
  assert.equal(mock.callCount(), 1);
  assert.deepEqual(into, FILE.subarray(0, 500));
});

/** Reads ten bytes while the host is watched as in the worker. */
async function readWatched(t: TestContext, path: string): Promise<void> {
  requests = [];
  const watch = setInterval(renewUnanswered, SILENCE_MS);
  t.after(() => clearInterval(watch));
  const into = new Uint8Array(10);
  assert.equal(await readRange(served(path), 100, into), undefined);
  assert.deepEqual(into, FILE.slice(100, 110));
}

test("what a silent host was asked is asked again once it answers", { timeout: 10_000 }, async (t) => {
  HOSTS["/silent-at-first"] = (response, range, nth) => nth > 2 && response.writeHead(206).end(range);
  await readWatched(t, "/silent-at-first");
});

test("a host that is only late isn't asked again", { timeout: 10_000 }, async (t) => {
  const pieces: (() => void)[] = [];
  let questions = 0;
  HOSTS["/late"] = (response, range) => {
    const answer = () => void response.writeHead(206).end(range);
    if (range.length > 1) return pieces.push(answer);
    answer();
    // As from a proxy that first collects the whole piece.
    if (++questions === 2) pieces[0]?.();
  };
  await readWatched(t, "/late");
  assert.equal(pieces.length, 1);
});

test("what gets no answer is asked for in shorter pieces, which a slow proxy collects in time", async () => {
  const into = new Uint8Array(300_000);
  HOSTS["/collects"] = (response) => {
    const [from, to] = response.req.headers.range!.match(/\d+/g)!.map(Number) as [number, number];
    if (to - from > 200_000) response.destroy();
    else response.writeHead(206).end(new Uint8Array(to + 1 - from).fill(1));
  };
  assert.equal(await readRange(served("/collects"), 0, into), undefined);
  assert.ok(into.every((byte) => byte === 1));
});

test("a player's own file reports its progress too, so that a slow disk isn't taken for a dead one", async () => {
  const into = new Uint8Array(500);
  let received = 0;
  assert.equal(await readRange(OWN_FILE, 100, into, (bytes) => (received += bytes)), undefined);
  assert.equal(received, 500);
  assert.deepEqual(into, FILE.subarray(100, 600));
});

test("a host without ranges sends the file once for all of them", async () => {
  const source = served("/whole");
  await readRange(source, 0, new Uint8Array(10));
  requests = [];
  await readRange(source, 900, new Uint8Array(100));
  assert.deepEqual(requests, []);
});

test("what is no such file isn't kept as the whole one", async () => {
  requests = [];
  HOSTS["/away"] = (response, _, nth) => response.writeHead(200).end(nth < 3 ? "Back in a minute" : FILE);
  const into = new Uint8Array(10);
  assert.equal(await readRange(served("/away"), 5, into), undefined);
  assert.deepEqual(into, FILE.subarray(5, 15));
});

test("a request that fails leaves the whole file to those who load it", async () => {
  requests = [];
  /** In the order of their arrival, by the start of the range. */
  const asked: Record<string, ServerResponse[]> = { 0: [], 900: [] };
  HOSTS["/whole-once"] = (response, range) => {
    const start = range[0] === FILE[0] ? 0 : 900;
    asked[start]!.push(response);
    const [[, whole], [other]] = [asked[0]!, asked[900]!];
    // The first answer only tells that the host ignores ranges.
    if (response !== whole && response !== other) response.writeHead(200).end(FILE);
    if (whole && other) whole.writeHead(200).write(FILE.subarray(0, 500));
  };
  const source = served("/whole-once");
  const [first, second] = [new Uint8Array(10), new Uint8Array(10)];
  const loading = readRange(source, 0, first, () => {
    asked[900]![0]!.destroy();
    asked[0]![1]!.end(FILE.subarray(500));
  });
  assert.deepEqual(await Promise.all([loading, readRange(source, 900, second)]), [undefined, undefined]);
  assert.deepEqual([first, second], [FILE.slice(0, 10), FILE.slice(900, 910)]);
  assert.equal(requests.length, 3);
});

test("each piece has an address of its own, unless a cache on the way would keep the whole file there", async () => {
  const cases = [
    { headers: {}, next: "?range=300-309" },
    { headers: { via: "1.1 cache" }, next: "" },
    { headers: { via: "1.1 proxy", [RANGE_ADDRESSES]: "yes" }, next: "?range=300-309" },
  ];
  for (const { headers, next } of cases) {
    HOSTS["/addressed"] = (response, range) => response.writeHead(206, headers).end(range);
    const source = served("/addressed");
    requests = [];
    for (const _ of "12") await readRange(source, 300, new Uint8Array(10));
    assert.deepEqual(requests, ["/addressed", `/addressed${next}`]);
  }
});

test("a host that knows such addresses is asked without a header, and with one if a proxy cuts them", async () => {
  let isCut = false;
  const headers = { [RANGE_ADDRESSES]: "yes" };
  HOSTS["/known"] = (response, range) => {
    if (response.req.headers.range) response.writeHead(206, headers).end(range);
    else if (isCut) response.writeHead(200, headers).end(FILE);
    else response.writeHead(200, { [RANGE_ADDRESSES]: `300-309/${FILE.length}` }).end(range);
  };
  const source = served("/known");
  const read = async () => {
    requests = [];
    const into = new Uint8Array(10);
    assert.equal(await readRange(source, 300, into), undefined);
    assert.deepEqual(into, FILE.subarray(300, 310));
    return requests.length;
  };
  assert.deepEqual([await read(), await read()], [1, 1]);
  isCut = true;
  assert.deepEqual([await read(), await read()], [2, 1]);
});

test("no piece of another file is taken, however the host tells that it has one", async () => {
  const cases = [
    { before: { etag: '"a"' }, after: { etag: '"b"' }, result: { status: CHANGED } },
    { before: {}, after: { "content-range": "bytes 0-9/1001" }, result: { status: CHANGED } },
    { before: { etag: '"a"' }, after: { etag: 'W/"a"' }, result: undefined },
    { before: { etag: '"a"' }, after: { "content-range": "bytes 0-9/1000" }, result: undefined },
  ];
  for (const { before, after, result } of cases) {
    requests = [];
    HOSTS["/tagged"] = (response, range, nth) => response.writeHead(206, nth === 1 ? before : after).end(range);
    const source = served("/tagged");
    assert.equal(await readRange(source, 0, new Uint8Array(10)), undefined);
    assert.deepEqual(await readRange(source, 0, new Uint8Array(10)), result, JSON.stringify(after));
  }
});

test("a refusal is reported at once, and a file that has shrunk is a failure", async () => {
  requests = [];
  const source = served("/gone");
  assert.deepEqual(await readRange(source, 0, new Uint8Array(10)), { status: 404 });
  assert.deepEqual(requests, ["/gone"]);
  assert.deepEqual(await readRange(OWN_FILE, 995, new Uint8Array(10)), { status: 0 });
});
