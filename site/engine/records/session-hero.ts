/** The session's own hero: position, motion and stats. */

import { fixed, flag, i32, type RecordOf, record, u8, u16, u32 } from "../../lib/record.ts";

/** Used by `q9_session_player_coords`. */
export const Q9_SESSION_PLAYER_COORDS = record(16, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 16),
  x: u32(8), // 16.16
  y: u32(12), // 16.16
});

/** Used by `q9_session_motion`. */
export const Q9_SESSION_MOTION = record(54, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 54),
  framePrecise: u32(40), // frame clock
  frameCountPrecise: u32(44), // length
  direction: u8(50), // 0 to 63
  moving: flag(u8(51)),
  seqMode: u8(52), // mode of the current sequence frame
  seqFrame: u8(53), // frame within that mode
});
export type Q9SessionMotion = RecordOf<typeof Q9_SESSION_MOTION>;

/** Used by `q9_session_player_render_identity`. */
export const Q9_SESSION_RENDER_IDENTITY = record(24, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 24),
  unitType: u32(8), // 0 player, 1 drawn as a monster
  classId: i32(12), // player or monster class
  mode: i32(16),
  weaponClassId: i32(20), // 0 to 13
});

/** Used by `q9_session_resources`. */
export const Q9_SESSION_RESOURCES = record(24, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 24),
  hp: i32(8), // 8.8; the page clears the low 8 bits
  hpMax: i32(12), // 8.8
  mana: i32(16), // 8.8; likewise
  manaMax: i32(20), // 8.8
});

/** Used by `q9_session_hud_orbs`. */
export const HUD_ORB_VALUES = record(24, {
  life: i32(0), // 8.8, smoothed
  lifeMax: i32(4), // 8.8
  mana: i32(8), // 8.8, smoothed
  manaMax: i32(12), // 8.8
  stamina: i32(16), // 8.8, smoothed
  staminaMax: i32(20), // 8.8
});
export type HudOrbValues = RecordOf<typeof HUD_ORB_VALUES>;

/** Used by `q9_session_advancement`; the start of the current level comes from `q9_session_level_threshold`. */
export const ADVANCEMENT_BLOCK = record(52, {
  level: i32(12), // character level
  experience: i32(16), // drawn unsigned
  nextExperience: i32(24), // start of the next level
  statPoints: i32(28), // unspent
  skillPoints: i32(32), // unspent
  strength: i32(36), // without items
  energy: i32(40), // without items
  dexterity: i32(44), // without items
  vitality: i32(48), // without items
});
export type AdvancementBlock = RecordOf<typeof ADVANCEMENT_BLOCK>;

/** Whole points. Used by `q9_session_character_screen`, `q9_realm_client_character_screen`. */
export const CHARACTER_SCREEN_VALUES = record(64, {
  defence: i32(0),
  attackRating: i32(4),
  damageMin: i32(8),
  damageMax: i32(12),
  stamina: i32(16),
  staminaMax: i32(20), // with items
  fire: i32(24), // resistance, clamped
  cold: i32(28),
  lightning: i32(32),
  poison: i32(36),
  nextExperience: i32(40), // start of the next level
  life: i32(44),
  lifeMax: i32(48),
  mana: i32(52),
  manaMax: i32(56),
});
export type CharacterScreenValues = RecordOf<typeof CHARACTER_SCREEN_VALUES>;

/** Used by `q9_client_skilldesc_for_skill`. */
export const SKILL_DESCRIPTION = record(22, {
  titleStr: u16(14), // string index of the other title
  descdam: u16(18), // damage calculation
  descatt: u16(20), // rating calculation
});

/** Used by `q9_client_char_skill_damage`. */
export const SKILL_DAMAGE_CELL = record(16, {
  drawn: i32(0), // 1: the engine gives this hand's damage
  colour: i32(4),
  min: i32(8),
  max: i32(12),
});
