/** The page's end of the render worker: posts frames, serves the files it asks for, and compares the two draw logs. */
import { type DrawListDiff, diffDrawLists } from "../../drawing/draw-comparison.ts";
import type { DrawRecord } from "../../drawing/drawlist.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { RenderMode, WorkerEvidence } from "../state/render-wire.ts";
import { answerRequest, createFileChannel } from "./file-channel.ts";
import { frameTransferList } from "./frame-pack.ts";
import type { DrawListMessage, FromWorker, PackedFrame, ToWorker } from "./messages.ts";

/** Further frames are dropped, so that a slow worker never builds up a queue of stale ones. */
const MAX_IN_FLIGHT = 3;

const TERRAIN_OPS = ["floor", "shadowtile", "roof", "wall"];
const UNIT_OPS = ["unit", "dcc"];
const COVERED: ReadonlySet<string> = new Set([...TERRAIN_OPS, ...UNIT_OPS]);

/** The records that are compared. The HUD's can't be told from those of the panels, which only the page draws. */
const covers = ({ op }: DrawRecord) => COVERED.has(op);

const COMPARED_FIELDS = ["op", "path", "frame", "hash", "x", "y", "mode"] as const;

const sameDraws = (a: readonly DrawRecord[], b: readonly DrawRecord[]) =>
  a.length === b.length && a.every((record, i) => COMPARED_FIELDS.every((field) => record[field] === b[i]![field]));

const noStats = () => ({
  /** Comparisons made. */
  frames: 0,
  matched: 0,
  mismatched: 0,
  dropped: 0,
  errors: 0,
  incomplete: 0,
  firstMismatchSeq: null as number | null,
  firstDiff: null as DrawListDiff | null,
  firstError: null as string | null,
});

export interface HostOptions {
  readonly worker: Pick<Worker, "postMessage" | "terminate" | "onmessage" | "onerror">;
  readonly mode: RenderMode;
  readonly read: ReadAsset;
  /** The worker has drawn a complete frame. */
  onDrawn(seq: number, evidence: WorkerEvidence | null): void;
  onError(message: string): void;
}

export type RenderHost = ReturnType<typeof createRenderHost>;
export type HostStats = ReturnType<RenderHost["stats"]>;

export function createRenderHost({ worker, mode, read, onDrawn, onError }: HostOptions) {
  const stats = noStats();
  const channel = createFileChannel();
  const inFlight = new Set<number>();
  /** The page's draw logs of the frames in flight. */
  const mainLists = new Map<number, readonly DrawRecord[]>();
  /** The paths that were answered with null, and are not read again. */
  const missing = new Set<string>();
  const send = (message: ToWorker, transfer: Transferable[] = []) => worker.postMessage(message, transfer);

  function readFile(path: string): Uint8Array | null {
    try {
      return read(path);
    } catch {
      missing.add(path);
      return null;
    }
  }

  function serve(paths: readonly string[], request: number | undefined): void {
    if (channel && request !== undefined) {
      answerRequest(channel, request, readFile(paths[0] ?? ""));
      return;
    }
    const files = paths.filter((path) => !missing.has(path)).map((path) => [path, readFile(path)] as const);
    if (files.length > 0) send({ type: "files", files });
  }

  function compare(seq: number, main: readonly DrawRecord[], drawn: readonly DrawRecord[]): void {
    stats.frames++;
    if (sameDraws(main, drawn)) {
      stats.matched++;
      return;
    }
    stats.mismatched++;
    stats.firstMismatchSeq ??= seq;
    stats.firstDiff ??= diffDrawLists(main, drawn);
  }

  function takeDrawList({ seq, list, evidence, incomplete }: DrawListMessage): void {
    if (incomplete) {
      stats.incomplete++;
      return;
    }
    onDrawn(seq, evidence);
    const main = mainLists.get(seq);
    if (main && list) compare(seq, main, list.filter(covers));
  }

  function fail(message: string): void {
    stats.errors++;
    stats.firstError ??= message;
    onError(message);
  }

  worker.onerror = (event) => fail(event.message || "worker error");
  worker.onmessage = ({ data }: MessageEvent<FromWorker>) => {
    if (data.type === "need") return serve(data.paths, data.sync);
    if (data.type === "drawlist") takeDrawList(data);
    else fail(data.message);
    if (data.seq === undefined) return;
    inFlight.delete(data.seq);
    mainLists.delete(data.seq);
  };

  return {
    /** `canvas` is the page's world layer; it moves to the worker. */
    init(width: number, height: number, canvas?: OffscreenCanvas): void {
      send({ type: "init", width, height, sync: channel, canvas }, canvas ? [canvas] : []);
    },
    resize: (width: number, height: number) => send({ type: "resize", width, height }),
    /** Returns false when the frame was dropped. */
    post(seq: number, packed: PackedFrame): boolean {
      if (inFlight.size >= MAX_IN_FLIGHT) {
        stats.dropped++;
        return false;
      }
      send({ type: "frame", seq, packed, wantList: mode === "t" }, frameTransferList(packed));
      inFlight.add(seq);
      return true;
    },
    /** Keeps the page's draw log of a frame in flight until the worker's arrives. */
    recordMain(seq: number, list: readonly DrawRecord[]): void {
      if (inFlight.has(seq)) mainLists.set(seq, list.filter(covers));
    },
    close: () => send({ type: "close" }),
    terminate: () => worker.terminate(),
    stats: () => ({ ...stats, inFlight: inFlight.size, pendingMain: mainLists.size }),
  };
}
