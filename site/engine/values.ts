/** Constants that engine records, call results and game packets share. */

export const UNIT_TYPE = Object.freeze({
  player: 0,
  /** Monsters, townspeople, hirelings and pets. */
  monster: 1,
  object: 2,
  missile: 3,
  item: 4,
  /** A level exit. */
  tile: 5,
});

/** Ids are unique only within a unit type. */
export const unitKey = (type: number, id: number): string => `${type}:${id >>> 0}`;

/** By the name that the game's files and the English texts give each class. */
export const PLAYER_CLASS = Object.freeze({
  Amazon: 0,
  Sorceress: 1,
  Necromancer: 2,
  Paladin: 3,
  Barbarian: 4,
  Druid: 5,
  Assassin: 6,
});
/** Indexed by `PLAYER_CLASS`. */
export const CLASS_NAMES: readonly string[] = Object.freeze(Object.keys(PLAYER_CLASS));

/** Modes carry the two letters that their art files carry. */
export const PLAYER_MODE = Object.freeze({
  /** Falling. */
  DT: 0,
  NU: 1,
  WL: 2,
  RN: 3,
  GH: 4,
  /** Standing, walking in a town. */
  TN: 5,
  TW: 6,
  A1: 7,
  A2: 8,
  BL: 9,
  SC: 10,
  TH: 11,
  KK: 12,
  S1: 13,
  S2: 14,
  S3: 15,
  S4: 16,
  /** Lying dead. */
  DD: 17,
  sequence: 18,
  knockBack: 19,
});

export const MONSTER_MODE = Object.freeze({
  DT: 0,
  NU: 1,
  WL: 2,
  GH: 3,
  A1: 4,
  A2: 5,
  BL: 6,
  SC: 7,
  S1: 8,
  S2: 9,
  S3: 10,
  S4: 11,
  DD: 12,
  KB: 13,
  SQ: 14,
  RN: 15,
});

/** A skill that the hero has just begun to use, as `q9_client_take_local_action` reports it. */
export const LOCAL_ACTION = Object.freeze({ onGround: 2, onUnit: 7 });

/** What the engine returns for a stat that a unit lacks, and for a unit that it doesn't know. */
export const NO_STAT = -0x80000000;

/** What a price is asked for. */
export const TRANSACTION = Object.freeze({ buy: 0, gamble: 2, repair: 3 });

/** What the engine's client returns when the hero is to begin something. */
export const ACTION_RESULT = Object.freeze({ started: 1, refused: 0, unknown: -1 });

/** What the engine's client plans for a click with a hand's skill. */
export const SKILL_PLAN = Object.freeze({
  unknown: -1,
  /** A melee skill on a unit out of range: walk there, then use it. */
  approach: 0,
  now: 1,
  /** A melee skill on open ground: only walk. */
  walk: 2,
});

export const OBJECT_MODE = Object.freeze({ NU: 0, OP: 1, ON: 2, S1: 3, S2: 4, S3: 5, S4: 6, S5: 7 });

export const MONSTER_TYPE_FLAG = Object.freeze({ superUnique: 0x02, champion: 0x04, unique: 0x08, minion: 0x10 });

/** Flag word of a unit in the session's records. */
export const UNIT_FLAG = Object.freeze({
  /** Set on every live monster and person: without it there is neither hover nor attack. */
  targetable: 0x2,
  attackableCorpse: 0x4,
  dead: 0x10000,
  neverHovered: 0x200000,
});

export const ITEM_MODE = Object.freeze({
  stored: 0,
  worn: 1,
  belt: 2,
  ground: 3,
  cursor: 4,
  dropping: 5,
  socketed: 6,
});

export const ITEM_PAGE = Object.freeze({
  inventory: 0,
  /** What the trade partner offers. */
  partnerOffer: 1,
  ownOffer: 2,
  cube: 3,
  stash: 4,
  none: 255,
});

export const BODY_LOC = Object.freeze({
  none: 0,
  head: 1,
  neck: 2,
  torso: 3,
  rightArm: 4,
  leftArm: 5,
  rightRing: 6,
  leftRing: 7,
  belt: 8,
  feet: 9,
  gloves: 10,
  /** The arms of the weapon set that is not in use. */
  otherRightArm: 11,
  otherLeftArm: 12,
});

export const OTHER_ARM: Readonly<Record<number, number>> = {
  [BODY_LOC.rightArm]: BODY_LOC.leftArm,
  [BODY_LOC.leftArm]: BODY_LOC.rightArm,
  [BODY_LOC.otherRightArm]: BODY_LOC.otherLeftArm,
  [BODY_LOC.otherLeftArm]: BODY_LOC.otherRightArm,
};
/** Maps each hand slot to the same hand in the other weapon set. */
export const OTHER_SET: Readonly<Record<number, number>> = {
  [BODY_LOC.rightArm]: BODY_LOC.otherRightArm,
  [BODY_LOC.leftArm]: BODY_LOC.otherLeftArm,
  [BODY_LOC.otherRightArm]: BODY_LOC.rightArm,
  [BODY_LOC.otherLeftArm]: BODY_LOC.leftArm,
};

export const ITEM_FLAG = Object.freeze({
  /** The cursor aims with it. */
  aiming: 0x4,
  identified: 0x10,
  socketed: 0x800,
  /** In engine records only, never in an item's own bits. */
  requirementsNotMet: 0x4000,
  ear: 0x10000,
  compact: 0x200000,
  ethereal: 0x400000,
  personalized: 0x1000000,
  lowQuality: 0x2000000,
  runeword: 0x4000000,
});

export const ITEM_QUALITY = Object.freeze({
  inferior: 1,
  normal: 2,
  superior: 3,
  magic: 4,
  set: 5,
  rare: 6,
  unique: 7,
  crafted: 8,
  tempered: 9,
});

/** Bits that colour the box behind an item. */
export const BOX_STATE = Object.freeze({
  requirementsNotMet: 0x1,
  /** The item's own flag 0x4. */
  aiming: 0x2,
  statList2: 0x4,
  playerState54: 0x8,
  notEquippable: 0x10,
  questLocked: 0x20,
  needsOtherHand: 0x40,
  identified: 0x80,
  transmogrify: 0x100,
  itemFound: 0x200,
});

/** Which weapon silhouettes and ghosts the two arm slots show. */
export const WEAPON_HANDS = Object.freeze({
  rightSilhouette: 1,
  leftSilhouette: 2,
  rightGhostedInLeft: 4,
  leftGhostedInRight: 8,
});

export const TILE_FLAG = Object.freeze({
  neverFades: 0x4,
  /** Unless the tile is a shadow. */
  hidden: 0x8,
  noRainAnchor: 0x400,
  /** Bits 14 to 16. */
  floorSelector: 0x1c000,
});

/** What a row of a townsperson's menu does; any other row holds 0. */
export const NPC_HANDLER = Object.freeze({
  talk: 0x6fafa2f0,
  trade: 0x6fafaee0,
  gamble: 0x6fafabe0,
  hire: 0x6faf9440,
  identify: 0x6faf6af0,
  resurrect: 0x6faf6d10,
});

/** Columns of the missile table, as the engine numbers them. */
export const MISSILE_FIELD = Object.freeze({
  travelRow: 0,
  hitRow: 1,
  progressRow: 2,
  doFunction: 4,
  hitFunction: 5,
  range: 6,
  parameter1: 7,
  hitParameter1: 8,
  hitParameter2: 9,
  hitParameter3: 10,
  subMissile1: 11,
  subMissile2: 12,
  subMissile3: 13,
  hitSubMissile1: 14,
  hitSubMissile2: 15,
  hitSubMissile3: 16,
  pierces: 17,
  maker: 19,
  rock: 21,
  clientBoulder: 22,
  explosion: 23,
});

export const TEXT_COLOUR = Object.freeze({
  white: 0,
  red: 1,
  green: 2,
  blue: 3,
  gold: 4,
  grey: 5,
  tan: 7,
  orange: 8,
  yellow: 9,
  darkGreen: 10,
  purple: 11,
});

/** The 64 facings: 0 looks at the viewer, 16 to the left, 32 away, 48 to the right. */
export function facingOf(dx: number, dy: number): number {
  return Math.round((32 / Math.PI) * Math.atan2(dy - dx, dx + dy)) & 63;
}

/** Falling or lying dead. */
export const isDeadPlayerMode = (mode: number | null | undefined): boolean =>
  mode === PLAYER_MODE.DT || mode === PLAYER_MODE.DD;
export const isDeadMonsterMode = (mode: number): boolean => mode === MONSTER_MODE.DT || mode === MONSTER_MODE.DD;

/** Only the expansion has these. */
export const EXPANSION_CLASSES: readonly number[] = [PLAYER_CLASS.Druid, PLAYER_CLASS.Assassin];

export const MAX_PLAYERS = 8;
/** For an account as for the heroes stored in a browser: character selection shows two columns of four. */
export const MAX_CHARACTERS = 8;

/** Below this level a hero can neither declare hostility nor be its target. */
export const HOSTILE_LEVEL = 9;
/** A belt's boxes are numbered row by row, from the lowest one up. */
export const BELT_COLUMNS = 4;
/** The row of the belts table for a hero who wears none. */
export const NO_BELT = 2;
/** Set in the session's flags for a game of the expansion. */
export const EXPANSION_GAME = 0x100;
/** One subtile in the engine's 16.16 fixed-point positions. */
export const FIXED_SUBTILE = 65536;
