/** The panels: character, skills, quests, key bindings and Help. */
import type { KeyedTexts, NumberedTexts } from "../writers/tables.ts";

const buttons: KeyedTexts = {
  strCancel: "CANCEL",
  strExit: "EXIT",
  strClose: "Close",
  strMsgLog: "Messages",
  Transmute: "Transmute",
  strYourIpAddress: "Your IP Address is: ",
  strTradeGoldHowMuch: "Offer how much gold?",
  strBankGoldWithdraw: "Take how much gold?",
  strDropGoldHowMuch: "Drop how much gold?",
  strBankGoldDeposit: "Store how much gold?",
};

/** The character panel centres its labels by the width of exactly these words; a brace parts two lines. */
const character: KeyedTexts = {
  strchrlvl: "Level",
  strchrexp: "Experience",
  strchrnxtlvl: "Next Level",
  strchrstr: "Strength",
  strchrdex: "Dexterity",
  strchrdef: "Defense",
  strchrvit: "Vitality",
  strchrstm: "Stamina",
  strchrlif: "Life",
  strchreng: "Energy",
  strchrman: "Mana",
  strchrskm: "Damage",
  strchrfir: "Fire}Resistance",
  strchrcol: "Cold}Resistance",
  strchrlit: "Lightning}Resistance",
  strchrpos: "Poison}Resistance",
  strchrrat: "Attack}Rating",
  skillname0: "Attack",
  strchrstat: "Points",
  strchrrema: "to spend",
};

const SKILL_TREE_WORDS = [
  ...["Skill", "Points", "Left", "Skills", "Spells", "Spear", "Dance", "Inner", "Focus", "Bow", "Hunting", "Calm"],
  ...["Lights", "Bold", "Oath", "Cursing", "Dust", "and Bone", "Graves", "Scars", "War", "Cries", "Storm", "Frost"],
  ...["Ember", "Thorns", "Shape", "Turning", "Growth", "Traps", "Shadow", "Arts", "Open", "Hand"],
];

const skills: KeyedTexts = {
  StrSkill1: "Next level",
  StrSkill2: "This level: ",
  StrSkill17: "First level",
  StrSkill119: "Not learned yet",
  skilldesc3: "Level needed: ",
  ...Object.fromEntries(SKILL_TREE_WORDS.map((word, i) => [`StrSklTree${i + 1}`, word])),
};

const skillLines: NumberedTexts = {
  4063: "Attack\nRating",
  4065: "Attack\nRating",
  4268: " seconds",
  4275: "%",
  4278: " yards",
  4288: " yard",
};

const counted = (first: number, count: number, text: (i: number) => string): NumberedTexts =>
  Object.fromEntries(Array.from({ length: count }, (_, i) => [first + i, text(i)]));

const keyNames: NumberedTexts = {
  3791: "Tab",
  3793: "Enter",
  3794: "Shift",
  3795: "Ctrl",
  3796: "Alt",
  3799: "Space",
  3805: "Print Screen",
  3856: "~",
  ...counted(3764, 5, (i) => `Mouse ${i + 1}`),
  ...counted(3809, 10, (i) => `Num Pad ${i}`),
  ...counted(3825, 12, (i) => `F${i + 1}`),
};

/** An empty line would end the page. */
const help: KeyedTexts = {
  Strhelp1: "Help and Controls",
  KeyControl: "Ctrl",
  KeyMenu: "Alt",
  KeyShift: "Shift",
  KeyTab: "Tab",
  StrHelp2: "Hold %s to run",
  StrHelp3: "Hold %s to see what lies on the ground",
  StrHelp4: "Hold %s to strike without a step",
  StrHelp5: "Press %s for the automap",
  StrHelp6: "Press 1 to 4, or tap a potion twice, to drink it",
  StrHelp7: "Cast with the right button, or with a second finger",
  StrHelp8: "Press Esc for the game menu",
  StrHelp8a: "Press %s for this page",
  StrHelp9: "Life",
  StrHelp10: "Left button",
  StrHelp11: "skill: click it",
  StrHelp12: "to choose another",
  StrHelp13: "Right button",
  StrHelp14: "Run or",
  StrHelp14a: "walk",
  StrHelp15: "Stamina",
  StrHelp16: "Experience",
  StrHelp16a: "bar",
  StrHelp17: "Shortcuts:",
  StrHelp18: "hero, bag, skills, map,",
  StrHelp19: "messages, quests",
  StrHelp20: "and game menu",
  StrHelp21: "Belt",
  StrHelp22: "Mana",
};

const QUESTS_IN_ACT = [6, 6, 6, 3, 6];

/** A quest has a title and, under the same key with a 1 behind it, what is to be done. */
const quests: KeyedTexts = {
  ...Object.fromEntries(
    QUESTS_IN_ACT.flatMap((count, act) =>
      Array.from({ length: count }, (_, quest) => `qstsa${act + 1}q${quest + 1}`).flatMap((key) => [
        [key, "A tale untold"],
        [`${key}1`, "A tale untold"],
      ]),
    ),
  ),
  qstsa1q1: "Cold Ashes",
  qstsa1q11: "Find what put out the forge below the Reach, and slay it.",
  qstsa1q12: "It is slain. Bring word to Warden Ildrin.",
  qstsprevious: "What is done here, Warden Ildrin will not forget.",
};

export const PANEL_TEXTS: readonly KeyedTexts[] = [buttons, character, skills, help, quests];

export const NUMBERED_PANEL_TEXTS: readonly NumberedTexts[] = [skillLines, keyNames];
