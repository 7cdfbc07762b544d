/** Reads of the local game's world: units, terrain, light and sounds. */

export interface SessionWorldExports {
  // World records

  /** 0: the read fails. See `SESSION_SNAPSHOT_HEADER`. */
  q9_session_snapshot(): bigint;
  /** Level id; missing: a full read. */
  q9_session_snapshot_level(): number;
  /** Level id of the hero, after every tick. */
  q9_session_player_level(): number;
  q9_session_room_count(): number;
  /** Missing: header alone, no units, objects or items. See `Q9_SESSION_ROOM`. */
  q9_session_rooms(): bigint;
  q9_session_unit_count(): number;
  /** Missing: as for the rooms. See `Q9_SESSION_UNIT`. */
  q9_session_units(): bigint;
  q9_session_unit_coord_count(): number;
  /** Missing: units jump from subtile to subtile. See `Q9_SESSION_UNIT_COORD`. */
  q9_session_unit_coords(): bigint;
  /** Called without `has` once rooms and units exist. */
  q9_session_unit_facing_count(): number;
  /** See `Q9_SESSION_UNIT_FACING`. */
  q9_session_unit_facings(): bigint;
  /** Hits of this tick. */
  q9_session_hit_packet_count(): number;
  /** Missing: no hit marks. See `Q9_SESSION_HIT_PACKET`. */
  q9_session_hit_packets(): bigint;
  q9_session_unit_overlay_count(): number;
  /** Missing: none. See `Q9_SESSION_UNIT_OVERLAY`. */
  q9_session_unit_overlays(): bigint;
  q9_session_unit_state_count(): number;
  /** Missing: none. See `Q9_SESSION_UNIT_STATE`. */
  q9_session_unit_states(): bigint;
  /** Raised when the state is set again. */
  q9_session_state_set_seq(type: number, id: number, state: number): number;
  q9_session_monster_animation_count(): number;
  /** Missing: no monster is drawn. See `MONSTER_ANIMATION_RECORD`. */
  q9_session_monster_animations(): bigint;
  q9_session_missile_animation_count(): number;
  /** Missing: no missile is drawn. See `MISSILE_ANIMATION_RECORD`. */
  q9_session_missile_animations(): bigint;
  q9_session_object_presentation_count(): number;
  /** Missing: no objects. See `OBJECT_PRESENTATION_RECORD`. */
  q9_session_object_presentations(): bigint;
  q9_session_item_presentation_count(): number;
  /** Missing: no items. See `ITEM_PRESENTATION_RECORD`. */
  q9_session_item_presentations(): bigint;
  /** Called without `has` once item presentations exist. See `ITEM_COLOUR_BYTE`. */
  q9_session_item_colours(): bigint;
  /** 2-byte aligned; missing: no remap. See `ITEM_INV_COLOUR`. */
  q9_session_item_inv_colours(): bigint;
  q9_session_item_socket_count(): number;
  /** Missing: no socket art. See `Q9_SESSION_ITEM_SOCKETS`. */
  q9_session_item_sockets(): bigint;
  q9_session_warp_count(): number;
  /** Missing: no exits. See `Q9_SESSION_WARP`. */
  q9_session_warps(): bigint;
  /** Called without `has` once warps exist. See `Q9_SESSION_WARP_ORIGIN`. */
  q9_session_warp_origins(): bigint;
  /** Bytes written; 0 or a throw: no result, every monster hostile, nobody to talk to. See `UNIT_KIND_BYTE`. */
  q9_session_unit_kinds(out: bigint, count: number): number;
  /** Bytes written; 0 or a throw: no alert. See `UNIT_ALERT_BYTE`. */
  q9_session_npc_speech_alerts(out: bigint, count: number): number;
  /** 0 or missing: unknown. See `SESSION_UNIT_INFO`. */
  q9_session_unit_info(type: number, id: number): bigint;
  /** -2147483648: no such unit or stat. */
  q9_session_unit_stat(type: number, id: number, stat: number, layer: number): number;

  // Terrain, light, weather

  /** Read every frame of a local session, joined or not. */
  q9_session_tile_count(): number;
  /** 0: none. See `Q9_SESSION_TILE`. */
  q9_session_tiles(): bigint;
  /** Missing: the whole list is parsed afresh every frame. See `TILE_ENTRY`. */
  q9_session_tile_entries(): bigint;
  /** Missing: no wall fades. See `TILE_COORD_LIST`. */
  q9_session_tile_coordlists(): bigint;
  /** List under the hero; missing: as for the entries. */
  q9_session_player_coordlist(): number;
  /** Subtile; called without `has` once entries and the hero's list exist. */
  q9_session_player_x(): number;
  q9_session_player_y(): number;
  /** Slots written; 0: no terrain at entry. */
  q9_session_level_tile_files(out: bigint, capacity: number): number;
  q9_session_seam_tile_count(): number;
  /** Missing: the neighbouring level is not drawn. See `Q9_SESSION_TILE`. */
  q9_session_seam_tiles(): bigint;
  /** See `TILE_ENTRY`. */
  q9_session_seam_tile_entries(): bigint;
  /** See `TILE_COORD_LIST`. */
  q9_session_seam_tile_coordlists(): bigint;
  /** Slots written. */
  q9_session_seam_tile_files(out: bigint, capacity: number): number;
  /** 0 or missing: drawn unlit. See `LIGHTMAP_BLOCK`. */
  q9_session_lightmap(ambient: number, tier: number): bigint;
  q9_session_active_near_feed_count(): number;
  /** Called when the count is above 0; missing: floors keep their order. See `Q9_SESSION_ACTIVE_NEAR_FEED_RECORD`. */
  q9_session_active_near_feed(): bigint;
  /** The level's `Rain` value; -1 or missing: dry. */
  q9_session_level_rain(): number;

  // Sounds and messages

  /**
   * Whole events written, at most 32; missing: the whole sound drain stops, footsteps, ambience and rain with it. See
   * `UNIT_SOUND_EVENT`.
   */
  q9_session_take_sounds(out: bigint, capacityWords: number): number;
  /** 0 or missing: none. See `OBJECT_MESSAGE`. */
  q9_session_take_object_message(out: bigint): number;
  /** Sound row, returned once; 0 or missing: none. */
  q9_session_monster_idle_take(id: number): number;
  /** 1..6; missing: class 1. */
  q9_session_floor_class_level(type: number, id: number, level: number): number;
  /** Missing: none. See `MISSILE_BIRTH`. */
  q9_session_missile_births(countOut: bigint): bigint;
  /** 0: the client lacks it; missing: it has it. */
  q9_session_missile_on_client(id: number): number;
  /** Missing: 0. */
  q9_session_client_unit_roll(id: number): number;
  /** Both 0 or missing: none. */
  q9_session_missile_bolt_seed(id: number, word: number): number;
  /** 1: a shrine took life without a hit; missing: no. */
  q9_session_shrine_hp_loss(): number;
}
