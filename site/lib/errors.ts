/** The text of a caught error, and calls that are allowed to fail. */

/** Told that the storage is full, a player may clear it, and his heroes with it. */
const DISK_FULL = "the disk is full. Make room on it, but don't clear this browser's data.";

export function errorMessage(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  return error.name === "QuotaExceededError" ? DISK_FULL : error.message;
}

/** The message with its stack trace, where the browser supplies one. Firefox leaves the message out of the trace. */
export function errorStack(error: unknown): string {
  const [text, stack = ""] = [String(error), error instanceof Error ? error.stack : ""];
  return stack.startsWith(text) ? stack : `${text}\n${stack}`.trim();
}

/** The call's result, or null when it throws: for art that may be missing, or a browser API that may refuse. */
export function orNull<T>(call: () => T): T | null {
  try {
    return call();
  } catch {
    return null;
  }
}
