/**
 * Runs around every frame's draw: starts the worker with the first frame that it can draw, sends it each one after,
 * and in world mode hands the world over to it, or back to the page when it fails.
 */
import type { DrawRecord } from "../../drawing/drawlist.ts";
import type { RenderWire, WorkerEvidence } from "../state/render-wire.ts";
import type { PackedFrame } from "./messages.ts";
import { createRenderHost, type HostOptions, type RenderHost } from "./render-host.ts";
import { report, reportStartFailure } from "./wire-globals.ts";
import { canHaveWorldLayer, createWorldLayer, type WorldLayer } from "./world-layer.ts";

interface WireOptions extends Pick<HostOptions, "mode" | "read"> {
  /** The game canvas. */
  readonly canvas: HTMLCanvasElement;
  startWorker(): HostOptions["worker"];
  /** Whether the current frame is one that the worker can draw. */
  ready(): boolean;
  pack(): PackedFrame;
}

export function createRenderWire({ mode, read, canvas, startWorker, ready, pack }: WireOptions): RenderWire {
  /** After a failure the page draws everything until it is reloaded. */
  let hasFailed = false;
  let host: RenderHost | null = null;
  let layer: WorldLayer | null = null;
  let evidence: WorkerEvidence | null = null;
  let seq = 0;
  /** The last frame that the worker has drawn. */
  let drawnSeq = 0;
  /** The last frame of the game before: the worker may still be drawing it when the next hero's begins. */
  let endedSeq = 0;
  /** The draw log that the wire itself has armed; null while a script records the frame, which the page then draws. */
  let ownList: DrawRecord[] | null = null;
  /** Where this frame begins in the draw log. */
  let listStart = 0;

  function stop(): void {
    hasFailed = true;
    layer?.remove();
    host?.close();
    host?.terminate();
    layer = null;
    host = null;
  }

  function fallBack(reason: string): void {
    stop();
    report({ renderMode: `0:${reason}` });
  }

  function onDrawn(frame: number, drawn: WorkerEvidence | null): void {
    if (!layer) return;
    evidence = drawn ?? evidence;
    drawnSeq = frame;
    report({ renderMode: "w" });
  }

  function onError(message: string): void {
    if (layer) fallBack(`worker: ${message}`);
  }

  function start(): void {
    if (mode === "w" && !canHaveWorldLayer(canvas)) {
      fallBack("unsupported");
      return;
    }
    try {
      layer = mode === "w" ? createWorldLayer(canvas) : null;
      host = createRenderHost({ worker: startWorker(), mode, read, onDrawn, onError });
      host.init(canvas.width, canvas.height, layer?.offscreen);
      window.__q9RenderHost = host;
    } catch (error) {
      stop();
      reportStartFailure(mode, error);
    }
  }

  function post(to: RenderHost): void {
    layer?.fit();
    to.resize(canvas.width, canvas.height);
    to.post(++seq, pack());
    if (mode === "t") to.recordMain(seq, globalThis.__q9DrawList?.slice(listStart) ?? []);
    report({ renderCounters: to.stats() });
  }

  const ownsWorld = () => host !== null && drawnSeq > endedSeq && ownList !== null && ready();

  return {
    get ownsWorld() {
      return ownsWorld();
    },
    get evidence() {
      return ownsWorld() ? evidence : null;
    },
    begin() {
      // The wire's own list is still there after a frame that threw.
      const armed = globalThis.__q9DrawList;
      ownList = armed && armed !== ownList ? null : [];
      if (ownList) globalThis.__q9DrawList = ownList;
      listStart = globalThis.__q9DrawList?.length ?? 0;
    },
    end() {
      try {
        if (hasFailed) return;
        if (!ready()) endedSeq = seq;
        else if (host) post(host);
        else start();
      } finally {
        if (ownList) globalThis.__q9DrawList = undefined;
      }
    },
  };
}
