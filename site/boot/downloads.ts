/** Follows what arrives while the engine starts. Its loader fetches by itself and reports no progress. */

export type Downloads = ReturnType<typeof followDownloads>;

export function followDownloads() {
  const { fetch } = window;
  let received = 0;
  let hasEnded = false;

  async function count({ body }: Response): Promise<void> {
    const reader = body?.getReader();
    for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) received += piece.value.length;
  }

  window.fetch = async (...asked) => {
    const response = await fetch(...asked);
    // A download that breaks off is its caller's concern.
    if (!hasEnded) count(response.clone()).catch(() => {});
    return response;
  };

  return {
    /** Grows with every piece of a fetched file or an archive, and with every script that is complete. */
    arrived: (): number =>
      received + (window.__streamfsStats?.received ?? 0) + performance.getEntriesByType("resource").length,
    /** This `fetch` stays: to put the old one back would undo what others have put in its place since. */
    end(): void {
      hasEnded = true;
    },
  };
}
