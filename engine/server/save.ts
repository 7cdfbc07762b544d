/**
 * Save files. The header has the standard layout; after it come the stand-in's own blocks, each with a kind and a
 * length. Blocks of an unknown kind are preserved.
 */
import { writeItem } from "../../site/engine/item-bits.ts";
import { readItemSection, type SavedItem, writeItemSection } from "../../site/engine/item-section.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { heroKind, SAVE_FILE_HEADER, SAVE_FLAG, saveChecksum } from "../../site/engine/records/engine-files.ts";
import { NO_SKILL } from "../../site/engine/skill-hotkeys.ts";
import { ITEM_MODE, ITEM_PAGE } from "../../site/engine/values.ts";
import {
  type Fields,
  fixed,
  i32,
  joinBytes,
  type RecordLayout,
  record,
  u8,
  u16,
  u32,
  viewOf,
} from "../../site/lib/record.ts";
import { fromLatin1 } from "../../site/lib/tables.ts";
import { appearanceOf } from "../rules/appearance.ts";
import { hirelingStats } from "../rules/hireling-values.ts";
import { type Game, type Hero, type Item, newGuid, type SaveBlock, stat } from "./game.ts";
import { updateDerivedStats } from "./heroes.ts";
import { blankHero } from "./new-hero.ts";

/** Why a file was refused. */
export const SAVE_ERROR = Object.freeze({ signature: 1, size: 2, checksum: 3, otherEngine: 4, damaged: 5 });

const VERSION = 0x60;
const BODY_HEAD = record(6, { mark: fixed(u32(0), 0x31485341), blocks: u16(4) }); // "ASH1"
const BLOCK_HEAD = record(4, { kind: u8(0), length: u16(2) });

const STAT_ENTRY = record(6, { id: u16(0), value: i32(2) });
const SKILL_ENTRY = record(3, { skill: u16(0), level: u8(2) });
const HOTKEY_ENTRY = record(6, { binding: u16(0), owner: u32(2) });
const HANDS = record(5, { left: u16(0), right: u16(2), weaponSet: u8(4) });
const HIRED = record(12, { name: u16(0), seed: u32(2), level: u8(6), life: u8(7), experience: u32(8) });

const MAP_SEED = record(4, { seed: u32(0) });
const MAP_SEED_KIND = 11;

/** One block of a save file, with its writer and reader. */
interface Chapter {
  readonly kind: number;
  write(game: Game, hero: Hero): Uint8Array;
  /** Returns false when the data is invalid. */
  read(game: Game, hero: Hero, data: Uint8Array): boolean;
}

const readList = <F extends Fields>(entry: RecordLayout<F>, data: Uint8Array) =>
  Array.from({ length: Math.floor(data.length / entry.size) }, (_, i) => entry.read(viewOf(data), i * entry.size));

const isStashed = ({ bits }: Item) => bits.mode === ITEM_MODE.stored && bits.page === ITEM_PAGE.stash;

/** Items as files hold them. */
export const writeItems = (game: Game, items: readonly Item[]): Uint8Array =>
  writeItemSection(
    items.map(({ bits, fillings }): SavedItem => ({ item: bits, fillings })),
    game.tables.itemBits,
  );

/** The largest item that fits into a packet. Real items are far smaller. */
const MOST_ITEM_BYTES = 240;

/** Creates items from saved data; returns null when one is invalid. */
export function readItems(game: Game, data: Uint8Array): readonly Item[] | null {
  const saved = readItemSection(data, game.tables.itemBits);
  if (saved?.every(({ item }) => writeItem(item, "wire", game.tables.itemBits).length <= MOST_ITEM_BYTES) !== true) {
    return null;
  }
  return saved.map(({ item, fillings }) => ({ guid: newGuid(game), bits: { ...item, filled: 0 }, fillings }));
}

const itemChapter = (kind: number, wanted: (item: Item) => boolean): Chapter => ({
  kind,
  write: (game, hero) => writeItems(game, [...hero.items.values()].filter(wanted)),
  read(game, hero, data) {
    const items = readItems(game, data);
    for (const item of items ?? []) hero.items.set(item.guid, item);
    return items !== null;
  },
});

/** Byte arrays of one length for each difficulty. */
const perDifficulty = (kind: number, pick: (hero: Hero) => readonly Uint8Array[]): Chapter => ({
  kind,
  write: (_game, hero) => joinBytes(pick(hero)),
  read(_game, hero, data) {
    const parts = pick(hero);
    const size = parts[0]?.length ?? 0;
    parts.forEach((part, i) => {
      part.set(data.subarray(i * size, (i + 1) * size));
    });
    return data.length === parts.length * size;
  },
});

const bytesOf = (words: Uint16Array) => new Uint8Array(words.buffer, words.byteOffset, words.byteLength);

const CHAPTERS: readonly Chapter[] = [
  {
    kind: 1,
    write: (_game, hero) => joinBytes(Array.from(hero.stats, ([id, value]) => STAT_ENTRY.bytes({ id, value }))),
    read(game, hero, data) {
      for (const { id, value } of readList(STAT_ENTRY, data)) hero.stats.set(id, value);
      const level = stat(hero, STAT.level);
      return (
        level >= 1 && level < game.tables.experience.length && [...hero.stats.values()].every((value) => value >= 0)
      );
    },
  },
  {
    kind: 2,
    write: (_game, hero) => joinBytes(Array.from(hero.skills, ([skill, level]) => SKILL_ENTRY.bytes({ skill, level }))),
    read(game, hero, data) {
      for (const { skill, level } of readList(SKILL_ENTRY, data)) hero.skills.set(skill, level);
      return [...hero.skills.keys()].every((skill) => game.tables.skills[skill] !== undefined);
    },
  },
  {
    kind: 3,
    write: (_game, hero) =>
      joinBytes(hero.hotkeys.map((key) => HOTKEY_ENTRY.bytes(key ?? { binding: NO_SKILL, owner: 0 }))),
    read(_game, hero, data) {
      readList(HOTKEY_ENTRY, data).forEach((key, slot) => {
        if (slot < hero.hotkeys.length && key.binding !== NO_SKILL) hero.hotkeys[slot] = key;
      });
      return true;
    },
  },
  perDifficulty(4, ({ quests }) => quests.map(bytesOf)),
  perDifficulty(5, ({ waypoints }) => waypoints),
  itemChapter(6, (item) => !isStashed(item)),
  itemChapter(7, isStashed),
  {
    kind: 8,
    write: (_game, { selected, weaponSet }) => HANDS.bytes({ ...selected, weaponSet }),
    read(game, hero, data) {
      if (data.length !== HANDS.size) return false;
      const { left, right, weaponSet } = HANDS.read(viewOf(data));
      hero.selected = { left, right };
      hero.weaponSet = weaponSet === 1 ? 1 : 0;
      return game.tables.skills[left] !== undefined && game.tables.skills[right] !== undefined;
    },
  },
  {
    // The items on his corpses; `enterWorld` puts them on a corpse beside him in the town.
    kind: 9,
    write: (game, hero) =>
      writeItems(
        game,
        [...hero.corpses].flatMap(({ items }) => [...items.values()]),
      ),
    read(game, hero, data) {
      const items = readItems(game, data);
      hero.fallenWith = items ?? [];
      return items !== null;
    },
  },
  {
    // Read before there is a game to load the hero into.
    kind: MAP_SEED_KIND,
    write: (_game, { mapSeed }) => MAP_SEED.bytes({ seed: mapSeed }),
    read: () => true,
  },
  {
    kind: 10,
    write(_game, { hireling }) {
      if (hireling === null) return new Uint8Array();
      const { name, seed, level, experience, unit } = hireling;
      // Rounded down here and up at the return, it is the same share at the next save.
      const life = unit ? Math.max(1, Math.floor((100 * unit.life) / unit.lifeMax)) : 0;
      return HIRED.bytes({ name, seed, level, experience, life });
    },
    read(_game, hero, data) {
      if (data.length === 0) return true;
      if (data.length !== HIRED.size) return false;
      const { life, ...hireling } = HIRED.read(viewOf(data));
      hero.hireling = { ...hireling, lifeShare: life, unit: null, gear: [] };
      return hirelingStats(hireling.seed, hireling.level).level > 0;
    },
  },
  perDifficulty(12, ({ highestActs }) => [highestActs]),
];

/** The seed of the map that the hero has explored, so that he finds the same one again; 0 when the file has none. */
export function mapSeedOf(file: Uint8Array): number {
  const isOwn = SAVE_FILE_HEADER.matches(viewOf(file)) && BODY_HEAD.matches(viewOf(file), SAVE_FILE_HEADER.size);
  const block = isOwn ? readBlocks(file)?.find(({ kind }) => kind === MAP_SEED_KIND) : undefined;
  return block?.data.length === MAP_SEED.size ? MAP_SEED.read(viewOf(block.data)).seed : 0;
}

export function saveHero(game: Game, hero: Hero): Uint8Array {
  const blocks: readonly SaveBlock[] = [
    ...CHAPTERS.map((chapter) => ({ kind: chapter.kind, data: chapter.write(game, hero) })),
    ...hero.unknownBlocks,
  ];
  const body = [
    BODY_HEAD.bytes({ blocks: blocks.length }),
    ...blocks.flatMap(({ kind, data }) => [BLOCK_HEAD.bytes({ kind, length: data.length }), data]),
  ];
  const worn = [...hero.items.values()].filter(({ bits }) => bits.mode === ITEM_MODE.worn).map(({ bits }) => bits);
  const flags =
    (hero.hardcore ? SAVE_FLAG.hardcore : 0) |
    (hero.isDeadForGood ? SAVE_FLAG.dead : 0) |
    (hero.expansion ? SAVE_FLAG.expansion : 0);
  const head = SAVE_FILE_HEADER.bytes({
    version: VERSION,
    name: hero.savedName,
    flags,
    playerClass: hero.playerClass,
    level: stat(hero, STAT.level),
    appearance: appearanceOf(worn, game.tables),
    appearanceColours: new Uint8Array(16),
    difficulties: Uint8Array.from(hero.acts, (act) => (act < 0 ? 0 : ENTERED | act)),
  });
  return sealSave(joinBytes([head, ...body]));
}

const ENTERED = 0x80;

/** Writes a file's size and checksum into its head. */
export function sealSave(file: Uint8Array): Uint8Array {
  const view = viewOf(file);
  SAVE_FILE_HEADER.write(view, 0, { fileSize: file.length });
  SAVE_FILE_HEADER.write(view, 0, { checksum: saveChecksum(file) });
  return file;
}

/** Converts a save file to the expansion; returns null when it is already converted, or invalid. */
export function toExpansion(file: Uint8Array): Uint8Array | null {
  const view = viewOf(file);
  if (!SAVE_FILE_HEADER.matches(view)) return null;
  const { flags } = SAVE_FILE_HEADER.read(view);
  if (flags & SAVE_FLAG.expansion) return null;
  const copy = file.slice();
  SAVE_FILE_HEADER.write(viewOf(copy), 0, { flags: flags | SAVE_FLAG.expansion });
  return sealSave(copy);
}

/** Loads a hero without adding him to the world, or returns an error code. */
export function loadHero(game: Game, file: Uint8Array): Hero | number {
  const view = viewOf(file);
  if (!SAVE_FILE_HEADER.matches(view)) return SAVE_ERROR.signature;
  const { fileSize, checksum, name: savedName, flags, playerClass, difficulties } = SAVE_FILE_HEADER.read(view);
  if (fileSize !== file.length) return SAVE_ERROR.size;
  if (checksum !== saveChecksum(file)) return SAVE_ERROR.checksum;
  if (!BODY_HEAD.matches(view, SAVE_FILE_HEADER.size)) return SAVE_ERROR.otherEngine;
  const blocks = readBlocks(file);
  if (blocks === null || game.tables.classes[playerClass] === undefined) return SAVE_ERROR.damaged;

  const chapterOf = ({ kind }: SaveBlock) => CHAPTERS.find((chapter) => chapter.kind === kind);
  const { hardcore, expansion, dead } = heroKind(flags);
  // Packets hold names in UTF-8, and have no room for more bytes than the file.
  const name = new TextDecoder().decode(fromLatin1(savedName));
  const hero: Hero = {
    ...blankHero(game, { name, playerClass, hardcore, expansion }),
    savedName,
    mapSeed: mapSeedOf(file),
    isDeadForGood: dead,
    acts: Array.from(difficulties, (byte) => (byte & ENTERED ? byte & 7 : -1)),
    // For an older file, which has no block of them: its hero was always in his highest act.
    highestActs: difficulties.map((byte) => byte & 7),
    unknownBlocks: blocks.filter((block) => !chapterOf(block)),
  };
  const isWhole = blocks.every((block) => chapterOf(block)?.read(game, hero, block.data) ?? true);
  if (!isWhole || !hero.stats.has(STAT.level)) return SAVE_ERROR.damaged;
  updateDerivedStats(game, hero);
  return hero;
}

function readBlocks(file: Uint8Array): readonly SaveBlock[] | null {
  const view = viewOf(file);
  let at = SAVE_FILE_HEADER.size;
  const { blocks: count } = BODY_HEAD.read(view, at);
  at += BODY_HEAD.size;
  const blocks: SaveBlock[] = [];
  while (blocks.length < count) {
    if (at + BLOCK_HEAD.size > file.length) return null;
    const { kind, length } = BLOCK_HEAD.read(view, at);
    at += BLOCK_HEAD.size;
    if (at + length > file.length) return null;
    blocks.push({ kind, data: file.slice(at, at + length) });
    at += length;
  }
  return at === file.length ? blocks : null;
}
