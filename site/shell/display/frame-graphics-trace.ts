/** Adds a frame to the draw-call trace, which runs only while a script keeps a list in `__q9G`. */
import { gFrame, gLines, gLoadingWalk } from "../../drawing/graphics-trace.ts";
import type { Engine } from "../../engine/engine.ts";
import type { SnapshotEntity } from "../../engine/parsers/session-snapshot.ts";
import { HERO_NEAR_ROOMS_BYTES, TRACE_MONSTER } from "../../engine/records/diagnostics.ts";
import { UNIT_TYPE } from "../../engine/values.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";

declare global {
  /** Subtiles around the hero whose monsters the traced loading screen counts. */
  var __q9GJoinRadius: number | undefined;
}

const JOIN_RADIUS = 40;
const FIRST_FRAME_GATE = 0x273c;
const LOADING_VIEW = [640, 480, 0x7fffffff] as const;

const tracing = (shell: Shell) => Array.isArray(globalThis.__q9G) && engineIsReady(shell);

export function traceFrameStart(shell: Shell): void {
  globalThis.__q9GLoading = false;
  if (!tracing(shell)) return;
  const engine = engineOf(shell);
  const first = globalThis.__q9G?.length === 0 && engine.has("q9_client_loading_g");
  globalThis.__q9GLoading = first;
  if (first) {
    const { n, rooms, pairs } = clientMonsters(engine, shell.game.session?.snapshot().entities ?? []);
    gLoadingWalk(
      (a, b, opening) => engine.text("q9_client_loading_g", opening, a, b, ...LOADING_VIEW),
      n,
      pairs,
      rooms,
    );
  } else if (engine.has("q9_session_client_assign_g")) gLines(engine.text("q9_session_client_assign_g"));
  gFrame(engine, 0, first ? FIRST_FRAME_GATE : 0);
}

export function traceFrameEnd(shell: Shell): void {
  if (tracing(shell)) gFrame(engineOf(shell), 1);
}

/** The monsters near the hero, and the engine's value pair for each room that the loading screen steps through. */
function clientMonsters(engine: Engine, units: readonly SnapshotEntity[]) {
  const hero = units.find(({ type }) => type === UNIT_TYPE.player);
  if (!hero) return { n: 0, rooms: undefined, pairs: [] };
  const radius = globalThis.__q9GJoinRadius ?? JOIN_RADIUS;
  const near = units.filter(
    ({ type, x, y }) => type === UNIT_TYPE.monster && Math.max(Math.abs(x - hero.x), Math.abs(y - hero.y)) <= radius,
  );
  const { size } = TRACE_MONSTER;
  return engine.withScratch(HERO_NEAR_ROOMS_BYTES, (roomsAt) =>
    engine.withScratch(size * Math.max(1, near.length), (listAt) => {
      near.forEach(({ classId, x, y }, i) =>
        TRACE_MONSTER.write(engine.view(listAt + i * size, size), 0, { class: classId, x, y }),
      );
      const rooms = engine.call("q9_session_hero_near_rooms", BigInt(roomsAt));
      const text = engine.text(
        "q9_client_loading_pairs",
        BigInt(listAt),
        near.length,
        BigInt(roomsAt),
        rooms,
        hero.x,
        hero.y,
      );
      const pairs = [...text.matchAll(/(\w+):(\w+)/g)].map(
        ([, a = "", b = ""]) => [Number.parseInt(a, 16), Number.parseInt(b, 16)] as const,
      );
      return { n: near.length, rooms, pairs: pairs.slice(0, Math.max(0, rooms - 1)) };
    }),
  );
}
