/** What the dead, the chests and the barrels leave behind. */

import type { Point } from "../map/paths.ts";
import { LOOT } from "../rules/house-rules.ts";
import { layDown } from "./carrying.ts";
import type { Game, Monster, Thing } from "./game.ts";
import { goldPile, makeItem, randomItem } from "./item-making.ts";

function dropGold(game: Game, level: number, at: Point): void {
  const amount = game.random.between(...LOOT.goldALevel) * (level + 10 * game.difficulty);
  layDown(game, makeItem(game, goldPile(amount)), at);
}

const dropItem = (game: Game, level: number, at: Point) =>
  layDown(game, makeItem(game, randomItem(level + 20 * game.difficulty, game.tables, game.random)), at);

export function monsterLoot(game: Game, monster: Monster): void {
  const { level, drop } = monster.row;
  if (game.random.chance(LOOT.goldChance)) dropGold(game, level, monster.at);
  if (monster.typeFlags !== 0) for (let i = 0; i < LOOT.championItems; i++) dropItem(game, level + 3, monster.at);
  else if (game.random.chance(drop / 100)) dropItem(game, level, monster.at);
}

/** A lock is worth breaking. */
export function chestLoot(game: Game, chest: Thing, locked: boolean): void {
  const level = locked ? 6 : 3;
  dropGold(game, level, chest.at);
  for (let i = 0; i < LOOT.chestItems + Number(locked); i++) dropItem(game, level, chest.at);
}

export function barrelLoot(game: Game, barrel: Thing): void {
  if (game.random.chance(LOOT.barrelChance)) dropGold(game, 1, barrel.at);
}
