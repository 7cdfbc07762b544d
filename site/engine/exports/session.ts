/** The game that runs inside the engine: its life cycle, saves and commands. */

export interface SessionExports {
  // Life of a game

  /** Never called: its presence says that the engine can host a single-player game. */
  q9_session_create(): void;
  q9_session_create_stream(stream: number): void;
  /** Arms the next create alone. */
  q9_session_join_units(on: number): void;
  /** Next new character alone. */
  q9_session_join_reveal(mode: number): void;
  /** Non-zero: made; 0: refused. */
  q9_session_create_class(
    seed: number,
    difficulty: number,
    actIndex: number,
    level: number,
    playerClass: number,
  ): number;
  /** 0: made; other: the save's error code. See `SAVE_FILE_HEADER`. */
  q9_session_create_from_save(file: bigint, length: number, difficulty: number): number;
  q9_session_client_map_start(): void;
  /** Games made so far; missing: a replaced game is not joined again. */
  q9_session_creates(): number;
  q9_session_set_character_name(name: string): number;
  /** Non-zero: taken; 0: refused; missing: the engine's own flags hold. */
  q9_session_set_client_flags(expansion: number, hardcore: number): number;
  /** 0x04 hardcore, 0x20 expansion; missing: 0 on the death screen, an expansion game elsewhere. */
  q9_session_client_flags(): number;
  /** "" or missing: the hero is called "PLAYER". */
  q9_session_character_name(): string;
  /** Bits 0 to 7 difficulty, 0x100 expansion, bits 16 to 23 class. */
  q9_session_game_flags(): number;
  /** Game ticks; missing: the client counts its own. */
  q9_session_game_frame(): number;
  q9_session_tick(ticks: number): number;
  /** Missing: plain reads. */
  q9_session_hold_world(on: number): void;
  q9_session_destroy(): void;
  /** 0 day, 1 dusk, 2 night, 3 dawn; missing: 0. */
  q9_session_period_of_day(): number;
  /** Film 1..7, taken once; negative or missing: none. */
  q9_session_next_movie_request(): number;
  /** The automation switch `skills` alone calls it. */
  q9_session_fixture_skill_level(skill: number, level: number): void;

  // Saves and stash

  /** File length; 0 or negative: failed. See `SAVE_FILE_HEADER`. */
  q9_session_save_q9s(out: bigint, capacity: number): number;
  /** Shown as "save failed (<code>)". */
  q9_session_save_q9s_error(): number;
  /** File length; 0 or negative: no file; missing: no map is kept. See `AUTOMAP_SAVE_CELL`, `MA0_FILE`. */
  q9_session_save_ma0(cells: bigint, count: number, out: bigint, capacity: number): number;
  /** Length of the rewritten file; 0 or negative: refused. See `SAVE_FILE_HEADER`. */
  q9_session_convert_expansion(file: bigint, length: number, difficulty: number, out: bigint, capacity: number): number;
  /** Non-zero: taken; 0: tables not loaded yet, called again after the create. */
  q9_session_configure_coffrel_stash_grid(big: number, singlePlayer: number): number;
  /** Section length; 3 or less: none. See `ITEM_SECTION`. */
  q9_session_stash_export(out: bigint, capacity: number): number;
  /** Negative: failed. */
  q9_session_stash_clear(): number;
  /** 0: done. See `ITEM_SECTION`. */
  q9_session_stash_insert(section: bigint, length: number): number;
  /** 0: refused. */
  q9_session_set_stat(stat: number, value: number): number;

  // Walking, commands, automap

  /** Non-zero: the hero can stand there. */
  q9_session_walkable(x: number, y: number): number;
  /** Why the last move was refused. */
  q9_session_move_reason(): number;
  /** Fills a `WALK_PROBE`. The page never calls it, so its arguments are left open. */
  q9_session_walk_probe(...args: (number | bigint)[]): number;
  q9_session_command_use_item(item: number): number;
  q9_session_command_use_item_action(target: number, usedItem: number): number;
  /** 1: done; 2: more than 50 subtiles away; 3: take the level transition. */
  q9_session_command_warp(destination: number, warpId: number): number;
  /** Non-zero: within 4 subtiles. */
  q9_session_warp_tile_in_interact_range(destination: number, warpId: number): number;
  /** Automap type 0..35. */
  q9_session_level_type(): number;
  /** 0: zeros. See `LEVEL_RECT`. */
  q9_session_level_rect(level: number): bigint;
  /** -1: not built. */
  q9_session_level_picked_file(level: number): number;
  /** Edges. */
  q9_session_seam_edges(destination: number): number;
  /** 0: none. See `SEAM_EDGE`. */
  q9_session_seam_edge_data(): bigint;
}
