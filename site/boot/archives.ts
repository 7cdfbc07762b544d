/**
 * Finds the game's archives: on this host, or among the player's own files, which he picks on the front door screen.
 * Once the engine runs, it opens them, and a damaged one ends the start.
 */
import type { Engine } from "../engine/engine.ts";
import { type ArchiveMount, enginePath, NEEDED_FILES, ORDER, roleFile } from "../files/archive-roles.ts";

/** The archives' file names in mount order. */
export const RETAIL_ORDER: readonly string[] = ORDER.map(roleFile);

/** The small archive that shows whether the engine can read files at all. */
export const BOOT_ARCHIVE = "/smoke.mpq";
export const hostUrl = ({ f }: Pick<ArchiveMount, "f">) => `retail/${f}`;

export interface ArchiveSources {
  /** The asset source that a test sets, overriding site-config.json. */
  readonly assets: string;
  /** A desktop host serves the player's own files; the game still waits for him to enter. */
  readonly desktop: boolean;
  /** A fetch with the boot deadline; its error names the URL. */
  request(url: string, method: "GET" | "HEAD"): Promise<Response>;
  frontDoor(options?: { readonly hosted: true }): Promise<readonly ArchiveMount[]>;
}

export async function findArchives(sources: ArchiveSources) {
  const source = sources.assets || (await hostConfiguration(sources)).assets;
  if (source === "byo") return { byo: true, archives: await sources.frontDoor() };
  if (sources.desktop) await sources.frontDoor({ hosted: true });
  return { byo: false, archives: await hostArchives(sources) };
}

/** A host without one, or with a broken one, serves the game's archives itself. */
async function hostConfiguration({ request }: ArchiveSources): Promise<{ readonly assets?: unknown }> {
  try {
    const response = await request("site-config.json", "GET");
    return (response.ok && (await response.json())) || {};
  } catch {
    return {};
  }
}

async function hostArchives({ request }: ArchiveSources): Promise<readonly ArchiveMount[]> {
  const answers = await Promise.all(
    RETAIL_ORDER.map(async (f) => ({ f, answer: await request(hostUrl({ f }), "HEAD") })),
  );
  const missing = answers.filter(({ f, answer }) => NEEDED_FILES.includes(f) && answer.status === 404);
  if (missing.length > 0) {
    throw new Error(`This site lacks files that the game needs: ${missing.map(({ f }) => f).join(", ")}`);
  }
  // A host may do without the others, but not because it is out of order.
  return answers
    .filter(({ f, answer }) => NEEDED_FILES.includes(f) || answer.status >= 500 || isFile(answer))
    .map(({ f, answer }) => ({ f, size: sizeOf(hostUrl({ f }), answer) }));
}

/** Some hosts answer with a web page where they have no file. */
const isWebPage = ({ headers }: Response) => headers.get("content-type")?.startsWith("text/html") ?? false;
const isFile = (answer: Response) => answer.ok && !isWebPage(answer);

/** The size of an archive that the host serves as it is; throws the reason when it doesn't. */
export function sizeOf(url: string, answer: Response): number {
  if (!answer.ok) throw new Error(`${url}: HTTP ${answer.status}`);
  if (isWebPage(answer)) throw new Error(`${url}: the host answered with a web page`);
  const size = Number(answer.headers.get("content-length"));
  if (size > 0 && !answer.headers.has("content-encoding")) return size;
  throw new Error(`${url}: the host compresses this file or doesn't tell its size, so no part of it can be read`);
}

/** Returns how many archives the engine has opened, and why the game can't be played with them, if that is so. */
export function openInEngine(engine: Engine, archives: readonly ArchiveMount[]) {
  const results = archives.map((archive) => engine.call("q9_vfs_mount", enginePath(archive)));
  const opened = results.reduce((sum, count) => sum + count, 0);
  const damaged = archives.find(({ f }, i) => results[i] === 0 && NEEDED_FILES.includes(f));
  if (archives.length === 0 || !engine.has("q9_vfs_refusal")) return { opened, refusal: "" };
  const refusal = damaged ? `${damaged.f} is damaged, and the game needs it.` : engine.text("q9_vfs_refusal");
  return { opened, refusal };
}
