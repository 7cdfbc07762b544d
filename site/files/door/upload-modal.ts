/** The popup that follows an upload from the player's pick to the final count. */
import { errorName } from "../intake/file-bytes.ts";
import { NOTHING_PICKED, type PickedFiles, type ReportStep, type UploadStep } from "../intake/picked-files.ts";

export interface UploadView {
  readonly phase: "reading" | "unzipping" | "storing" | "processing" | "done" | "error";
  readonly title: string;
  readonly text: string;
  /** A busy view can't be dismissed; any other has an OK button. */
  readonly busy: boolean;
  readonly ok: boolean;
}

export interface UploadCount {
  readonly found: number;
  readonly total: number;
}

/** How long the final count stays. */
export const UPLOAD_DONE_MS = 1500;

const UNREADABLE = "These files could not be read.";
const NOT_ALLOWED = "The browser did not allow reading these files.";
const FILE_GONE = "A file could not be read. Choose it again.";
const ERROR_TEXTS: Readonly<Record<string, string>> = {
  NotAllowedError: NOT_ALLOWED,
  SecurityError: NOT_ALLOWED,
  NotReadableError: FILE_GONE,
  NotFoundError: FILE_GONE,
  QuotaExceededError: "This browser has no room left to store the files.",
};

const uploadErrorText = (error: unknown): string => ERROR_TEXTS[errorName(error)] ?? UNREADABLE;

function view(phase: UploadView["phase"], title: string, text: string): UploadView {
  const ok = phase === "done" || phase === "error";
  return { phase, title, text, busy: !ok, ok };
}

function uploadView(step: UploadStep): UploadView {
  switch (step.kind) {
    case "reading":
      return view("reading", "Reading Files", "Reading the folder");
    case "unzip": {
      const count = step.m > 1 ? ` (${step.n} of ${step.m})` : "";
      return view("unzipping", "Unzipping", `Unzipping ${step.name}${count}${step.entry ? `: ${step.entry}` : ""}`);
    }
    case "store":
      return view("storing", "Storing Files", `Storing ${step.name} in this browser: ${step.pct}%`);
    case "process":
      return view("processing", "Reading Files", `Processing file ${step.n} of ${step.m}: ${step.name}`);
    case "done": {
      const { found, total } = step;
      return view("done", "Done", found >= total ? "All files found." : `${found} of ${total} files found.`);
    }
    case "error":
      return view("error", "Error", step.text || UNREADABLE);
    default:
      throw new Error(`upload step ${(step as UploadStep).kind}`);
  }
}

export type UploadModal = ReturnType<typeof createUploadModal>;

export function createUploadModal({ onChange }: { onChange(view: UploadView | null): void }) {
  let shown: UploadView | null = null;
  const log: UploadView[] = [];

  function show(next: UploadView | null): void {
    shown = next;
    if (next) log.push(next);
    onChange(next);
  }

  return {
    get view() {
      return shown;
    },
    get open() {
      return shown !== null;
    },
    /** Every view that was shown. */
    log: log as readonly UploadView[],
    step: (step: UploadStep): void => show(uploadView(step)),
    close: (): void => show(null),
    /** Closes a view that is not busy, and returns whether it did. */
    dismiss(): boolean {
      if (!shown || shown.busy) return false;
      show(null);
      return true;
    },
  };
}

export type PickUpload = (step: ReportStep) => Promise<PickedFiles>;
export type AddUpload = (picked: PickedFiles, step: ReportStep) => Promise<UploadCount>;

/** Never rejects: a failure ends on the popup's error view. */
export async function runUpload(popup: UploadModal, pick: PickUpload, add: AddUpload): Promise<UploadCount | null> {
  let refusal: UploadStep | undefined;
  function follow(step: UploadStep): void {
    if (step.kind === "error") refusal ??= step;
    else popup.step(step);
  }
  try {
    const picked = await pick(follow);
    if (picked === NOTHING_PICKED) return null;
    if (picked.handles.length + picked.files.length === 0) {
      popup.step(refusal ?? { kind: "error", text: "No Quorvath files were found in what you chose." });
      return null;
    }
    const count = await add(picked, follow);
    popup.step(refusal ?? { kind: "done", ...count });
    return count;
  } catch (error) {
    popup.step({ kind: "error", text: uploadErrorText(error) });
    return null;
  }
}
