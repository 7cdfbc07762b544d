/** What every source of the player's files returns and reports. */
import { isCoffrelFile } from "../coffrel-files.ts";

export interface PickedFiles {
  /** These can be remembered and opened again on a later visit. */
  readonly handles: readonly FileSystemFileHandle[];
  /** These last for this visit only. */
  readonly files: readonly File[];
}

/** What a source returns when the player gave nothing to look at; an empty answer of its own found nothing in it. */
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
  /** The upload goes on without something that the player gave, and ends on the first such text. */
  | { readonly kind: "error"; readonly text?: string };

export type ReportStep = (step: UploadStep) => void;

/** Receives a line for the door's status line. */
export type ReportProgress = (text: string) => void;

/** The shadow files that macOS adds beside the real ones. */
export const isShadowName = (name: string): boolean => name.startsWith("._");

/** `.build.info` gives away the folder of a later edition, whose own archives have other names. */
const WANTED = /\.(mpq|exe)$|^\.build\.info$/i;

export const isWantedName = (name: string): boolean =>
  (WANTED.test(name) && !isShadowName(name)) || isCoffrelFile(name);
