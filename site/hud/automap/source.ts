/** What the automap asks about a level's geometry. A joined game's answers are in `site/joined/realm-world-automap.ts`. */
import type { Engine } from "../../engine/engine.ts";
import { recordAt, recordsAt } from "../../engine/engine-records.ts";
import { Q9_SESSION_ROOM } from "../../engine/records/session-world.ts";
import { LEVEL_RECT, type LevelRect, SEAM_EDGE } from "../../engine/records/terrain.ts";

const NO_RECT: LevelRect = Object.freeze({ x: 0, y: 0, w: 0, h: 0 });

export type AutomapSource = ReturnType<typeof engineAutomapSource>;

/** The answers of the engine's own session, in subtiles. Where it lacks an export, the map stays empty. */
export const engineAutomapSource = (engine: Engine) => ({
  /** Of the current level; an index of `LEVEL_NAMES`. */
  levelType: (): number => (engine.has("q9_session_level_type") ? engine.call("q9_session_level_type") : 0),
  rooms(levelId: number): readonly LevelRect[] {
    const count = engine.has("q9_session_rooms") ? engine.call("q9_session_room_count") : 0;
    if (count <= 0) return [];
    return recordsAt(engine, Q9_SESSION_ROOM, engine.address("q9_session_rooms"), count)
      .filter(({ level }) => level === levelId)
      .map(({ x, y, width, height }) => ({ x, y, w: width, h: height }));
  },
  /** All zero when unknown. */
  levelRect(levelId: number): LevelRect {
    const address = engine.has("q9_session_level_rect") ? engine.address("q9_session_level_rect", levelId) : 0;
    return recordAt(engine, LEVEL_RECT, address) ?? NO_RECT;
  },
  /** Which of its maps the level was built from; null while it is not built. */
  pickedFile(levelId: number): number | null {
    const file = engine.has("q9_session_level_picked_file") ? engine.call("q9_session_level_picked_file", levelId) : -1;
    return file < 0 ? null : file;
  },
  /** Where the current level borders on another, four numbers for each edge. Only the evidence reports them. */
  seamEdges(destinationLevel: number): (readonly number[])[] {
    const count = engine.has("q9_session_seam_edges") ? engine.call("q9_session_seam_edges", destinationLevel) : 0;
    const address = count > 0 ? engine.address("q9_session_seam_edge_data") : 0;
    return address === 0 ? [] : recordsAt(engine, SEAM_EDGE, address, count).map(({ words }) => words);
  },
});
