/** Runs the game's functions by name, whether the player has given them a key or not. */

/** Each function's name in the table of key bindings. */
const FN = {
  belt1: "Use Belt 1",
  belt2: "Use Belt 2",
  belt3: "Use Belt 3",
  belt4: "Use Belt 4",
  inventory: "Inventory Screen",
  character: "Character Screen",
  skillTree: "Skill Tree",
  quest: "Quest Log",
  message: "Message Log",
  hireling: "Hireling Screen",
  help: "Help Screen",
  swap: "Swap Weapons",
  rightSkill: "Skill Speed Bar",
  showBelt: "Show Belt",
  chat: "Chat",
  clear: "Clear Screen",
  automap: "Automap",
  run: "Toggle Run/Walk",
  showItems: "Show Items",
  party: "Party Screen",
  skill1: "Skill 1",
  skill2: "Skill 2",
  skill3: "Skill 3",
  skill4: "Skill 4",
  skill5: "Skill 5",
  skill6: "Skill 6",
  skill7: "Skill 7",
  skill8: "Skill 8",
} as const;

export type GameFunction = keyof typeof FN;

export function keyHold(name: GameFunction, down: boolean): void {
  const shell = window.__q9Shell;
  if (down) shell?.pressFunction(FN[name]);
  else shell?.releaseFunction(FN[name]);
}

export function fnKey(name: GameFunction): void {
  keyHold(name, true);
  keyHold(name, false);
}
