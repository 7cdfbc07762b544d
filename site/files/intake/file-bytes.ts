/** Small helpers for the player's files. */

export const OCTET_STREAM = "application/octet-stream";

/** Returns fewer bytes where the blob ends early. */
export const readSlice = async (blob: Blob, start: number, length: number): Promise<Uint8Array<ArrayBuffer>> =>
  new Uint8Array(await blob.slice(start, start + length).arrayBuffer());

export const binaryFile = (content: BlobPart, name: string): File => new File([content], name, { type: OCTET_STREAM });

/** The kind of a browser's error, such as "QuotaExceededError"; "" when it has none. */
export const errorName = (error: unknown): string => (error as Partial<Error> | null)?.name ?? "";
