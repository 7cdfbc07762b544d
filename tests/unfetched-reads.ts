/**
 * Finds what a page reads without having fetched it. Over a network, each such read stops the page until the file has
 * come.
 */
import assert from "node:assert/strict";
import type { Page } from "playwright-core";
import { openArchive } from "../engine/files/archive.ts";
import type { ModuleFs } from "../engine/streamfs/mount-file.ts";
import type { StreamFs } from "../site/engine/stream-fs.ts";
import { openMpq } from "../site/files/mpq-index.ts";
import { latin1 } from "../site/lib/tables.ts";

interface UnfetchedRead {
  readonly archive: string;
  readonly pos: number;
  /** The functions that led to it, innermost first. */
  readonly readers: readonly string[];
}

declare global {
  interface Window {
    reportUnfetchedRead(read: UnfetchedRead): void;
  }
}

/**
 * Runs in the page before its own scripts. What is fetched comes a little later, and alone: of the sample's small
 * archives, a piece as large as the page's own fetches would also bring files that nobody has asked for.
 */
function fetchFilesAlone(): void {
  const ANSWER_MS = 20;
  const arrived = new Map<string, (readonly [from: number, to: number])[]>();
  const arrivedOf = (path: string) => arrived.get(path) ?? [];
  const isThere = (path: string, pos: number, len: number) =>
    arrivedOf(path).some(([from, to]) => from <= pos && pos + len <= to);
  const add = (path: string, pos: number, len: number) =>
    void arrived.set(path, [...arrivedOf(path), [pos, pos + len]]);

  const arrive = (path: string, pos: number, len: number) =>
    new Promise<void>((resolve) => {
      // A test may hold the page's clock, which moves its intervals.
      const timer = setInterval(() => {
        clearInterval(timer);
        add(path, pos, len);
        resolve();
      }, ANSWER_MS);
    });

  function noteRead(archive: string, pos: number, len: number): void {
    if (isThere(archive, pos, len)) return;
    add(archive, pos, len);
    const calls = new Error().stack?.matchAll(/at (?:async )?(\S+) \(/g) ?? [];
    // The first two are this function and its caller.
    const readers = Array.from(calls, ([, name = ""]) => name).slice(2);
    window.reportUnfetchedRead({ archive, pos, readers });
  }

  const watch = (files: StreamFs): StreamFs => ({
    ...files,
    mount(path, url, size) {
      files.mount(path, url, size);
      const { stream_ops } = (window.Module as unknown as { FS: ModuleFs }).FS.lookupPath(path).node;
      const { read } = stream_ops;
      stream_ops.read = (stream, heap, offset, length, position) => {
        noteRead(path, position, Math.min(length, size - position));
        return read(stream, heap, offset, length, position);
      };
    },
    async fetched(path, pos, len, signal) {
      signal?.throwIfAborted();
      await arrive(path, pos, len);
      signal?.throwIfAborted();
    },
    holds: isThere,
    warm: arrive,
    readAt(path, pos, len) {
      noteRead(path, pos, len);
      return files.readAt(path, pos, len);
    },
  });

  Error.stackTraceLimit = 50;
  let current: StreamFs;
  Object.defineProperty(window, "StreamFS", {
    get: () => current,
    set(files: StreamFs) {
      current = watch(files);
    },
  });
}

/** Call it before the page loads. The function that it returns fails if anything was read that hadn't been fetched. */
export async function watchReads(page: Page): Promise<() => Promise<void>> {
  const reads: UnfetchedRead[] = [];
  await page.exposeFunction("reportUnfetchedRead", (read: UnfetchedRead) => void reads.push(read));
  await page.addInitScript(fetchFilesAlone);
  return async () => {
    const files = await Promise.all(reads.map((read) => fileOf(page, read)));
    const found = files.map((file, i) => `${file}, read by ${reads[i]!.readers.join(" < ")}`);
    assert.deepEqual(found, []);
  };
}

async function fileOf(page: Page, { archive, pos }: UnfetchedRead): Promise<string> {
  const response = await fetch(new URL(archive, page.url()));
  const bytes = new Uint8Array(await response.arrayBuffer());
  const readAt = (start: number, len: number) => bytes.subarray(start, start + len);
  const list = latin1(openArchive(readAt)!.read("(listfile)")!);
  const { find } = openMpq(readAt)!;
  const isThere = (name: string) => {
    const entry = find(name);
    return entry && entry.pos <= pos && pos < entry.pos + entry.csize;
  };
  return list.split(/[\r\n;]+/).find(isThere) ?? `${archive} at ${pos}`;
}
