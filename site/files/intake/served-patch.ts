/** What the host knows and offers of patch archives. The page works without either. */
import { onceAnswered } from "../../lib/memo.ts";
import type { KnownMpqs } from "./archive-checklist.ts";
import { PATCH_FILE } from "./byo-detect.ts";
import { binaryFile } from "./file-bytes.ts";

const fetchKnown = onceAnswered(async () => {
  const response = await fetch("assets/known-mpqs.json");
  return { patch_q9: [...(await response.json()).patch_q9] };
});

const fetchShim = onceAnswered(async () => {
  const response = await fetch("assets/patch-113c.patch");
  const text = response.ok ? atob(await response.text()) : "";
  const bytes = new Uint8Array(text.length).map((_, i) => text.charCodeAt(i));
  return bytes.length > 0 ? binaryFile(bytes, PATCH_FILE) : null;
});

export const knownMpqs = (): Promise<KnownMpqs> => fetchKnown().catch(() => ({ patch_q9: [] }));

/** The patch version that the engine is made for, served as Base64. It is mounted in place of the player's own. */
export const patchShim = (): Promise<File | null> => fetchShim().catch(() => null);
