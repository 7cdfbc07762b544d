/** The tick worker, traces and probes, which only automation calls. */

export interface DiagnosticExports {
  // Worker, traces, probes

  /** Handle; 0 or missing: no worker. */
  q9_web_worker_start(size: number): number;
  /** Non-zero: up. */
  q9_web_worker_ready(handle: number): number;
  /** Hands n ticks over. */
  q9_web_worker_post(handle: number, ticks: number): void;
  /** The tick's result. */
  q9_web_worker_wait(handle: number): number;
  /** Ends the worker. */
  q9_web_worker_park(handle: number): void;
  /** Memory size in bytes. */
  q9_web_worker_heap_bytes(): number;
  /** 1: passed. */
  q9_web_worker_selftest(handle: number, kind: number, text: string): number;
  /** Trace lines. The arguments named by a letter are constants of the trace. */
  q9_client_frame_g(
    phase: number,
    a: number,
    b: number,
    c: number,
    d: number,
    e: number,
    f: number,
    viewY: number,
    g: number,
    edge: number,
    h: number,
    gate: number,
    rain: number,
    edges: number,
  ): string;
  q9_client_frame_tail_g(first: number, tick: number, pump: number): string;
  q9_client_frame_outer_g(first: number, tick: number): string;
  q9_client_frame_clock_begin(first: number, tick: number): void;
  q9_client_loading_g(
    first: number,
    pairA: number,
    pairB: number,
    width: number,
    height: number,
    limit: number,
  ): string;
  /** "hex:hex" pairs. See `TRACE_MONSTER`. */
  q9_client_loading_pairs(
    list: bigint,
    count: number,
    rooms: bigint,
    roomCount: number,
    heroX: number,
    heroY: number,
  ): string;
  /** Rooms. */
  q9_session_hero_near_rooms(out: bigint): number;
  q9_session_client_assign_g(): string;
  q9_session_room_walk_g(reserved: number): string;
  q9_session_view_y(): number;
  q9_session_a8880_edx(): number;
  q9_session_level_drawedges(): number;
  q9_dg_flag8(): number;
  q9_txt_probe(name: string): string;
  /** See `PRNG_CHECK`. */
  q9_prng_check(low: number, high: number, max: number, count: number, out: bigint): void;
  /** See `INTERACT_FIELDS`. */
  q9_interact_count_check(fields: bigint, count: number): number;
  q9_client_window_handle_pin(value: number): void;
  q9_client_window_handle(): number;
  q9_client_10001_pin(value: number): void;
  q9_client_10001(ignored: number): number;
  q9_client_10002_pin(index: number, byte: number): void;
  q9_client_10002(ignored: number, index: number): number;
  q9_client_1230_pin(base: number, count: number): void;
  q9_client_1230(index: number): number;
  q9_client_1300_pin(base: number, count: number): void;
  q9_client_1300(index: number): number;
  q9_client_1580_pin(base: number, count: number): void;
  q9_client_1580(index: number): number;
  q9_client_15b0_pin(base: number, count: number): void;
  q9_client_15b0(index: number): number;
  q9_client_1260_pin(base: number, count: number, secondCount: number, field: number): void;
  q9_client_1260(index: number): number;
  q9_client_1330(low: number, high: number, count: number): number;
  q9_client_1330_lo(): number;
  q9_client_1330_hi(): number;
  q9_client_1380(low: number, high: number, count: number): number;
  q9_client_1380_lo(): number;
  q9_client_1380_hi(): number;
  q9_client_18d0(low: number, high: number, range: number, base: number): number;
  q9_client_18d0_seed(word: number): number;
  q9_client_2dc0(low: number, high: number, max: number, min: number): number;
  q9_client_2dc0_seed(word: number): number;
  q9_client_1400_pin(
    room: number,
    x0: number,
    y0: number,
    w: number,
    h: number,
    count: number,
    a: number,
    b: number,
    c: number,
  ): void;
  /** Room index; -1: none. */
  q9_client_1400(room: number, x: number, y: number): number;
  q9_client_1630(type: number, present: number, sx: number, dx: number): number;
  q9_client_1660(type: number, present: number, sx: number, dx: number): number;
  q9_client_17b0(index: number, count: number, field: number, inRange: number): number;
  q9_client_2d50(a: number, b: number, c: number, d: number, e: number, f: number, g: number): number;
  q9_client_1a60(u: number, type: number, e: number, index: number): number;
}
