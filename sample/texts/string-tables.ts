/** Assembles the game's three string tables from all strings, split by their index. */
import { CLASS_NAMES, CLASS_TEXTS } from "../tables/heroes.ts";
import { AFFIX_TABLES, ITEM_TABLES } from "../tables/items.ts";
import { OBJECT_NAMES } from "../tables/objects.ts";
import { PEOPLE_NAMES } from "../tables/people-and-monsters.ts";
import { SKILL_TEXTS } from "../tables/skills.ts";
import type { KeyedTexts, StringEntry } from "../writers/tables.ts";
import { FRONT_END_TEXTS } from "./front-end.ts";
import { HUD_TEXTS, LEVEL_NAMES } from "./hud-and-places.ts";
import { ITEM_PROPERTY_TEXTS, ITEM_TEXTS } from "./items.ts";
import { OTHER_PLAYERS_TEXTS } from "./other-players.ts";
import { NUMBERED_PANEL_TEXTS, PANEL_TEXTS } from "./panels.ts";
import { SPEECH } from "./speech.ts";
import { TOWNSPEOPLE_TEXTS } from "./townspeople.ts";

/** Strings that are looked up both by index and by key. */
const NUMBERED_AND_KEYED: readonly StringEntry[] = [
  { index: 3986, key: "strlvlup", text: "New stats" },
  { index: 3987, key: "strnewskl", text: "New skill" },
];

const FIRST_OF_PATCH = 10_000;
const FIRST_OF_EXPANSION = 20_000;

const itemNames: KeyedTexts = Object.fromEntries(
  ITEM_TABLES.flatMap((table) => table.rows).map((row) => [`${row.code}`, `${row.name}`]),
);

/** Names given by magic are their own keys. */
const affixNames: KeyedTexts = Object.fromEntries(
  AFFIX_TABLES.flatMap((table) => table.rows)
    .map((row) => `${row.name ?? row.index}`)
    .map((name) => [name, name]),
);

const classNames: KeyedTexts = Object.fromEntries(CLASS_NAMES.map((name) => [name, name]));

const keyed = [
  ...PANEL_TEXTS,
  ...ITEM_PROPERTY_TEXTS,
  ...LEVEL_NAMES,
  classNames,
  CLASS_TEXTS,
  itemNames,
  affixNames,
  SKILL_TEXTS,
  PEOPLE_NAMES,
  OBJECT_NAMES,
].flatMap((texts) => Object.entries(texts).map(([key, text]): StringEntry => ({ key, text })));

const numbered = [
  ...HUD_TEXTS,
  ...NUMBERED_PANEL_TEXTS,
  ...ITEM_TEXTS,
  ...TOWNSPEOPLE_TEXTS,
  ...OTHER_PLAYERS_TEXTS,
  ...FRONT_END_TEXTS,
  ...SPEECH,
].flatMap((texts) => Object.entries(texts).map(([index, text]): StringEntry => ({ index: Number(index), text })));

const all = [...numbered, ...NUMBERED_AND_KEYED].sort((a, b) => (a.index ?? 0) - (b.index ?? 0));
const between = (first: number, next: number) => all.filter(({ index = 0 }) => index >= first && index < next);

export const STRING_TABLES = {
  /** Texts without a number are given a free one by the reader. */
  base: [...between(0, FIRST_OF_PATCH), ...keyed],
  patch: between(FIRST_OF_PATCH, FIRST_OF_EXPANSION),
  expansion: between(FIRST_OF_EXPANSION, Number.POSITIVE_INFINITY),
};
