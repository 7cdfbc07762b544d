/** The version that the title menu shows. */
import type { PageEntry } from "../lib/page-globals.ts";

declare const __RELEASE_VERSION__: string | undefined;

/** The package's version, written in by the build. */
const RELEASE_VERSION = typeof __RELEASE_VERSION__ === "string" ? __RELEASE_VERSION__ : "dev";

/** The label on the title. Scripts that compare pictures see a fixed one. */
export const versionLabel = (entry: PageEntry | undefined = globalThis.window?.__q9Entry): string =>
  entry?.versionLabel === "retail" ? "v 1.13" : `v ${RELEASE_VERSION}`;
