/** Reads of the local game's hero: stats, items, skills and panels. */

export interface SessionHeroExports {
  // Hero

  /** 0 or missing: no precise point, sounds have no listener. See `Q9_SESSION_PLAYER_COORDS`. */
  q9_session_player_coords(): bigint;
  /** 0 or missing: no frame clock. See `Q9_SESSION_MOTION`. */
  q9_session_motion(): bigint;
  /** 0 or missing: drawn as its class. See `Q9_SESSION_RENDER_IDENTITY`. */
  q9_session_player_render_identity(): bigint;
  /** 0 or missing: no form. See `MONSTER_ANIMATION_RECORD`. */
  q9_session_player_form_actor(): bigint;
  /** 0 or missing: life from the header, no mana. See `Q9_SESSION_RESOURCES`. */
  q9_session_resources(): bigint;
  /** 0..13: hth, bow, 1hs, 1ht, stf, 2hs, 2ht, xbw, 1js, 1jt, 1ss, 1st, ht1, ht2; any other throws. */
  q9_session_player_weapon_class_id_for_presentation_mode(mode: number): number;
  /** Item id; 0: none. */
  q9_session_left_hand_weapon(unit: bigint): number;
  /** Raw (life, mana and stamina in 1/256). */
  q9_session_player_stat(stat: number, layer: number): number;
  /** Without items; missing: no difference shown. */
  q9_session_player_base_stat(stat: number): number;
  /** Carried gold. */
  q9_session_player_gold(): number;
  /** 1: held. */
  q9_session_player_has_state(state: number): number;
  /** 1: run; missing: walk. */
  q9_session_run_state(): number;
  /** 1: taken; missing: never. */
  q9_session_toggle_run(on: number): number;
  /** 0 or 1, the active set; missing: 0. */
  q9_session_weapon_switch(): number;
  /** `WEAPON_HANDS` bits; -1 or missing: unknown. */
  q9_session_weapon_hands(): number;
  /** 0: no hero; missing: no orb values. See `HUD_ORB_VALUES`. */
  q9_session_hud_orbs(out: bigint): number;
  /** 0: none. See `ADVANCEMENT_BLOCK`. */
  q9_session_advancement(): bigint;
  /** Experience at which the current level began. */
  q9_session_level_threshold(): number;
  /** 0: cannot; missing: no rows. See `CHARACTER_SCREEN_VALUES`. */
  q9_session_character_screen(out: bigint): number;
  /** Whole points; called once the export above exists. */
  q9_session_character_stamina_base(): number;

  // Items

  /** Item id; 0 or missing: none. */
  q9_session_cursor_item(): number;
  /** 0: no title. */
  q9_session_item_title(id: number, out: bigint, capacity: number): number;
  /** Lines written; 0: none. */
  q9_session_item_lines(id: number, out: bigint, capacity: number): number;
  /** 1..9. */
  q9_session_item_quality(id: number): number;
  /** Item flags. */
  q9_session_item_flags(id: number): number;
  /** Negative: no vendor open. */
  q9_session_item_sell_value(id: number): number;
  /** `BOX_STATE` bits; 0: no such item; missing: the page's rule. */
  q9_session_item_box_state(id: number): number;
  /** Unidentified items carried. */
  q9_session_unidentified_count(): number;
  /** Missing: 0 or -1. */
  q9_session_stash_gold(what: number): number;
  /** 0 or missing: none. See `SESSION_INVENTORY_ITEM`. */
  q9_session_inventory_items(type: number, id: number, countOut: bigint): bigint;

  // Skills

  /** Records. See `Q9_SESSION_SKILL`. */
  q9_session_class_skills(out: bigint, capacity: number): number;
  /** Records; missing: none. See `Q9_SESSION_SKILL_CHOICE`. */
  q9_session_skill_choices(out: bigint, capacity: number): number;
  /** Missing: -1 and -1. See `SESSION_SELECTED_SKILLS`. */
  q9_session_selected_skills(): bigint;
  /** 0 or missing: a plate without figures. See `SKILL_DESC_LINE`. */
  q9_session_skill_desc(skill: number, level: number, out: bigint): number;
  /** Low 16 bits name index, high 16 short text index; missing: no name plate. */
  q9_session_skill_strings(skill: number): number;
  /** 1/256 mana. */
  q9_session_skill_mana(skill: number, level: number): number;
  /** Skill id; -1: unbound; read every frame of a local session. */
  q9_session_hotkey_skill(slot: number): number;
  /** 1 left, 0 right. */
  q9_session_hotkey_hand(slot: number): number;
  /** The page never calls it, so its arguments are left open. */
  q9_session_hotkey_assign(...args: (number | bigint)[]): number;
  /** Refused casts so far; missing: silent. */
  q9_session_cast_refused_seq(): number;
  /** The last refused skill. */
  q9_session_cast_refused_skill(): number;

  // Panels

  /** 0: no such grid. See `INVENTORY_GRID_LAYOUT`. */
  q9_session_inventory_layout(record: number, resolution: number, out: bigint, capacity: number): number;
  /** The hero's inventory record; negative: none. */
  q9_session_player_inventory_record(): number;
  /** 0: none; missing: the built-in layout. See `INVENTORY_COMPONENTS`. */
  q9_session_inventory_components(record: number, resolution: number, out: bigint, capacity: number): number;
  /** Belts record of the worn belt; missing: 2, no belt. */
  q9_session_belt_index(): number;
  /** Boxes, at most 16; 0: no belt drawn. See `BELT_BOXES`. */
  q9_session_belt_boxes(record: number, resolution: number, out: bigint, capacityWords: number): number;
  /** 0, more than 64 or missing: empty. See `HIRELING_ROSTER_RECORD`. */
  q9_session_hireling_roster(countOut: bigint): bigint;
  /** Rows. See `WAYPOINT_ROW`. */
  q9_session_waypoints(out: bigint, capacityWords: number): number;
  /** Non-zero once: opened, waypoint id u32 written; 0: none. */
  q9_session_take_waypoint_menu(out: bigint): number;
  /** Code bytes written: 16 stash, 21 cube, 17 close. See `UI_EVENT_CODE`. */
  q9_session_take_ui_events(out: bigint, capacity: number): number;
  /** 0: 48 zero words. See `QUEST_RECORD`. */
  q9_session_quest_record(): bigint;
  /** 0 or 1; other: cannot answer. */
  q9_session_quest_flag(record: number, flag: number): number;
  /** 0: taken; missing: no quest states. */
  q9_session_client_packet(packet: bigint, length: number): number;
  /** Bytes the call above composed. */
  q9_session_packet_stream_length(): number;
  /** 0: none. */
  q9_session_packet_stream(): bigint;
}
