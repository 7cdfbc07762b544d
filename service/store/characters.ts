/** The characters of all accounts, each with its save file. */
import { join } from "node:path";
import type { Hero } from "../../engine/server/game.ts";
import type { GameServer } from "../../engine/server/server.ts";
import { CHARACTER_BLOCK, CHARACTER_FLAG } from "../../site/engine/packets/realm-messages.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { heroKind, SAVE_FILE_HEADER, type SaveFileHeader } from "../../site/engine/records/engine-files.ts";
import { getOrCreate } from "../../site/lib/memo.ts";
import { viewOf } from "../../site/lib/record.ts";
import { openTable, type Table } from "./table.ts";

export interface Character {
  readonly name: string;
  readonly account: string;
  readonly ladder: boolean;
  /** For the ladder; the file's header doesn't have it. */
  readonly experience: number;
  /** The save file, in base64. */
  readonly file: string;
}

export type Characters = Table<Character>;

export const openCharacters = (folder: string): Characters => openTable(join(folder, "characters.json"));

/** The row that stores a hero as he is now. */
export const characterOf = (
  server: GameServer,
  hero: Hero,
  { account, ladder }: Pick<Character, "account" | "ladder">,
): Character => ({
  name: hero.name,
  account,
  ladder,
  experience: hero.stats.get(STAT.experience) ?? 0,
  file: Buffer.from(server.saveHero(hero)).toString("base64"),
});

export const fileOf = ({ file }: Character): Uint8Array => new Uint8Array(Buffer.from(file, "base64"));

/** Lists and the ladder ask for those of all characters. */
const headers = new WeakMap<Character, SaveFileHeader>();

export const headerOf = (character: Character): SaveFileHeader =>
  getOrCreate(headers, character, () => SAVE_FILE_HEADER.read(viewOf(fileOf(character))));

export function kindOf(character: Character) {
  const { hardcore, dead, expansion } = heroKind(headerOf(character).flags);
  return { hardcore, expansion, isDeadForGood: hardcore && dead };
}

/** The block travels as a string, so none of its bytes may be 0. */
const NOT_ZERO = 0x80;
const NOTHING = 0xff;
const BLOCK_START = [1, 1];

/** The character's looks and rank: `CHARACTER_BLOCK` up to and including the progression. */
export function characterBlock(character: Character): Uint8Array {
  const { flags, playerClass, level, appearance, appearanceColours } = headerOf(character);
  const layers = (bytes: Uint8Array) => Array.from(bytes, (byte) => byte || NOTHING);
  const block = CHARACTER_BLOCK.bytes({
    equipment: layers(appearance),
    classByte: playerClass + 1,
    colors: layers(appearanceColours),
    level,
    flags: NOT_ZERO | flags | (character.ladder ? CHARACTER_FLAG.ladder : 0),
    progression: NOT_ZERO,
  });
  block.set(BLOCK_START);
  return block.subarray(0, CHARACTER_BLOCK.fields.progress.offset);
}
