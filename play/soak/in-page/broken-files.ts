/** Spoils game files on their way from the engine to the page. The engine itself still reads them whole. */
import { createRandom } from "../../../engine/server/random.ts";

const FAULTS = ["missing", "cut short", "garbled"] as const;

/** The fault of every file that was spoiled, by its path. */
export const brokenFiles: Record<string, string> = {};

/** Spoils this share of the files whose path matches the pattern, each in the same way at every read. */
export function breakFiles(pattern: string, share: number, seed: number): void {
  const module = window.Module!;
  const [read, length] = [module._q9_asset_read!, module._q9_asset_len!];
  let kept = 1;
  function readBroken(address: bigint): number {
    const path = module.UTF8ToString(address);
    const random = createRandom([...path].reduce((hash, letter) => Math.imul(hash, 31) + letter.charCodeAt(0), seed));
    kept = 1;
    if (!read(address)) return 0;
    if (!new RegExp(pattern, "i").test(path) || !random.chance(share)) return 1;
    const fault = random.pick(FAULTS);
    brokenFiles[path] = fault;
    if (fault === "missing") return 0;
    if (fault === "cut short") kept = random.next();
    else {
      const start = Number(module._q9_asset_ptr!());
      // The square puts more of the damage near the start, where the sizes and offsets are.
      for (let i = 0; i < 20; i++) module.HEAPU8[start + Math.floor(random.next() ** 2 * length())] = random.word();
    }
    return 1;
  }
  Object.assign(module, { _q9_asset_read: readBroken, _q9_asset_len: () => Math.floor(length() * kept) });
}
