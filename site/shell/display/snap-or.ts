/** How a draw reads the engine: from the frame's snapshot where it has the value, else live. */
import type { Lookup, LookupKey } from "../state/frame-lookups.ts";
import { type FrameReads, fromSnapshot } from "../state/frame-snapshot.ts";
import { engineOf, gameText, type Shell } from "../state/shell.ts";

/** A joined game's own values come first. */
export const snapOr = <Key extends keyof FrameReads>(
  { joined, frame }: Shell,
  key: Key,
  live: () => FrameReads[Key],
): FrameReads[Key] => fromSnapshot(joined.realmReads, key, () => fromSnapshot(frame.frameSnap, key, live));

/** The same for a value that a draw asks for by a key: the next frame reads it ahead. */
export const lookUp = <T>({ frame }: Shell, lookup: Lookup, key: LookupKey, live: () => T): T =>
  frame.lookups.find(lookup, key, frame.frameSnap, live);

/** A text of the game's string tables, by key. */
export const langStr = (shell: Shell, key: string): string => lookUp(shell, "langStr", key, () => gameText(shell, key));

/** A text of the game's string tables, by index. */
export const langIdx = (shell: Shell, index: number): string =>
  lookUp(shell, "langIdx", index, () => gameText(shell, index));

/** The name of a missile class's cel file; "" when it has none. */
export const missileCelFile = (shell: Shell, classId: number): string =>
  lookUp(shell, "missileCel", classId, () => readMissileCelFile(shell, classId));

export function readMissileCelFile(shell: Shell, classId: number): string {
  const engine = engineOf(shell);
  return engine.has("q9_missile_celfile") ? engine.text("q9_missile_celfile", classId) : "";
}
