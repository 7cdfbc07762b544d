/**
 * What the host knows and offers of patch archives. The page works without either. Each is fetched once, or again at the
 * next use if the network has dropped it.
 */
import { PATCH_FILE } from "./byo-detect.ts";
import type { KnownMpqs } from "./classify.ts";
import { binaryFile } from "./file-bytes.ts";

let known: Promise<KnownMpqs> | undefined;
let shim: Promise<File | null> | undefined;

export function knownMpqs(): Promise<KnownMpqs> {
  known ??= fetch("assets/known-mpqs.json")
    .then(async (response) => ({ patch_q9: [...(await response.json()).patch_q9] }))
    .catch(() => {
      known = undefined;
      return { patch_q9: [] };
    });
  return known;
}

/** The patch version that the engine is made for, served as Base64. It is mounted in place of the player's own. */
export function patchShim(): Promise<File | null> {
  shim ??= fetch("assets/patch-113c.patch")
    .then(async (response) => {
      const text = response.ok ? atob(await response.text()) : "";
      const bytes = new Uint8Array(text.length).map((_, i) => text.charCodeAt(i));
      return bytes.length > 0 ? binaryFile(bytes, PATCH_FILE) : null;
    })
    .catch(() => {
      shim = undefined;
      return null;
    });
  return shim;
}
