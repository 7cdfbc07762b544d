/** Tells an engine abort from an ordinary error: an engine that has trapped can't be called again. */

export function isEngineAbort(error: unknown): boolean {
  const text = error instanceof Error ? `${error.name} ${error.message}` : String(error);
  return /\bAborted\(/.test(text) || (/RuntimeError/.test(text) && /abort|unreachable|out of bounds/i.test(text));
}

export interface EngineCallOptions {
  readonly onDead: (error: unknown) => void;
  /** Rethrow ordinary errors; otherwise they count as a call that ran. */
  readonly strict?: boolean;
}

/** Whether the call ran; false when the engine died in it. */
export function callEngine(call: () => void, { onDead, strict = false }: EngineCallOptions): boolean {
  try {
    call();
    return true;
  } catch (error) {
    if (isEngineAbort(error)) {
      onDead(error);
      return false;
    }
    if (strict) throw error;
    return true;
  }
}
