import assert from "node:assert/strict";
import { test } from "node:test";
import { type ArchiveSources, findArchives, RETAIL_ORDER } from "./archives.ts";

const REQUIRED = {
  "retail/patch_q9.mpq": "1234",
  "retail/q9exp.mpq": "1",
  "retail/q9data.mpq": "123",
  "retail/q9char.mpq": "12",
};

/** A fake host that serves these files and records the requests. */
function host(files: Readonly<Record<string, string>>, rest: Partial<ArchiveSources> = {}) {
  const asked: string[] = [];
  const sources: ArchiveSources = {
    assets: "",
    desktop: false,
    async request(url) {
      asked.push(url);
      const body = files[url];
      if (body === "stalled") throw new Error(`${url} did not answer`);
      if (body === undefined) return new Response("", { status: 404 });
      return new Response(body, { headers: { "content-length": `${body.length}` } });
    },
    async frontDoor(options) {
      asked.push(options?.hosted ? "hosted door" : "door");
      return [{ f: "q9data.mpq", size: 3, blob: new Blob(["own"]) }];
    },
    ...rest,
  };
  return { asked, sources };
}

test("the host's archives mount in order, without those that it lacks", async () => {
  for (const config of [undefined, "{}", "no JSON", "null", "stalled"]) {
    const files = { ...REQUIRED, "retail/q9video.mpq": "12" };
    const { asked, sources } = host(config === undefined ? files : { ...files, "site-config.json": config });
    assert.deepEqual(await findArchives(sources), {
      byo: false,
      archives: [
        { f: "patch_q9.mpq", size: 4 },
        { f: "q9exp.mpq", size: 1 },
        { f: "q9data.mpq", size: 3 },
        { f: "q9char.mpq", size: 2 },
        { f: "q9video.mpq", size: 2 },
      ],
    });
    assert.deepEqual(asked, ["site-config.json", ...RETAIL_ORDER.map((f) => `retail/${f}`)]);
  }
});

test("an archive that can't be read ends the boot with the reason, and so does a missing one that the game needs", async () => {
  const page = { "content-type": "text/html; charset=utf-8", "content-length": "9" };
  const cases: readonly [name: string, answer: Response | Error, expected: string | number][] = [
    ["q9sfx", new Error("stalled"), "stalled"],
    ["q9sfx", new Response(null, { status: 503 }), "retail/q9sfx.mpq: HTTP 503"],
    ["q9sfx", new Response(null, { status: 403 }), 4],
    ["q9sfx", new Response(null, { headers: page }), 4],
    ["q9char", new Response(null, { status: 404 }), "This site lacks files that the game needs: q9char.mpq"],
    [
      "retail",
      new Response(null, { status: 404 }),
      "This site lacks files that the game needs: patch_q9.mpq, q9exp.mpq, ",
    ],
    ["q9exp", new Response(null, { status: 403 }), "retail/q9exp.mpq: HTTP 403"],
    ["q9data", new Response(null, { headers: page }), "retail/q9data.mpq: the host answered with a web page"],
    ["q9data", new Response(null), "retail/q9data.mpq: the host compresses"],
    [
      "q9data",
      new Response(null, { headers: { "content-length": "9", "content-encoding": "gzip" } }),
      "retail/q9data.mpq: the host compresses",
    ],
  ];
  for (const [name, answer, expected] of cases) {
    const { sources } = host(REQUIRED);
    const found = findArchives({
      ...sources,
      async request(url, method) {
        if (!url.includes(name)) return sources.request(url, method);
        if (answer instanceof Error) throw answer;
        return answer;
      },
    });
    if (typeof expected === "number") assert.equal((await found).archives.length, expected);
    else await assert.rejects(found, ({ message }: Error) => message.startsWith(expected));
  }
});

test("the player's own files come through the front door", async () => {
  const byConfiguration = host({ "site-config.json": '{"assets":"byo"}' });
  const found = await findArchives(byConfiguration.sources);
  assert.equal(found.byo, true);
  assert.deepEqual(
    found.archives.map(({ f }) => f),
    ["q9data.mpq"],
  );
  assert.deepEqual(byConfiguration.asked, ["site-config.json", "door"]);

  const desktop = host(REQUIRED, { desktop: true });
  assert.deepEqual((await findArchives(desktop.sources)).archives.length, 4);
  assert.deepEqual(desktop.asked.slice(0, 3), ["site-config.json", "hosted door", "retail/patch_q9.mpq"]);
});
