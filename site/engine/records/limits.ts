/**
 * How much the page takes from one engine call. Whoever writes the records never exceeds it, and the page clamps to it.
 */
import type { ExportName } from "../exports/exports.ts";

/** Records, by the export that carries them. */
export const MOST_RECORDS = Object.freeze({
  q9_session_rooms: 2048,
  q9_realm_client_rooms: 1820,
  q9_session_units: 2048,
  q9_session_warps: 256,
  q9_realm_client_warps: 910,
  q9_session_object_presentations: 4096,
  q9_session_item_presentations: 4096,
  q9_realm_client_take_missile_sounds: 128,
  q9_realm_client_object_units: 910,
  q9_realm_client_take_object_events: 64,
  q9_realm_client_take_unit_fx: 96,
  q9_realm_client_unit_marks: 128,
  q9_realm_client_npc_alerts: 256,
  q9_realm_client_items: 512,
  q9_realm_client_ground_items: 512,
  q9_realm_client_pets: 64,
  q9_session_class_skills: 128,
  q9_session_skill_choices: 128,
  q9_realm_client_skill_choices: 128,
  q9_session_hireling_roster: 64,
  q9_session_waypoints: 64,
  q9_session_take_ui_events: 64,
  q9_client_draw_orbs: 16,
  q9_client_draw_hud_buttons: 4,
  q9_client_loadbar_rects: 3,
  q9_client_area_name_block: 12,
  q9_session_take_sounds: 32,
  q9_ambient_take: 64,
} satisfies Partial<Record<ExportName, number>>);

/** Bytes, where an export fills a buffer with text or with blocks of no fixed size. */
export const MOST_BYTES = Object.freeze({
  /** Archive paths of tile libraries, NUL-ended and back to back, one byte a character; "" and "0" are no entries. */
  q9_session_level_tile_files: 4096,
  q9_session_seam_tile_files: 4096,
  q9_drlg_client_tile_files: 4096,
  /** The name, then LF and the base name when it differs; UTF-8 and a NUL. */
  q9_session_item_title: 128,
  q9_realm_client_item_title: 256,
  /**
   * Property lines parted by LF, UTF-8 and a NUL. A line may begin with 0x01 and one character: a digit is its
   * `TEXT_COLOUR`, "v" a white label with a blue value.
   */
  q9_session_item_lines: 512,
  q9_realm_client_item_lines: 1024,
  q9_client_belt_draw: 4096,
  q9_session_save_q9s: 16384,
  q9_session_stash_export: 16384,
} satisfies Partial<Record<ExportName, number>>);
