/**
 * What the page thread and the cache worker share: messages, and one block of memory per range. No message reaches
 * the page thread while it is blocked in a read, so a range's state is a word in the shared block and the worker's
 * message only settles promises.
 */

/** Bytes of a source, and the memory that they go to. */
export interface RangeRequest {
  readonly id: number;
  readonly source: number;
  readonly start: number;
  readonly end: number;
  readonly memory: SharedArrayBuffer;
  /** Whether nobody waits for it: it then leaves the line to the others. */
  readonly isBackground: boolean;
}

export type ToWorker =
  /**
   * The worker replies "ready". Once it has received one message, it receives more even while the page thread is
   * blocked.
   */
  | { readonly kind: "start" }
  | { readonly kind: "source"; readonly id: number; readonly from: string | Blob; readonly size: number }
  | ({ readonly kind: "range" } & RangeRequest)
  /** Somebody now waits for this range. */
  | { readonly kind: "hurry"; readonly id: number }
  /** Nobody waits for this range any more: it leaves the line to the others. */
  | { readonly kind: "rest"; readonly id: number };

export type FromWorker =
  | { readonly kind: "ready" }
  | { readonly kind: "progress"; readonly bytes: number }
  | { readonly kind: "range"; readonly id: number; readonly failure: number | undefined };

export const BLOCK_STATE = { loading: 0, loaded: 1, failed: 2 } as const;

const STATE_WORD = 0;
const FAILURE_WORD = 1;
const PROGRESS_WORD = 2;
const HEAD_BYTES = 12;

export const newBlock = (size: number) => new SharedArrayBuffer(HEAD_BYTES + size);
export const blockBytes = (memory: SharedArrayBuffer) => new Uint8Array(memory, HEAD_BYTES);
/** The words in front of the bytes; the functions below take them. */
export const blockHead = (memory: SharedArrayBuffer) => new Int32Array(memory, 0, HEAD_BYTES / 4);

export const blockState = (head: Int32Array) => Atomics.load(head, STATE_WORD);
export const setBlockState = (head: Int32Array, state: number) => Atomics.store(head, STATE_WORD, state);

/** Grows with each piece that arrives; where it began doesn't matter. */
export const blockProgress = (head: Int32Array) => Atomics.load(head, PROGRESS_WORD);
export const noteProgress = (head: Int32Array, bytes: number) => void Atomics.add(head, PROGRESS_WORD, bytes);

/**
 * The header of a host that sends a piece of a file also from an address of its own, `file?range=0-99`. There it says what
 * came: `0-99/1000`.
 */
export const RANGE_ADDRESSES = "range-addresses";

/** The failure of a range whose file has changed on the host since it was first read. */
export const CHANGED = -1;
/** The HTTP status that ended the request, 0 when there was no response, or `CHANGED`. */
export const blockFailure = (head: Int32Array) => Atomics.load(head, FAILURE_WORD);
export function failBlock(head: Int32Array, status: number): void {
  Atomics.store(head, FAILURE_WORD, status);
  setBlockState(head, BLOCK_STATE.failed);
}
