import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page, Route } from "playwright-core";
import { HANG_TIMEOUT_MS } from "../site/lib/testing/until.ts";
import { bootOf, updateSite, useBrowser } from "./browser.ts";
import { targetOf, toMenu } from "./player.ts";

const { open } = useBrowser();

for (const query of ["", "?as=player"]) {
  test(`the engine comes up with eleven archives at "/${query}"`, async () => {
    const errors: string[] = [];
    const prepare = async (page: Page) => page.on("pageerror", ({ message }) => errors.push(message));
    const boot = await bootOf(await open({ query, prepare }));
    assert.deepEqual([boot.error, boot.retail, boot.byo, errors], [null, 11, false, []]);
    assert.match(boot.smoke ?? "", /^\d+:[0-9a-f]{8}$/);
    // A player's engine finds all that it reads at its start in the cache; automation keeps the plain order.
    assert.equal((boot.streamfs as { misses: number }).misses === 0, query === "?as=player");
  });
}

test("the notice behind the films is drawn without a wait for the network", async () => {
  const page = await open({ query: "?as=player" });
  await bootOf(page);
  await page.evaluate(() => {
    window.__q9Shell!.titlePhase = "trademark";
  });
  await page.waitForFunction(() => window.__q9Shell?.titleTrademarkEvidence.lines?.length);
  assert.equal(await page.evaluate(() => StreamFS.stats().misses), 0);
});

/** Without isolation the page looks as if any plain web server had sent it. */
async function withoutIsolation(route: Route): Promise<void> {
  const response = await route.fetch();
  const headers = Object.entries(response.headers()).filter(([name]) => !name.startsWith("cross-origin-"));
  await route.fulfill({ response, headers: Object.fromEntries(headers) });
}

const text = (page: Page) => page.locator("#unsupported").innerText();

test("the capability screen blames whoever is at fault and asks the host for nothing", async () => {
  const requests: string[] = [];
  const served = await open({ prepare: (page) => page.route("**/*", withoutIsolation) });
  assert.equal((await bootOf(served)).error, null);
  assert.match(await text(served), /^Can't run here\s+This page is not cross-origin isolated/);
  assert.match(await text(served), /Chrome · missing cross-origin isolation \(COOP\/COEP\)$/);

  const old = await open({
    async prepare(page) {
      page.on("request", (request) => requests.push(new URL(request.url()).pathname));
      await page.addInitScript(() => {
        WebAssembly.validate = () => false;
      });
    },
  });
  assert.equal((await bootOf(old)).error, null);
  assert.match(await text(old), /^Can't run here\s+Chrome cannot run ashloom: missing WebAssembly Memory64\./);
  assert.match(await text(old), /Runs today on Chrome or Edge 133\+/);
  assert.deepEqual(
    requests.filter((path) => /mpq|site-config|q9\.js|widebg/.test(path)),
    [],
  );
  assert.equal(await old.locator("#viewport").isVisible(), false);
});

/** The body ends after 100 bytes, though the headers promised more. */
async function cutShort(route: Route): Promise<void> {
  const range = route.request().headers().range ?? new URL(route.request().url()).search;
  const start = Number(/\d+/.exec(range)?.[0]);
  if (route.request().method() === "HEAD") return route.continue();
  if (start >= 100) return route.fulfill({ status: 416 });
  const response = await route.fetch();
  await route.fulfill({ response, body: (await response.body()).subarray(0, 100 - start) });
}

async function garble(route: Route): Promise<void> {
  if (route.request().method() === "HEAD") return route.continue();
  const response = await route.fetch();
  await route.fulfill({ response, body: Buffer.alloc((await response.body()).length) });
}

const FAILURES = [
  {
    what: "a missing boot archive",
    url: "**/smoke.mpq",
    spoil: (route: Route) => route.fulfill({ status: 404 }),
    error: /^Error: smoke\.mpq: HTTP 404$/,
  },
  {
    what: "a line that is cut at the boot archive",
    url: "**/smoke.mpq",
    spoil: (route: Route) => route.abort(),
    error: /^Error: smoke\.mpq could not be loaded$/,
  },
  {
    what: "a stalled boot archive",
    url: "**/smoke.mpq",
    spoil: () => {},
    deadline: 300,
    error: /^Error: smoke\.mpq did not answer within 300ms -- the host accepted/,
  },
  {
    what: "a missing engine loader",
    url: "**/q9.js",
    spoil: (route: Route) => route.fulfill({ status: 404 }),
    error: /^Error: e\/\w{12}\/q9\.js could not be loaded$/,
  },
  {
    what: "a missing module of the page",
    // The boot archive never comes either: a boot that has ended well can no longer fail.
    url: "**/{gameplay-shell.js,smoke.mpq}",
    spoil: (route: Route) => route.request().url().endsWith(".js") && route.fulfill({ status: 404 }),
    error: /^Error: scripts\/\w{12}\/gameplay-shell\.js could not be loaded$/,
  },
  {
    what: "a missing boot script",
    url: "**/boot.js",
    spoil: (route: Route) => route.fulfill({ status: 404 }),
    error: /^Error: scripts\/\w{12}\/boot\.js could not be loaded$/,
  },
  {
    what: "a web page in place of the boot script",
    url: "**/boot.js",
    spoil: (route: Route) => route.fulfill({ contentType: "text/html", body: "<!doctype html>" }),
    error: /SyntaxError.* in http.*\/boot\.js$/,
  },
  {
    what: "a missing engine folder",
    url: "**/e/**",
    spoil: (route: Route) => route.fulfill({ status: 404 }),
    error: /^Error: e\/\w+\/streamfs\.js could not be loaded$/,
  },
  { what: "an archive cut short", url: "**/retail/q9data.mpq*", spoil: cutShort, error: /streamfs.*q9data\.mpq/ },
  { what: "a damaged archive", url: "**/retail/q9char.mpq*", spoil: garble, error: /^q9char\.mpq is damaged/ },
];

for (const { what, url, spoil, error, deadline = HANG_TIMEOUT_MS } of FAILURES) {
  test(`${what} ends on the failure screen with its reason and a way to try again`, async () => {
    for (const entry of ["?", "?as=player&"]) {
      const query = `${entry}bootDeadline=${deadline}`;
      const page = await open({ query, prepare: (fresh) => fresh.route(url, spoil) });
      const boot = await bootOf(page);
      assert.match(boot.error ?? "", error);
      assert.equal(await text(page), `Can't start here\n\nThe game did not start.\n\n${boot.error}\n\nTry again`);
      await page.close();
    }
  });
}

for (const script of ["boot.js", "streamfs-worker.js"]) {
  test(`an old page from the browser's cache says that its site was updated, when it lacks ${script}`, async () => {
    const page = await open({ prepare: (fresh) => updateSite(fresh, script) });
    await page.locator("#unsupported", { hasText: "This site has been updated. Reload the page." }).waitFor();
  });
}

/** Timers of this length run out almost at once. */
const hurry = (page: Page, timer: "setInterval" | "setTimeout", length: number) =>
  page.addInitScript(
    ([timer, length]) => {
      const { [timer]: start } = window;
      Object.assign(window, { [timer]: (run: () => void, ms: number) => start(run, ms === length ? 10 : ms) });
    },
    [timer, length] as const,
  );

/** Runs a script before that of the engine's loader, at each load of the page. */
const beforeLoader = (page: Page, script: () => string) =>
  page.route("**/q9.js", async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, body: `${script()}\n${await response.text()}` });
  });

test("whoever has read that nothing comes any more still gets his game", async () => {
  let comeBack = () => {};
  const isBack = new Promise<void>((resolve) => {
    comeBack = resolve;
  });
  const page = await open({
    query: "?as=player",
    waitUntil: "domcontentloaded",
    async prepare(fresh) {
      // The page counts its seconds.
      await hurry(fresh, "setInterval", 1000);
      await fresh.route("**/q9.js", async (route) => {
        await isBack;
        await route.continue();
      });
    },
  });
  await page.locator("#unsupported", { hasText: "Nothing has come for 120 seconds" }).waitFor();
  comeBack();
  await page.locator("#viewport").waitFor();
  await toMenu(page);
  await targetOf(page, "title", "SINGLE PLAYER");
});

test("a boot that has failed stays failed when the engine comes up after all", async () => {
  // The loader's script first raises an error, and marks the moment at which the engine has started.
  const spoil = `reportError(new Error("early"));
    { const up = Module.onRuntimeInitialized; Module.onRuntimeInitialized = () => { up(); window.engineUp = true; }; }`;
  const page = await open({ prepare: (fresh) => beforeLoader(fresh, () => spoil) });
  await page.waitForFunction(() => "engineUp" in window);
  assert.match((await bootOf(page)).error ?? "", /early/);
});

test("an engine that aborts again after the page's reload leaves the next one to the visitor", async () => {
  const abort = `{ const up = Module.onRuntimeInitialized; Module.onRuntimeInitialized = () => {
    up();
    Module.ccall = () => { throw new WebAssembly.RuntimeError("unreachable"); };
  }; }`;
  let loads = 0;
  let isMended = false;
  const page = await open({
    query: "?as=player",
    waitUntil: "domcontentloaded",
    async prepare(fresh) {
      // The page leaves time to read before it reloads.
      await hurry(fresh, "setTimeout", 6000);
      await beforeLoader(fresh, () => {
        loads++;
        return isMended ? "" : abort;
      });
    },
  });
  const retry = page.getByRole("button", { name: "Try again" });
  await retry.waitFor();
  assert.match(
    await text(page),
    /^Can't start here\s+The game did not start\.\s+The engine has stopped again: unreachable/,
  );
  assert.equal(loads, 2);
  assert.ok((await retry.boundingBox())!.height >= 40, "a finger hits it");
  isMended = true;
  await retry.click();
  await page.locator("#viewport").waitFor();
  await toMenu(page);
  await targetOf(page, "title", "SINGLE PLAYER");
});
