/** Nobody looks at a black page for longer. A download that takes more goes on for the next film. */
const PATIENCE_MS = 10_000;

/** Fails when the work takes too long; `who` is whom the error names. */
export async function inTime<T>(work: Promise<T>, who: string): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(`${who} gave no answer within ${PATIENCE_MS} ms`)), PATIENCE_MS);
  });
  try {
    return await Promise.race([work, tooLate]);
  } finally {
    clearTimeout(timer);
  }
}
