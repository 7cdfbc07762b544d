/** Rules of sounds and effects: music, ambience, unit sounds, missiles and weather. */

export interface SoundExports {
  // Music, ambience, movement sounds

  /** Non-zero: start the level's song. */
  q9_client_level_music_due(level: number, active: number, changedTick: number, tick: number): number;
  /** Field 0 < 0 or missing: the page reads the tables. */
  q9_client_level_music(level: number, field: number): number;
  q9_client_level_music_path(level: number): string;
  /** Any negative or missing: no ambience. */
  q9_client_ambient_select(level: number, period: number, field: number): number;
  /** 2 cast on the ground, 7 on a unit, taken once; other: nothing. */
  q9_client_take_local_action(): number;
  /** Non-zero: the hero moves by a move command. */
  q9_client_explicit_move(): number;
  /** Non-zero: a footfall; missing: the first step alone. */
  q9_client_footstep_due(
    phase: number,
    total: number,
    step: number,
    footfalls: number,
    reserved1: number,
    ticksSince: number,
    reserved2: number,
  ): number;
  /** Sound row; 0 or missing: silent. */
  q9_client_monster_footstep_row(
    classId: number,
    mode: number,
    clockBefore: number,
    cycle: number,
    step: number,
    tick: number,
    lastTick: number,
    floor: number,
  ): number;
  /** Second row; 0 or missing: none. */
  q9_client_monster_footstep_layer(classId: number): number;
  /** Next sale sound row; 0, negative or missing: none. */
  q9_client_4bc80_take_sound(): number;

  // Unit sounds and the client sound list

  /** Sound row; negative or missing: silent. */
  q9_client_unit_sound_event_row(
    type: number,
    classId: number,
    event: number,
    own: number,
    tauntRow: number,
    skillRow: number,
  ): number;
  /** Rows; missing: the page's own cues alone. */
  q9_client_unit_mode_sounds(
    type: number,
    id: number,
    classId: number,
    typeFlags: number,
    superUnique: number,
    mode: number,
    hitClass: number,
    weapon: number,
    flags: number,
    roll: number,
  ): number;
  /** Rows; called once the export above exists. */
  q9_client_unit_impact_sounds(type: number, classId: number, hitClass: number, mode: number): number;
  /**
   * Low 16 bits row, high 16 kind (1 impact, 2 hit, 3 death, 4 attack, 5 weapon, 6 skill, 7 swing, 8 block, 9 kick).
   */
  q9_client_unit_mode_sound_at(index: number): number;
  /** Ticks; missing: 0. */
  q9_client_unit_mode_sound_delay_at(index: number): number;
  q9_client_unit_mode_sound_stamp(): number;
  /** Entries started; missing: every cue plays at once. */
  q9_client_play_sound_pump(now: number): number;
  q9_client_play_sound_started(index: number, field: number): number;
  /** Handle; 0: not queued. */
  q9_client_play_sound_submit(
    row: number,
    unitKey: number,
    delay: number,
    flags: number,
    reserved1: number,
    reserved2: number,
  ): number;
  /** Optional. */
  q9_client_play_sound_voices(voices: number): void;
  /** Once per handle; optional. */
  q9_client_play_sound_ended(handle: number): void;
  /** 0: still queued. */
  q9_client_play_sound_state(handle: number): number;
  q9_client_play_sound_hero(unitKey: number): void;
  /** Non-zero: busy. */
  q9_client_play_sound_busy(): number;
  q9_client_play_sound_reset(low: number, high: number, pinned: number): void;
  /** Row of the group to play; missing: the row itself. */
  q9_client_play_sound_variant(row: number): number;

  // Missiles, weather, floors

  /** -1 no class, 0 no row. See `MISSILE_FIELD`. */
  q9_client_missile_field(classId: number, field: number): number;
  /** Sound row; 0: none. */
  q9_client_missile_born_row(classId: number): number;
  /** See `MISSILE_BIRTH_RULE`. */
  q9_client_missile_birth(classId: number, out: bigint): void;
  /** See `MISSILE_REMOVAL_RULE`. */
  q9_client_missile_removal(classId: number, ticks: number, own: number, out: bigint): void;
  q9_client_vrelmark_missile_count(): number;
  /** Missing: the server's missiles stay. See `VRELMARK_MISSILE_RECORD`. */
  q9_client_vrelmark_missiles(): bigint;
  /** Lines; missing: the page's own drops. */
  q9_client_weather_lines(w: number, h: number, reserved: number): number;
  /** See `WEATHER_LINE`. */
  q9_client_weather_lines_ptr(): bigint;
  /** Non-zero: drawn; missing: the same half-open test. */
  q9_client_floor_submit_visible(
    left: number,
    top: number,
    right: number,
    bottom: number,
    x: number,
    y: number,
  ): number;
  /** Bit 0 BlocksLight, the rest DrawUnder; negative or missing: the page reads the table. */
  q9_client_object_shadow_row(classId: number, mode: number): number;

  // Sound rules and ambience

  /** Bits 0 to 7 gain, 8 to 15 pan; missing: the page's equal rule. */
  q9_sound_spatial(dy: number, dx: number, height: number): number;
  /** Hundredths of a decibel; missing: the page's equal rule. */
  q9_sound_pan_level(code: number): number;
  /** Told when the level changed; optional. */
  q9_ambient_level(level: number): void;
  /** Records; missing: none. See `AMBIENT_PAIR`. */
  q9_ambient_take(out: bigint, capacity: number): number;
  /** 0..255; 0: the weather ended; missing: no weather sound. */
  q9_ambient_weather_level(): number;
}
