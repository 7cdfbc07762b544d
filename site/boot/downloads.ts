/** The files that the engine's start waits for. Its loader fetches them by itself and reports no progress. */

export type Downloads = ReturnType<typeof createDownloads>;

/** `askHost` rejects when the host doesn't answer. */
export function createDownloads(askHost: () => Promise<unknown>) {
  const expected = new Set<string>();
  /** The browser lists a file once all of it has come. */
  const isHere = (address: string) => performance.getEntriesByName(address).length > 0;
  return {
    /** Returns the address of a file that is about to be fetched. */
    expect(address: string): string {
      expected.add(new URL(address, document.baseURI).href);
      return address;
    },
    /** Whether a file is still on its way, from a host that answers. */
    async goOn(): Promise<boolean> {
      if ([...expected].every(isHere)) return false;
      return askHost().then(
        () => true,
        () => false,
      );
    },
  };
}
