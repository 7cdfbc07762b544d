/** The text of a caught error, and calls that are allowed to fail. */

export const errorMessage = (error: unknown): string => (error instanceof Error ? error.message : String(error));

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
