/** The page, built afresh and served on a port of its own, with a browser to open it in. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Browser, chromium } from "playwright-core";
import { makeSampleFiles } from "../sample/make.ts";
import { buildSite } from "./build.ts";
import { findChromium } from "./chromium.ts";
import { startServer } from "./server.ts";

export interface ServedPage {
  readonly browser: Browser;
  readonly address: string;
  close(): Promise<void>;
}

export async function servePage(): Promise<ServedPage> {
  const folder = mkdtempSync(join(tmpdir(), "ashloom-"));
  const folders = await Promise.all([buildSite({ output: join(folder, "site") }), makeSampleFiles()]);
  const { server, address } = await startServer({ folders, host: "127.0.0.1", port: 0 });
  // A container often runs as root, where the browser's own sandbox refuses to start.
  const browser = await chromium.launch({ executablePath: findChromium() ?? "chromium", args: ["--no-sandbox"] });
  return {
    browser,
    address,
    async close() {
      await browser.close();
      server.close();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
