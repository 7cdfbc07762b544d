/** The text of a caught error, and calls that are allowed to fail. */

export const errorMessage = (error: unknown): string => (error instanceof Error ? error.message : String(error));

/** The message with its stack trace, where the browser supplies one. */
export const errorStack = (error: unknown): string =>
  error instanceof Error ? (error.stack ?? error.message) : String(error);

/** The call's result, or null when it throws: for art that may be missing, or a browser API that may refuse. */
export function orNull<T>(call: () => T): T | null {
  try {
    return call();
  } catch {
    return null;
  }
}
