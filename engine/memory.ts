/**
 * The engine's memory: one little-endian heap that grows by moving into a larger buffer, so a view taken before a
 * call may be stale after it. It is shared memory, like that of an engine with threads, so the browser's restrictions
 * on shared memory apply here too.
 */
import { type Fields, joinBytes, type RecordLayout } from "../site/lib/record.ts";

export interface EngineMemory {
  readonly HEAPU8: Uint8Array<SharedArrayBuffer>;
  /** A view of the current heap. Don't keep it across an allocation. */
  readonly view: DataView;
  /** An address that is a multiple of 16. */
  malloc(bytes: number): number;
  free(address: number): void;
  /** Reads the NUL-terminated string at an address; address 0 is the empty string. */
  text(address: number): string;
  /** Allocates a copy of these bytes. */
  place(bytes: Uint8Array): number;
  /** Copies bytes into the caller's buffer and returns their number; 0 when they don't fit. */
  put(address: number, bytes: Uint8Array, capacity?: number): number;
  /** Allocates a NUL-terminated string. */
  placeText(text: string): number;
  /** Writes a NUL-terminated string into the caller's buffer, truncated to fit. */
  writeText(address: number, capacity: number, text: string): void;
}

const ALIGNMENT = 16;
const FIRST_SIZE = 16 * 1024 * 1024;

interface Block {
  address: number;
  size: number;
}

const fromUtf8 = new TextDecoder();
const toUtf8 = new TextEncoder();

/** `onGrow` is called with every new buffer, the first one included. */
export function createMemory(onGrow: (buffer: SharedArrayBuffer) => void = () => {}): EngineMemory {
  let heap = new Uint8Array(new SharedArrayBuffer(0));
  let view = new DataView(heap.buffer);
  const used = new Map<number, number>();
  /** Free blocks in order of address; adjacent ones are merged. */
  const free: Block[] = [];

  function grow(bytes: number): void {
    const buffer = new SharedArrayBuffer(Math.max(FIRST_SIZE, heap.length * 2, heap.length + bytes));
    const grown = new Uint8Array(buffer);
    grown.set(heap);
    // Address 0 means "none", so the first block is never given away.
    const start = Math.max(ALIGNMENT, heap.length);
    heap = grown;
    view = new DataView(buffer);
    release(start, buffer.byteLength - start);
    onGrow(buffer);
  }
  grow(0);

  function release(address: number, size: number): void {
    let next = free.findIndex((block) => block.address > address);
    if (next < 0) next = free.length;
    const before = free[next - 1];
    const after = free[next];
    const joinsBefore = before !== undefined && before.address + before.size === address;
    const joinsAfter = after !== undefined && address + size === after.address;
    if (joinsBefore) before.size += size + (joinsAfter ? after.size : 0);
    else if (joinsAfter) Object.assign(after, { address, size: size + after.size });
    else free.splice(next, 0, { address, size });
    if (joinsBefore && joinsAfter) free.splice(next, 1);
  }

  const memory: EngineMemory = {
    get HEAPU8() {
      return heap;
    },
    get view() {
      return view;
    },
    malloc(bytes) {
      const size = Math.ceil(Math.max(1, bytes) / ALIGNMENT) * ALIGNMENT;
      let place = free.findIndex((block) => block.size >= size);
      if (place < 0) {
        grow(size);
        place = free.length - 1;
      }
      const block = free[place] as Block;
      const { address } = block;
      block.address += size;
      block.size -= size;
      if (block.size === 0) free.splice(place, 1);
      used.set(address, size);
      return address;
    },
    free(address) {
      if (address === 0) return;
      const size = used.get(address);
      if (size === undefined) throw new RangeError(`free of ${address}, where nothing is allocated`);
      used.delete(address);
      release(address, size);
    },
    text(address) {
      if (address === 0) return "";
      return fromUtf8.decode(heap.slice(address, heap.indexOf(0, address)));
    },
    place(bytes) {
      const address = memory.malloc(bytes.length);
      heap.set(bytes, address);
      return address;
    },
    put(address, bytes, capacity = Number.POSITIVE_INFINITY) {
      if (bytes.length > capacity) return 0;
      heap.set(bytes, address);
      return bytes.length;
    },
    placeText: (text) => memory.place(toUtf8.encode(`${text}\0`)),
    writeText(address, capacity, text) {
      const room = new Uint8Array(capacity - 1);
      const { written } = toUtf8.encodeInto(text, room);
      heap.set(room.subarray(0, written), address);
      heap[address + written] = 0;
    },
  };
  return memory;
}

/**
 * A reusable buffer for one export's results: each result overwrites the previous one, at the same address if it
 * fits.
 */
export function keptBlock(memory: EngineMemory): (bytes: Uint8Array) => bigint {
  let address = 0;
  let capacity = 0;
  return (bytes) => {
    if (address === 0 || bytes.length > capacity) {
      memory.free(address);
      address = memory.malloc(bytes.length);
      capacity = bytes.length;
    }
    memory.HEAPU8.set(bytes, address);
    return BigInt(address);
  };
}

type Values<F extends Fields> = Parameters<RecordLayout<F>["write"]>[2];

/** The same for an export whose results are records. */
export function keptRecords<F extends Fields>(memory: EngineMemory, layout: RecordLayout<F>) {
  const keep = keptBlock(memory);
  return (...records: readonly Values<F>[]): bigint => keep(joinBytes(records.map(layout.bytes)));
}

/** Writes a string into the caller's buffer and returns its number of lines; an empty string writes nothing. */
export function writeLines(memory: EngineMemory, address: number, capacity: number, text: string): number {
  if (text === "") return 0;
  memory.writeText(address, capacity, text);
  return text.split("\n").length;
}

/** Writes records back to back into the caller's buffer, with 0 for missing fields; returns their number. */
export function writeRecords<F extends Fields>(
  memory: EngineMemory,
  address: number,
  layout: RecordLayout<F>,
  records: readonly Values<F>[],
): number {
  memory.HEAPU8.fill(0, address, address + records.length * layout.size);
  records.forEach((values, index) => {
    layout.write(memory.view, address + index * layout.size, values);
  });
  return records.length;
}
