/** The client's state in a joined game: packet feed, players, units and map. */

export interface JoinedWorldExports {
  // Feed and clock

  /**
   * Above 0: applied; 0: none applied; negative: refused and the client state emptied, which ends the game; -5: the act
   * cannot load, archives not mounted.
   */
  q9_realm_client_player_feed(packets: bigint, length: number): number;
  /** Optional. */
  q9_realm_client_player_reset(): void;
  /** Optional. */
  q9_realm_client_set_difficulty(difficulty: number): void;
  /** Optional. */
  q9_realm_client_items_set_expansion(expansion: number): void;
  /** Missing: nothing moves. */
  q9_realm_client_motion_tick(): number;
  /** 5 bytes written, taken once; 0 or missing: none pending. */
  q9_realm_client_take_resync(out: bigint): number;

  // Players

  /** 0: no player selected. See `REALM_PLAYER_RECORD`. */
  q9_realm_client_player_state(): bigint;
  /** Roster indices. */
  q9_realm_client_player_count(): number;
  /** 0: none. See `REALM_PLAYER_RECORD`. */
  q9_realm_client_player_at(index: number): bigint;
  /** 0: no clock, drawn standing. See `REALM_PLAYER_MOTION`. */
  q9_realm_client_player_motion_at(index: number): bigint;
  /** Skill id. */
  q9_realm_client_player_used_skill_at(index: number): number;
  /** 0: no other form. See `MONSTER_ANIMATION_RECORD`. */
  q9_realm_client_player_form_at(index: number, out: bigint): number;
  /** Called only without `q9_realm_client_hero_stat`. */
  q9_realm_client_player_stat(guid: number, stat: number): number;
  /** Missing: 0, no gold and no stat totals. */
  q9_realm_client_hero_stat(stat: number, layer: number, base: number): number;
  /** 0: empty orbs. See `REALM_RESOURCES`. */
  q9_realm_client_resources(): bigint;
  /** 0: no player; missing: the server's bare stats. See `CHARACTER_SCREEN_VALUES`. */
  q9_realm_client_character_screen(expansion: number, out: bigint): number;
  /** `WEAPON_HANDS` bits; -1: no player. */
  q9_realm_client_weapon_hands(): number;
  q9_realm_client_roster_count(): number;
  /** Missing: empty. See `REALM_ROSTER_ENTRY`. */
  q9_realm_client_roster(): bigint;

  // Units

  q9_realm_client_monster_count(): number;
  /** 0 with a count above 0 fails. See `REALM_MONSTER_RECORD`. */
  q9_realm_client_monsters(): bigint;
  q9_realm_client_monster_death_mode_event_count(): number;
  /** Read and kept; missing: none. See `REALM_DEATH_MODE_EVENT`. */
  q9_realm_client_monster_death_mode_events(): bigint;
  /** Cached for the connection; "" or missing: the page tries HTH, 1HS, 1HT, 2HS, 2HT. */
  q9_realm_client_monster_cof_path(classId: number, drawnMode: number): string;
  /** 0 or missing: never hostile, so no monster can be attacked. See `REALM_UNIT_INFO`. */
  q9_realm_client_unit_info(type: number, guid: number): bigint;
  /** 0 or missing: unknown, the unit jumps. See `UNIT_PRECISE`. */
  q9_realm_client_unit_precise(type: number, guid: number, out: bigint): number;
  /** 0 or missing: the life byte of S packets serves. See `UNIT_LIFE`. */
  q9_realm_client_unit_life(type: number, guid: number, out: bigint): number;
  /** Class of the last hit; 0: none. */
  q9_realm_client_unit_hit_class(type: number, guid: number): number;
  /** 1: held; missing: no state overlays on the hero. */
  q9_realm_client_unit_state(type: number, guid: number, state: number): number;
  /** Records; negative or above the capacity fails; missing: the joined game fails. See `REALM_OBJECT_UNIT`. */
  q9_realm_client_object_units(out: bigint, capacity: number): number;
  /** Records, taken once. See `REALM_OBJECT_EVENT`. */
  q9_realm_client_take_object_events(out: bigint, capacity: number): number;
  q9_realm_client_missile_count(): number;
  /** 0 with a count above 0 fails. See `REALM_MISSILE_RECORD`. */
  q9_realm_client_missiles(): bigint;
  /** Records, taken once by whichever asks first. See `REALM_MISSILE_SOUND_RECORD`. */
  q9_realm_client_take_missile_sounds(out: bigint, capacity: number): number;
  /** Records, taken once. See `REALM_UNIT_FX_RECORD`. */
  q9_realm_client_take_unit_fx(out: bigint, capacity: number): number;
  /** The tick the records are timed against. */
  q9_realm_client_unit_fx_tick(): number;
  /** 0 or missing: none. See `JOINED_CORPSE_LIST`. */
  q9_realm_client_corpses(): bigint;
  /** Records; missing: none. See `UNIT_MARK`. */
  q9_realm_client_unit_marks(out: bigint, capacity: number): number;
  q9_realm_client_portal_count(): number;
  /** Missing: empty. See `REALM_PORTAL_ENTRY`. */
  q9_realm_client_portals(): bigint;

  // World

  /** 0: no world. See `REALM_WORLD_STATE`. */
  q9_realm_client_world_state(): bigint;
  /** 0: before the first S 0x59. See `SESSION_SNAPSHOT_HEADER`. */
  q9_realm_client_snapshot(): bigint;
  /** Records; the caller clamps it. See `Q9_SESSION_ROOM`. */
  q9_realm_client_rooms(out: bigint, capacityBytes: number): number;
  /** Records, followed by one u32 guid each. See `Q9_SESSION_WARP`, `WARP_TILE_GUID`. */
  q9_realm_client_warps(out: bigint, capacityBytes: number): number;
  /** 0 or missing: drawn unlit. See `LIGHTMAP_BLOCK`. */
  q9_realm_client_lightmap(ambient: number, tier: number): bigint;
  /** 0: zeros. See `LEVEL_RECT`. */
  q9_realm_client_level_rect(level: number): bigint;
  /** Negative: none. */
  q9_realm_client_level_picked_file(level: number): number;
  /** Edges; 0 or negative: none. */
  q9_realm_client_seam_edges(destination: number, here: number): number;
  /** 0: none. See `SEAM_EDGE`. */
  q9_realm_client_seam_edge_data(): bigint;
  q9_realm_client_session_event_count(): number;
  /** Missing: no message lines, and the stash and the cube never open. See `REALM_SESSION_EVENT`. */
  q9_realm_client_session_events(): bigint;
  /** Missing: the line has no text. */
  q9_realm_client_session_event_text(index: number): string;
  /** After each read of at least one event. */
  q9_realm_client_session_events_clear(): void;
  /** Missing: no item in use. See `REALM_GAME_SESSION`. */
  q9_realm_client_game_session(): bigint;
  /** 0: before S 0x01; missing: the character list's flags. See `JOINED_GAME_INFO`. */
  q9_realm_client_game_info(out: bigint): number;
  /** S 0x01 seen; 0 or missing: none. See `REALM_GAME_UI`. */
  q9_realm_client_game_ui(out: bigint): number;
  /** 0: none. See `REALM_GAME_CHAT`. */
  q9_realm_client_game_chat(): bigint;
  q9_realm_client_game_chat_count(): number;
  /** Film index of the next S 0x61; -1 or missing: none. */
  q9_realm_client_take_movie(): number;

  // Client map builder

  /** Non-zero: data tables loaded; called until then. */
  q9_drlg_init(): number;
  /** Tiles of the revealed rooms; 0: the scene does not come up. */
  q9_drlg_client_tile_count(): number;
  /** 0 with a count of 0; missing: no joined scene at all. See `Q9_SESSION_TILE`. */
  q9_drlg_client_tiles(): bigint;
  /** 0: none; called when the count is above 0. See `TILE_ENTRY`. */
  q9_drlg_client_tile_entries(): bigint;
  /** Slots written; 0: the scene does not come up. */
  q9_drlg_client_tile_files(out: bigint, capacity: number): number;
  /** 0: no client room there. See `Q9_DRLG_CLIENT_ROOM_INFO`. */
  q9_drlg_client_room_info(x: number, y: number, level: number, out: bigint): number;
}
