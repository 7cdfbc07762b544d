/** Reads a 7z file with libarchive. Its calls block, so the page runs this in a worker. */
import type { LibarchiveWasm } from "libarchive-wasm";

export interface ListedFile {
  /** Its position among all entries, folders included. */
  readonly index: number;
  readonly path: string;
  readonly size: number;
}

export interface SevenZipReader {
  /** The regular files. Throws when any data is encrypted, and when there is nothing to list. */
  list(): ListedFile[];
  /** Moves to the start of an entry. */
  seek(index: number): void;
  /** Returns the entry's next bytes; none at its end. */
  read(): Uint8Array<ArrayBuffer>;
}

const REGULAR_FILE = 0o100000;
const CHUNK_BYTES = 1 << 20;
/** The library has 32-bit memory, and needs the whole packed file in it. */
const MAX_FILE_BYTES = 2 ** 31;

export async function openSevenZip(library: LibarchiveWasm, file: Blob): Promise<SevenZipReader> {
  const memory: { HEAP8: Int8Array; _malloc(size: number): number } = library.module;
  const chunk = memory._malloc(CHUNK_BYTES);
  const packed = file.size < MAX_FILE_BYTES ? memory._malloc(file.size) : 0;
  if (packed === 0) throw new RangeError("the 7z file is too large");
  for (let at = 0; at < file.size; at += CHUNK_BYTES) {
    memory.HEAP8.set(new Int8Array(await file.slice(at, at + CHUNK_BYTES).arrayBuffer()), packed + at);
  }

  let archive = 0;
  let current = -1;
  function rewind(): void {
    if (archive !== 0) library.read_free(archive);
    archive = library.read_new_memory(packed, file.size, undefined);
    current = -1;
  }
  function nextEntry(): number {
    current++;
    return library.read_next_entry(archive);
  }

  return {
    list() {
      rewind();
      const files: ListedFile[] = [];
      for (let entry = nextEntry(); entry !== 0; entry = nextEntry()) {
        if (library.entry_filetype(entry) !== REGULAR_FILE) continue;
        files.push({ index: current, path: library.entry_pathname(entry), size: Number(library.entry_size(entry)) });
      }
      if (library.read_has_encrypted_entries(archive) > 0) throw new Error("the 7z file is encrypted");
      const fault = library.error_string(archive);
      if (fault || current === 0) throw new Error(fault || "the 7z file has no entries");
      return files;
    },
    seek(index) {
      // A solid archive can only be unpacked from its start, so going on is far cheaper than going back.
      if (index <= current) rewind();
      while (current < index) if (nextEntry() === 0) throw new RangeError(`the 7z file has no entry ${index}`);
    },
    read() {
      const count = library.read_data(archive, chunk, CHUNK_BYTES);
      return new Uint8Array(memory.HEAP8.slice(chunk, chunk + count).buffer);
    },
  };
}
