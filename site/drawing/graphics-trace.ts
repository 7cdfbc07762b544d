/**
 * A trace of the calls that the game's own graphics library would get, for comparing frames with it.
 * It is on only while the page global `__q9G` holds a list; automation puts it there. Most lines come
 * ready-made from the engine, whose exports for it are all optional.
 */

import type { Engine } from "../engine/engine.ts";
import type { ArgumentsOf, ExportLike, TextExport } from "../engine/exports/exports.ts";

declare global {
  /** The lines of the trace. */
  var __q9G: string[] | null | undefined;
  var __q9GTick: number | undefined;
  /** False while the engine itself accounts for the cels of the control panel. */
  var __q9GHud: boolean | undefined;
  var __q9GPump: unknown;
  /** Set when the engine's own walk through the rooms replaces the page's. */
  var __q9GEngineWalk: unknown;
  /** Whether the engine has walked the rooms of this frame. */
  var __q9GWalked: boolean | undefined;
  var __q9GLoading: boolean | undefined;
}

/** What no small number reaches: a pointer, or a negative value. */
const POINTER = 0x100000;
const CEL_DRAW = 10041;

let firstTick: number | null = null;

const tracing = () => Array.isArray(globalThis.__q9G);
const currentTick = () => globalThis.__q9GTick ?? 0;

function append(body: string): void {
  if (tracing()) globalThis.__q9G?.push(`${currentTick()} G ${body}`);
}

const printed = (value: number) => (value >>> 0 >= POINTER ? "*" : value.toString(16));

/** One call: its ordinal and its arguments. */
function gCall(ordinal: number, first: number, second: number, ...more: number[]): void {
  if (tracing()) append(`${ordinal} ${[first, second, ...more].map(printed).join(",")}`);
}

export function gCelDraw(x: number, y: number, mode: number): void {
  if (globalThis.__q9GHud !== false) gCall(CEL_DRAW, 0, 0, POINTER, x, y, POINTER, mode, 0);
}

/** Calls that the engine has written down, one a line. */
export function gLines(text: string): void {
  for (const line of text.split("\n")) if (line !== "") append(line);
}

/** A unit of the world, by its type, class and mode. */
export function gUnit(unit: readonly number[] | null | undefined, worldX: number, worldY: number): void {
  if (!unit || !tracing() || globalThis.__q9GLoading || globalThis.__q9GWalked) return;
  const identity = unit.map((value) => (value >>> 0).toString(16)).join(":");
  append(`${CEL_DRAW} unit u=${identity} at=${Math.round(worldX)},${Math.round(worldY)}`);
}

/** What the loading screen does before the first frame; `frame` asks the engine for the lines of one step. */
export function gLoadingWalk(
  frame: (first: number, second: number, opening: 0 | 1) => string,
  monsters: number,
  pairs: Iterable<readonly [number, number]>,
  rooms = 9,
): void {
  if (!tracing()) return;
  gLines(frame(0, 0, 1));
  gCall(10083, 0, rooms, 1);
  for (let i = 0; i < monsters; i++) gCall(10043, 1, 1);
  for (const [first, second] of pairs) gLines(frame(first, second, 0));
  gCall(10022, 0, 0, POINTER);
  gCall(10061, 0, 0, POINTER);
  gCall(10061, 0, 0, POINTER);
}

/** The calls that every frame makes: phase 0 before the rooms are drawn, phase 1 after. */
export function gFrame(engine: Engine, phase: 0 | 1, gate = 0): void {
  if (!tracing()) return;
  const number = (name: ExportLike<[], number>, absent: number) => (engine.has(name) ? engine.call(name) : absent);
  const text = <Name extends TextExport>(name: Name, ...args: ArgumentsOf<Name>) =>
    engine.has(name) ? engine.text(name, ...args) : "";
  const tick = currentTick();
  if (phase === 0 && gate !== 0) firstTick = tick;
  const first = tick === firstTick ? 1 : 0;

  const engineDrawsPanel = engine.has("q9_client_frame_tail_g");
  if (phase === 0) globalThis.__q9GHud = !engineDrawsPanel;
  else if (engineDrawsPanel) {
    gLines(text("q9_client_frame_tail_g", first, tick, globalThis.__q9GPump ? 1 : 0));
    globalThis.__q9GHud = true;
  }

  const engineWalk = Boolean(globalThis.__q9GEngineWalk);
  const viewY = engineWalk ? number("q9_session_view_y", 0x164c0) : 0x164c0;
  const edge = engineWalk ? number("q9_session_a8880_edx", 0x1720) : 0x1720;
  const rain = engineWalk ? Math.max(0, number("q9_session_level_rain", 1)) : 1;
  const edges = number("q9_session_level_drawedges", 0) > 0 ? 1 : 0;
  let frame = text("q9_client_frame_g", phase, 1, 0, 1, 0xff, 0, 0, viewY, 0x22, edge, 8, gate, rain, edges);

  const walked = phase === 0 && engineWalk && engine.has("q9_session_room_walk_g");
  globalThis.__q9GWalked = walked;
  if (walked) {
    if (engine.has("q9_client_frame_clock_begin")) engine.call("q9_client_frame_clock_begin", first, tick);
    const rooms = text("q9_session_room_walk_g", 0);
    if (number("q9_dg_flag8", 1) === 0) frame = frame.replace(/^10047 8,0\n10013 8,0/m, "10047 0,0\n10013 0,0");
    gLines(frame);
    gLines(rooms);
    return;
  }
  gLines(frame);
  if (phase === 1) gLines(text("q9_client_frame_outer_g", first, tick));
}
