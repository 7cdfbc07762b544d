/** The classic script that defines the page global `StreamFS`, with its worker and its memory of the last visit. */
import type { StreamFs } from "../../site/engine/stream-fs.ts";
import { archivePath, FILM_ARCHIVES } from "../../site/files/archive-roles.ts";
import { createChunkCache, type RecordedRead } from "./chunk-cache.ts";
import { type ModuleFs, mountFile } from "./mount-file.ts";
import type { FromWorker, ToWorker } from "./protocol.ts";

declare global {
  /** Set by tests, whose every page starts with an empty cache and would fetch the whole game. */
  var fetchOnlyWhatIsRead: boolean | undefined;
}

const READS_KEY = "q9.streamfs.reads";
const SAVE_DELAY_MS = 1000;

const workerUrl = new URL("streamfs-worker.js", (document.currentScript as HTMLScriptElement).src);

/** Storage may be unavailable, and its content can't be trusted. */
function readPreviousVisit(): RecordedRead[] {
  try {
    const reads: unknown = JSON.parse(localStorage.getItem(READS_KEY) ?? "[]");
    if (!Array.isArray(reads)) return [];
    return reads.filter((read) => typeof read?.[0] === "string" && Number.isSafeInteger(read[1]) && read[1] >= 0);
  } catch {
    return [];
  }
}

function saveVisit(reads: readonly RecordedRead[]): void {
  try {
    localStorage.setItem(READS_KEY, JSON.stringify(reads));
  } catch {
    // The next visit starts without them.
  }
}

function createStreamFs(): StreamFs {
  let worker: Worker | undefined;
  let saveDue = false;
  let started: Promise<void> | undefined;

  function post(message: ToWorker): void {
    if (!worker) throw new Error("streamfs: not started");
    worker.postMessage(message);
  }

  const { receive, ...files } = createChunkCache({
    post,
    resolveUrl: (url) => new URL(url, document.baseURI).href,
    now: () => performance.now(),
    later: (work) => void setTimeout(work),
    previousReads: readPreviousVisit(),
    filmArchives: FILM_ARCHIVES.map(archivePath),
    readsAhead: () => !globalThis.fetchOnlyWhatIsRead,
    // Without the engine, nothing else is of use.
    isLineFree: () => window.__q9?.ready === true,
    onFirstRead(reads) {
      if (saveDue) return;
      saveDue = true;
      setTimeout(() => {
        saveDue = false;
        saveVisit(reads);
      }, SAVE_DELAY_MS);
    },
  });

  function start(): Promise<void> {
    return new Promise((resolve, reject) => {
      worker = new Worker(workerUrl);
      worker.addEventListener("error", (event) => reject(new Error(`streamfs: ${event.message || "no worker"}`)));
      worker.addEventListener("message", ({ data }: MessageEvent<FromWorker>) => {
        if (data.kind === "ready") resolve();
        else receive(data);
      });
      post({ kind: "start" });
    });
  }

  function createEngineFile(path: string, size: number): void {
    const { FS } = (globalThis as unknown as { Module: { FS: ModuleFs } }).Module;
    mountFile(FS, path, size, (pos, len) => files.readAt(path, pos, len));
  }

  return Object.freeze<StreamFs>({
    ...files,
    mount(path, url, size) {
      files.register(path, url, size);
      createEngineFile(path, size);
    },
    mountBlob(path, blob, size) {
      files.registerBlob(path, blob, size);
      createEngineFile(path, size);
    },
    init() {
      started ??= start();
      started.catch(() => {});
    },
    async ready() {
      await started;
    },
  });
}

globalThis.StreamFS = createStreamFs();
Object.defineProperty(globalThis, "__streamfsStats", { get: () => StreamFS.stats() });
