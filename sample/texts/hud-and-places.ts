/** The tips of the control panel, the lines of a dead hero, and the names of places. */
import type { KeyedTexts, NumberedTexts } from "../writers/tables.ts";

const signs: NumberedTexts = { 3995: " ", 3996: "-", 3997: ":" };

const bars: NumberedTexts = {
  4163: "Experience: %u / %u",
  4164: "Stamina: %u / %u",
  4165: "Life: %d / %d",
  4166: "Mana: %d / %d",
  4169: "Character",
  4170: "Inventory",
  4171: "Skills",
  4173: "Automap",
  4174: "Messages",
  4175: "Quests",
  4176: "Game menu",
  4178: " (%s)",
};

const death: NumberedTexts = {
  5094: "You lost %d gold",
  5095: "You lost experience",
  5096: "This hero's tale is over",
};

const places: NumberedTexts = {
  3262: "Locked chest",
  3990: "Choose where you will travel",
  3991: "No other waypoint burns in this act",
  4181: "Game: %s",
  4182: "Password: %s",
  4183: "Difficulty: %s",
  5155: "Nightmare",
  5154: "Hell",
  22730: "Expansion",
};

const levelNames: KeyedTexts = {
  lvlNull: "Nowhere",
  lvlTown: "Kilnmoor",
  lvlField: "Ashen Reach",
  lvlCrypt: "The Cold Forge",
  lvlHaven: "Saltmere",
};

export const HUD_TEXTS: readonly NumberedTexts[] = [signs, bars, death, places];

export const LEVEL_NAMES: readonly KeyedTexts[] = [levelNames];
