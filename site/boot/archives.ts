/**
 * Finds the game's archives: on this host, or among the player's own files, which he picks on the front door screen.
 */
import { type ArchiveMount, ORDER, roleFile } from "../files/archive-roles.ts";

/** The archives' file names in mount order. */
export const RETAIL_ORDER: readonly string[] = ORDER.map(roleFile);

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
  const archives: ArchiveMount[] = [];
  for (const f of RETAIL_ORDER) {
    const { ok, headers } = await request(`retail/${f}`, "HEAD");
    if (ok) archives.push({ f, size: Number(headers.get("content-length")) });
  }
  return archives;
}
