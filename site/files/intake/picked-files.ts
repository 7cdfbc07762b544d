/** What every source of the player's files returns and reports. */
import { isCoffrelFile } from "../coffrel-files.ts";

export interface PickedFiles {
  /** These can be remembered and opened again on a later visit. */
  readonly handles: readonly FileSystemFileHandle[];
  /** These last for this visit only. */
  readonly files: readonly File[];
}

export const NOTHING_PICKED: PickedFiles = { handles: [], files: [] };

export const joinPicked = (...parts: readonly Partial<PickedFiles>[]): PickedFiles => ({
  handles: parts.flatMap((part) => part.handles ?? []),
  files: parts.flatMap((part) => part.files ?? []),
});

/** `n` of `m` counts from 1. */
export type UploadStep =
  | { readonly kind: "reading" }
  | { readonly kind: "unzip"; readonly name: string; readonly n: number; readonly m: number; readonly entry?: string }
  | { readonly kind: "store"; readonly name: string; readonly pct: number }
  | { readonly kind: "process"; readonly name: string; readonly n: number; readonly m: number }
  | { readonly kind: "done"; readonly found: number; readonly total: number }
  | { readonly kind: "error"; readonly text?: string };

export type ReportStep = (step: UploadStep) => void;

/** Receives a line for the door's status line. */
export type ReportProgress = (text: string) => void;

export const isWantedName = (name: string): boolean => /\.(mpq|exe)$/i.test(name) || isCoffrelFile(name);
