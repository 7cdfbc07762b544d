/** What the render worker does with each message, and its store of archive files. Runs outside a worker too. */

import type { DrawRecord } from "../../drawing/drawlist.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { brighten } from "../../drawing/gamma-ramp.ts";
import { errorMessage, orNull } from "../../lib/errors.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { WorkerEvidence } from "../state/render-wire.ts";
import { type FetchSync, makeFetchSync } from "./file-channel.ts";
import { type FrameContent, unpackFrame } from "./frame-pack.ts";
import type { FrameMessage, FrameMeta, FromWorker, InitMessage, ToWorker } from "./messages.ts";

export interface DrawEnvironment {
  readonly read: ReadAsset;
  readonly documentObject: CanvasSource;
  /** The files that this frame has asked for and that have not arrived yet. */
  readonly missed: ReadonlySet<string>;
}

export interface DrawPass {
  draw(ctx: CanvasRenderingContext2D, frame: FrameContent, meta: FrameMeta): WorkerEvidence;
  /** Called after a frame that missed files: drops the renderers that would remember them as failures. */
  forgetFailures(): void;
}

export interface CoreOptions {
  readonly documentObject: CanvasSource;
  readonly passes: readonly ((env: DrawEnvironment) => DrawPass)[];
  post(message: FromWorker): void;
}

function copyOrNull<T>(value: T): T | null {
  return orNull(() => structuredClone(value));
}

export function createRenderWorkerCore({ documentObject, passes: makers, post }: CoreOptions) {
  /** Null for a file that the archives lack. */
  const store = new Map<string, Uint8Array | null>();
  const missed = new Set<string>();
  const passes = makers.map((make) => make({ read, documentObject, missed }));
  let fetchSync: FetchSync | undefined;
  let ctx: CanvasRenderingContext2D | null = null;
  /** The canvas is the page's world layer. */
  let owned = false;
  let closed = false;

  function read(path: string): Uint8Array {
    const bytes = store.has(path) ? store.get(path) : fetchSync?.(path);
    if (bytes === undefined) {
      missed.add(path);
      throw new Error(`file not loaded ${path}`);
    }
    store.set(path, bytes);
    if (!bytes) throw new Error(`missing file ${path}`);
    return bytes;
  }

  function init({ width, height, sync, canvas }: InitMessage): void {
    owned = canvas !== undefined;
    fetchSync ??= sync && makeFetchSync(sync, post);
    const target = canvas ?? documentObject.createElement("canvas");
    ctx = target.getContext("2d", { alpha: false, willReadFrequently: true }) as CanvasRenderingContext2D;
    resize(width, height);
  }

  /** Setting a canvas's size clears it, even when the size stays the same. */
  function resize(width: number, height: number): void {
    if (ctx && (ctx.canvas.width !== width || ctx.canvas.height !== height))
      Object.assign(ctx.canvas, { width, height });
  }

  function runPasses(target: CanvasRenderingContext2D, frame: FrameContent, meta: FrameMeta): WorkerEvidence {
    const evidence = {};
    for (const pass of passes) {
      try {
        Object.assign(evidence, pass.draw(target, frame, meta));
      } catch (error) {
        // A file that is still on its way makes the frame incomplete; it is no reason to give the worker up.
        if (missed.size === 0) throw error;
      }
    }
    return evidence;
  }

  function drawFrame({ seq, packed, wantList }: FrameMessage): void {
    if (!ctx || closed) throw new Error("frame before init");
    if (!packed || !("terrain" in packed ? packed.terrain : packed.buf)) throw new Error("frame without packed buffer");
    const outerList = globalThis.__q9DrawList;
    const list: DrawRecord[] | null = wantList ? [] : null;
    globalThis.__q9DrawList = list;
    missed.clear();
    // What a pass leaves undrawn would otherwise show the last frame, brightened a second time.
    if (owned) ctx.clearRect(0, 0, ctx.canvas.width, ctx.canvas.height);
    try {
      const evidence = copyOrNull(runPasses(ctx, unpackFrame(packed), packed.meta));
      // The page's ramp reaches only the game canvas.
      if (owned) brighten(ctx);
      const incomplete = missed.size > 0;
      if (incomplete) {
        for (const pass of passes) pass.forgetFailures();
        post({ type: "need", paths: [...missed] });
      }
      post({ type: "drawlist", seq, list, evidence, incomplete });
    } finally {
      globalThis.__q9DrawList = outerList;
    }
  }

  function dispatch(message: ToWorker): void {
    const type: unknown = message?.type;
    if (typeof type !== "string") throw new Error("bad message");
    if (message.type === "init") init(message);
    else if (message.type === "resize") resize(message.width, message.height);
    else if (message.type === "frame") drawFrame(message);
    else if (message.type === "files") for (const [path, bytes] of message.files) store.set(path, bytes ?? null);
    else if (message.type === "close") {
      closed = true;
      store.clear();
    } else throw new Error(`unknown message type ${type}`);
  }

  return {
    /** Posts the replies. A failure is one of them, and never stops the worker. */
    handle(message: ToWorker): void {
      try {
        dispatch(message);
      } catch (error) {
        const seq = message?.type === "frame" ? message.seq : undefined;
        post({ type: "error", seq, message: errorMessage(error) });
      }
    },
  };
}
