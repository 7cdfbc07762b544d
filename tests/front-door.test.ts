/** The front door as a visitor meets it: a host without archives, real clicks, and the browser's file chooser. */
import assert from "node:assert/strict";
import { cpSync, readdirSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { pack } from "../play/pack.ts";
import { scratchFolder } from "../play/scratch-folder.ts";
import { makeSampleFiles } from "../sample/make.ts";
import { buildMpq } from "../site/files/mpq-build.ts";
import { tablePath } from "../site/lib/tables.ts";
import { until } from "../site/lib/testing/until.ts";
import { updateSite, useBrowser } from "./browser.ts";
import { choose, enter, openDoor, outcome, outcomeOf, playOnAfterReload, ROW } from "./door-visitor.ts";
import { AS_PLAYER, ask, clickWindow, startNewHero } from "./player.ts";

const browser = useBrowser();
const retail = join(await makeSampleFiles(), "retail");
const NAMES = readdirSync(retail).filter((name) => name.endsWith(".mpq"));
const SMALL = ["patch_q9.mpq", "q9xtalk.mpq"];
const pathsOf = (names: readonly string[]) => names.map((name) => join(retail, name));

const drop = (page: Page, files: string[]) =>
  outcomeOf(page, async () => {
    const session = await page.context().newCDPSession(page);
    const data = { items: [], files, dragOperationsMask: 1 };
    for (const type of ["dragEnter", "dragOver", "drop"] as const) {
      await session.send("Input.dispatchDragEvent", { type, x: 400, y: 300, data });
    }
  });

/** The private folder's subfolders, as an expression for the page. */
const COPIES = `navigator.storage.getDirectory().then((root) => root.getDirectoryHandle("q9-byo"))
  .then((folder) => Array.fromAsync(folder.keys()))`;

/** The handles are written in the background. */
const waitUntilRemembered = (page: Page, count: number) =>
  until("the files are remembered", async () => (await page.evaluate(REMEMBERED)) === count);

const REMEMBERED = `new Promise((resolve) => {
  indexedDB.open("q9-byo").onsuccess = ({ target: { result } }) => {
    result.transaction("handles").objectStore("handles").get("set").onsuccess = (event) => resolve(event.target.result?.length);
  };
})`;

test("a visitor gives files, a zip and a 7z, plays, and is let in again after a reload", async () => {
  const readAhead = (page: Page) => page.addInitScript("window.fetchOnlyWhatIsRead = false");
  const { page, requested } = await openDoor(browser, readAhead);
  assert.equal(await choose(page, ...pathsOf(NAMES.slice(0, 4))), "4 of 11 files found.");
  assert.equal(await choose(page, pack("game.zip", retail, ["-1"], NAMES.slice(4, 8))), "8 of 11 files found.");
  assert.ok(!requested("seven-zip") && !requested("libarchive"));
  assert.equal(await choose(page, pack("game.7z", retail, ["-mx=1"], NAMES.slice(8))), "All files found.");
  await enter(page);
  await startNewHero(page);

  await playOnAfterReload(page);
  assert.ok(!requested("/retail/"));
  await page.close();
});

test("a dropped folder is enough, also for a host's door art, and the page says when one of its files is gone", async () => {
  const disk = join(scratchFolder(), "disk");
  cpSync(retail, disk, { recursive: true });
  const { page } = await openDoor(browser, (page) =>
    page.route("**/door-art/*", (route) => route.fulfill({ status: 404 })),
  );
  assert.equal(await drop(page, [disk]), "All files found.");
  await page.waitForSelector('#door canvas[style*="cursor: none"]');
  await enter(page);

  const alert = () => page.evaluate(() => document.getElementById("frontdoor-error")!.textContent);
  const readFilm = () => ask(page, () => StreamFS.fetched("/retail/q9video.mpq", 4e6, 1).catch(() => {}));
  renameSync(join(disk, "q9video.mpq"), join(disk, "moved"));
  await until("the page names the file", async () => {
    await readFilm();
    return (await alert()) === "q9video.mpq can't be read: it has moved or changed. Reload the page.";
  });
  renameSync(join(disk, "moved"), join(disk, "q9video.mpq"));
  await until("the file is back", async () => {
    await readFilm();
    return (await alert()) === "";
  });
  await page.close();
});

/** By the event that each raises. */
const EXTENSION_FAILURES = [
  ["error", `setTimeout("throw new Error('theirs')\\n//# sourceURL=chrome-extension://wallet/page.js")`],
  [
    "unhandledrejection",
    `setTimeout("Promise.reject(Error('theirs'))\\n//# sourceURL=moz-extension://wallet/page.js")`,
  ],
  ["error", `document.head.append(Object.assign(document.createElement("script"), { src: "https://localhost:1/" }))`],
  [
    "error",
    `const box = document.body.appendChild(document.createElement("div"));
    new ResizeObserver(() => box.style.setProperty("height", "9px")).observe(box)`,
  ],
];

test("a visitor stays at the door when his browser's extensions fail in the page", async () => {
  const { page } = await openDoor(browser);
  await page.waitForFunction(() => window.__q9Door);
  for (const [event, failure] of EXTENSION_FAILURES) {
    await page.evaluate(`new Promise((raised) => {
      addEventListener("${event}", () => setTimeout(raised), { capture: true, once: true });
      ${failure};
    })`);
    assert.equal(await page.locator("#unsupported").isVisible(), false, failure);
  }
});

test("a door whose site was updated meanwhile says so when it needs more of it", async () => {
  const { page } = await openDoor(browser, (page) => updateSite(page, "seven-zip.js"));
  const archive = pack("game.7z", retail, ["-mx=1"], SMALL);
  assert.equal(await choose(page, archive), "This site has been updated. Reload the page.");
  await page.close();
});

test("a visitor with the game's own files learns at once that the site lacks the game's own engine", async () => {
  const { page } = await openDoor(browser);
  const patch = join(scratchFolder(), "Patch_Q9.mpq");
  writeFileSync(patch, buildMpq([{ name: tablePath("Levels"), data: Buffer.from("Id\tAct\tLevelName\n") }]));
  const others = NAMES.filter((name) => name !== "patch_q9.mpq");
  assert.equal(await choose(page, patch, ...pathsOf(others)), "All files found.");
  await clickWindow(page, 400, ROW.enter);
  await page
    .locator("#unsupported", { hasText: "These are the game's own files, which need the game's own engine." })
    .waitFor();
  await page.waitForFunction(() => !document.getElementById("door"));
  await page.close();
});

test("bad files, a repeat, a vanished copy and full storage leave a door that works", async () => {
  const { page } = await openDoor(browser);
  const copies = async () => (await page.evaluate<string[]>(COPIES)).sort();
  const zip = pack("game.zip", retail, [], SMALL);
  assert.equal(await drop(page, [zip]), "To unpack game.zip, choose it with CHOOSE FILES.");
  assert.equal(await choose(page, zip), "2 of 11 files found.");

  const junk = (name: string) => {
    const path = join(scratchFolder(), name);
    writeFileSync(path, "no archive");
    return path;
  };
  const locked = pack("locked.7z", retail, ["-psecret"], SMALL);
  assert.equal(
    await choose(page, junk("a.zip"), junk("a.7z"), locked),
    "a.zip could not be unpacked: it is incomplete or damaged. Unpack it yourself and choose its files.",
  );
  assert.equal(await choose(page, zip, junk("q9xtalk.mpq")), "2 of 11 files found.");
  await until("only the copies in use remain", async () => (await copies()).join() === "archive-2,archive-3");

  await page.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle("q9-byo");
    await folder.removeEntry("archive-3", { recursive: true });
  });
  // Named on each visit until it is given again.
  for (const _visit of [1, 2]) {
    await page.reload();
    assert.equal(await outcome(page), "q9xtalk.mpq could not be read. Choose it again.");
  }

  const session = await page.context().newCDPSession(page);
  await session.send("Storage.overrideQuotaForOrigin", { origin: new URL(page.url()).origin, quotaSize: 1 << 20 });
  const large = pack("music.zip", retail, ["-0"], ["q9music.mpq"]);
  assert.equal(
    await choose(page, large, ...pathsOf(["q9sfx.mpq"])),
    "q9music.mpq could not be copied (QuotaExceededError); it lasts this visit only",
  );
  assert.equal(await page.evaluate(() => window.__q9Door!.collection.state.missing.length), 8);
  assert.deepEqual(await copies(), ["archive-2"]);
  await page.close();
});

test("copies of an interrupted upload are deleted once no other page is open", async () => {
  const { page } = await openDoor(browser);
  const copies = () => page.evaluate<string[]>(COPIES);
  assert.equal(await choose(page, pack("small.zip", retail, [], SMALL)), "2 of 11 files found.");
  await waitUntilRemembered(page, 2);
  await page.context().route("**/site-config.json", (route) => route.fulfill({ json: { assets: "byo" } }));
  const other = await page.context().newPage();
  await other.goto(page.url());
  assert.equal(await outcome(other), "2 of 11 files found.");

  // No copy that is begun now ever ends.
  await page.evaluate(() => {
    ReadableStream.prototype.pipeTo = () => new Promise(() => {});
  });
  const [chooser] = await Promise.all([page.waitForEvent("filechooser"), clickWindow(page, 400, ROW.files)]);
  await chooser.setFiles([pack("more.zip", retail, [], ["q9exp.mpq"])]);
  await until("the upload has begun a copy", async () => (await copies()).length === 3);
  for (const expected of [3, 2]) {
    await page.reload();
    assert.equal(await outcome(page), "2 of 11 files found.");
    assert.equal((await copies()).length, expected);
    await other.close();
  }
  await page.close();
});

/**
 * Pickers that return real handles, of a folder "disk" in the private file system. Like those of the player's own
 * files, they need his permission again after a reload; `allow` is his answer.
 */
const PICKERS = `{
  const disk = () => navigator.storage.getDirectory().then((root) => root.getDirectoryHandle("disk", { create: true }));
  const granted = new Set();
  window.putOnDisk = async (folder, name) => {
    const parent = await (await disk()).getDirectoryHandle(folder, { create: true });
    const output = await (await parent.getFileHandle(name, { create: true })).createWritable();
    await (await fetch("retail/" + name)).body.pipeTo(output);
  };
  const grant = async (folder) => {
    const handles = await Array.fromAsync((await (await disk()).getDirectoryHandle(folder)).values());
    for (const { name } of handles) granted.add(name);
    return handles;
  };
  window.showOpenFilePicker = () => grant("downloads");
  window.showDirectoryPicker = () => grant("game").then(async () => (await disk()).getDirectoryHandle("game"));
  FileSystemHandle.prototype.queryPermission = async function () {
    return granted.has(this.name) ? "granted" : "prompt";
  };
  FileSystemHandle.prototype.requestPermission = function () {
    if (window.allow) granted.add(this.name);
    window.prompts = (window.prompts ?? 0) + 1;
    return this.queryPermission();
  };
}`;

test("picked files are remembered without a copy, and come back with the player's permission", async () => {
  const { page } = await openDoor(browser, (page) => page.addInitScript(PICKERS));
  const press = (row: number) => outcomeOf(page, () => clickWindow(page, 400, row));
  /** The link appears only when the remembered handles have been read. */
  const clickLink = () =>
    until("the browser prompts", async () => {
      await clickWindow(page, 400, ROW.again);
      return page.evaluate("window.prompts");
    });
  const reload = async () => {
    await page.reload();
    await page.waitForFunction(() => window.__q9Door);
  };

  for (const name of SMALL) await page.evaluate(`putOnDisk("downloads", "${name}")`);
  assert.equal(await press(ROW.files), "2 of 11 files found.");
  await waitUntilRemembered(page, 2);

  // He refuses the prompt and picks the other files: the first two must stay on offer.
  await reload();
  await clickLink();
  assert.equal(await outcome(page), "The browser did not allow reading these files.");
  assert.equal(await page.evaluate("window.prompts"), 1, "he isn't asked again for the second file");
  for (const name of NAMES.filter((name) => !SMALL.includes(name))) await page.evaluate(`putOnDisk("game", "${name}")`);
  assert.equal(await press(ROW.folder), "9 of 11 files found.");
  await waitUntilRemembered(page, 11);

  await reload();
  await page.evaluate("window.allow = true");
  await clickLink();
  assert.equal(await outcome(page), "All files found.");
  await assert.rejects(page.evaluate(COPIES), /NotFoundError/);
  await enter(page);
  await page.close();
});

/** The page draws nothing before the first press has ended. */
const PRESSED_UNDRAWN = `{
  const draw = window.requestAnimationFrame;
  const pressed = new Promise((resolve) => window.addEventListener("pointerup", resolve));
  window.requestAnimationFrame = (callback) => void pressed.then(() => draw(callback));
}`;

test("a desktop host's door only waits for ENTER, and takes it before its first frame", async () => {
  const prepare = (page: Page) => page.addInitScript(`window.q9Desktop = {}; ${PRESSED_UNDRAWN}`);
  const page = await browser.open({ ...AS_PLAYER, prepare });
  await page.waitForFunction(() => window.__q9Door, null, { polling: 10 });
  assert.equal(await page.evaluate(() => "Module" in window), false);
  await enter(page, ROW.hostedEnter);
  await page.close();
});
